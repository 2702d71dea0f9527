#pragma once

#include "simulation/snapshot/snapshot.h"
#include "simulation/world/simulation.h"

// The parts of write_snapshot.
namespace vantrel::simulation {

void write_robot_views(const Simulation& sim, SimSnapshot& out);
void write_building_views(const Simulation& sim, SimSnapshot& out);
void write_markers(const Simulation& sim, SimSnapshot& out);

} // namespace vantrel::simulation
