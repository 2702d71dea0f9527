#pragma once

#include "app/notice.h"
#include "base/result.h"

#include <future>

namespace vantrel {

struct OrbitCamera;
struct World;

struct Autosave {
    f32 played_s = 0; // since the last one
    std::future<Status> outcome;
    Notice notice;
};

// Saves a local game every five minutes of play, and tells the player once the file is written.
void autosave(World& world, const OrbitCamera& camera, f32 dt);

} // namespace vantrel
