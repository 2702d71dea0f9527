#pragma once

// Below `SimConfig::parallel_from` robots a turn always has access to everything and runs through in one go. Stages and
// lesser access are there for speed alone: with them a crowd takes most of its turns side by side.

#include "simulation/movement/gap_ahead.h"
#include "simulation/navigation/short_range.h"

namespace vantrel {

struct Simulation;
struct TickCounters;

namespace simulation {

// What one robot does with its tick. It can pause before each stage that concerns other robots.
struct Turn {
    enum class Stage : u8 { Begin, Drive, Attack, Walk, LookAhead, Stand, Hunt, Done };

    Stage stage = Stage::Begin;
    f64 step = 0;
    std::optional<DVec3> carrot;
};

// How much of the other robots a turn may touch.
enum class Access : u8 {
    Nothing,
    Positions,  // of those whose `TurnProgress` tells enough
    Everything, // all earlier robots are done, and no other thread is at work
};

struct TurnRules {
    f32 dt = 0;
    TurnLimit turning;
    const ContactGrid& contacts;
    std::span<const TurnProgress> progress;
    Access access = Access::Nothing;
};

// Carries the turn on until it is done or needs more access.
void advance(Simulation& sim, u32 unit, Turn& turn, const TurnRules& rules, TickCounters& counters);

} // namespace simulation
} // namespace vantrel
