#pragma once

#include "simulation/world/simulation.h"

namespace vantrel::simulation {

// A world at tick 0 on flat ground, without deposits or rocks. With `per_side` 0 it holds one robot of side 0 at the
// start; otherwise two armies 90 m either side of it, and a wall of five obstacles between them.
Simulation make_simulation(u64 per_side, u64 seed, Vec3 start, const SimConfig& config = {});

} // namespace vantrel::simulation
