#pragma once

#include "simulation/movement/stepping.h"
#include "simulation/world/robots.h"

namespace vantrel {

struct Simulation;

namespace simulation {

inline bool on_detour(const Robots& robots, u32 unit) { return robots.detour_dir[unit] != DVec3{}; }

// Sends the robot off along the freest direction; each try without real headway looks farther.
void unstick(Simulation& sim, u32 unit);

// Walks the robot one step along its detour. False when it has none, or none any more.
bool check_stuck(Simulation& sim, u32 unit, Stride stride);

// Headway is measured afresh from where the robot stands.
void reset_headway(Robots& robots, u32 unit);

} // namespace simulation
} // namespace vantrel
