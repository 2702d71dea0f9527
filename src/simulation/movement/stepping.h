#pragma once

#include "simulation/movement/avoidance.h"

namespace vantrel {

struct Simulation;

// One step of one robot, around and out of the obstacles near it. `step` is an angle.
namespace simulation {

// Only the part of `direction` that is tangent at the robot's position counts.
void step_unit(Simulation& sim, u32 unit, DVec3 direction, f64 step);

// Never walks past the target.
void step_unit_toward(Simulation& sim, u32 unit, DVec3 target, f64 step);

// Whether the robot stands less than `gap_m` (at most 1 m) from touching one of its obstacles.
bool presses_on_obstacle(const Simulation& sim, u32 unit, f64 gap_m);

Surroundings surroundings_of(const Simulation& sim, u32 unit);

void book(Simulation& sim, PushOutCost cost);

} // namespace simulation
} // namespace vantrel
