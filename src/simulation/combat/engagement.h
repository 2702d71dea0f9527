#pragma once

#include "simulation/movement/stepping.h"
#include "simulation/navigation/short_range.h"

namespace vantrel {

struct Simulation;

namespace simulation {

// The three ways to come by a target. Each is true when the fight took the robot's tick.
bool follow_attack_order(Simulation& sim, u32 unit, Stride stride, const TurnLimit& turn);
// Fires at an enemy in range without leaving its place.
bool fire_at_will(Simulation& sim, u32 unit, Stride stride, const TurnLimit& turn);
// Chases a nearby enemy until that one is dead.
bool hunt(Simulation& sim, u32 unit, Stride stride, const TurnLimit& turn);

// Gives an attacker that is held up a path around what lies before its target.
void find_way_to_target(Simulation& sim, u32 unit);

// Whether each of the three could find a target. Threads may ask side by side.
bool has_attack_order(const Simulation& sim, u32 unit);
bool may_fire_at_will(const Simulation& sim, u32 unit);
bool may_hunt(const Simulation& sim, u32 unit);

} // namespace simulation
} // namespace vantrel
