#pragma once

#include "scenarios/harness/script.h"

#include <span>
#include <string_view>

namespace vantrel {
struct StartedWorld;
struct WorldSetup;
} // namespace vantrel

namespace vantrel::scenario {

enum Trait : u32 {
    FROM_MENU = 0,
    AT_ONCE = 1 << 0, // the program begins in a world
    NO_OPPONENT = 1 << 1,
    SCRIPTED_BASE = 1 << 2, // in place of the computer's commander
    NO_INTRO = 1 << 3,
    NEEDS_DISPLAY = 1 << 4,
};

using Play = Script(Context& s);

// Adds to every new world, before its opponent or its save comes in. The camera already looks at the start, but the
// App does not hold the world yet. What is pushed here is drained in the first frame.
using Seed = void(Context& s, WorldSetup& setup, StartedWorld& world);

struct Row {
    std::string_view tag;
    const char* switch_name;
    const char* folder_switch; // may be null
    std::string_view folder;   // below works/
    u32 traits;
    Play* script; // may be null
    Seed* seed = nullptr;
};

// Scenarios that are on together seed and run in this order.
std::span<const Row> table();

} // namespace vantrel::scenario
