#pragma once

#include "simulation/movement/short_range.h"

namespace vantrel {

struct Simulation;

namespace simulation {

// How far a robot may walk, as an angle, and turn in this tick.
struct Stride {
    f64 step = 0;
    const TurnLimit& turn;
};

// The three ways to come by a target. Each is true when the fight took the robot's tick.
bool follow_attack_order(Simulation& sim, u32 unit, Stride stride);
bool fire_at_will(Simulation& sim, u32 unit, Stride stride); // at what is in range, without leaving its place
bool hunt(Simulation& sim, u32 unit, Stride stride);         // whatever is near, until that is dead

} // namespace simulation
} // namespace vantrel
