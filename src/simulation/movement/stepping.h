#pragma once

#include "simulation/navigation/avoidance.h"

namespace vantrel {

struct Simulation;
struct TickCounters;

// One step of one robot, around and out of the obstacles near it.
namespace simulation {

// How far a robot may walk, as an angle, and where the work is counted: each thread has its own counters.
struct Stride {
    f64 step = 0;
    TickCounters& counters;

    Stride operator*(f64 share) const { return {step * share, counters}; }
};

// Only the part of `direction` that is tangent at the robot's position counts.
void step_unit(Simulation& sim, u32 unit, DVec3 direction, Stride stride);

// Never walks past the target.
void step_unit_toward(Simulation& sim, u32 unit, DVec3 target, Stride stride);

// Whether the robot stands less than `gap_m` (at most 1 m) from touching one of its obstacles.
bool presses_on_obstacle(const Simulation& sim, u32 unit, f64 gap_m);

Surroundings surroundings_of(const Simulation& sim, u32 unit);

void book(const Simulation& sim, PushOutCost cost, TickCounters& counters);

} // namespace simulation
} // namespace vantrel
