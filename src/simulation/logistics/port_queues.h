#pragma once

#include "simulation/world/simulation.h"

namespace vantrel::simulation {

// Gives every working robot its port and its place in that port's queue.
void assign_ports(Simulation& sim);

// Makes sure that every robot waiting at a port has a spot to stand on.
void lay_out_queues(Simulation& sim);

// Clear of rocks and of every building but the one at `own_centre`.
bool queue_spot_clear(const Simulation& sim, DVec3 point, DVec3 own_centre);

} // namespace vantrel::simulation
