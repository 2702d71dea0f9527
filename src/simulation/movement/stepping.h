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

Surroundings surroundings_of(const Simulation& sim, u32 unit);

void book(Simulation& sim, PushOutCost cost);

} // namespace simulation
} // namespace vantrel
