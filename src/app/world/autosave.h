#pragma once

#include "app/notice.h"
#include "base/result.h"

#include <future>

namespace vantrel {

struct App;
struct OrbitCamera;
struct World;

struct Autosave {
    f32 played_s = 0;  // since the last one
    u64 kept_tick = 0; // to which the game is on the disk
    std::future<Status> outcome;
    Notice notice;
};

// Saves a local game every five minutes of play, and tells the player once the file is written.
void autosave(World& world, const OrbitCamera& camera, f32 dt);

// Once more for a player who loads another game or closes this one. Nothing when the game is decided or has barely
// begun: looking into one save after the other must not cost the autosave from before.
std::optional<std::future<Status>> save_before_leaving(App& app);

} // namespace vantrel
