#pragma once

#include "base/result.h"
#include "base/scalar.h"

#include <string>

namespace vantrel {

// A line for the player that goes away by itself.
struct Notice {
    void show(std::string line, f32 seconds = 3) { *this = {std::move(line), seconds}; }
    void confirm(std::string line, f32 seconds = 3) { *this = {std::move(line), seconds, true}; }
    void age(f32 dt) { left_s = max(left_s - dt, 0.0f); }

    std::string text;
    f32 left_s = 0;
    bool good = false; // tells of something that went well
};

// What to tell the player of a failure. The system's reason matters more than the path that it is about.
std::string reason_of(const Error& error);

} // namespace vantrel
