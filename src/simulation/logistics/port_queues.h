#pragma once

#include "simulation/world/simulation.h"

namespace vantrel::simulation {

// Gives every working robot its port and its place in that port's queue.
void assign_ports(Simulation& sim);

// Makes sure that every robot waiting at a port has a spot to stand on.
void lay_out_queues(Simulation& sim);

// The footprint of a hopper is wider than its pad. This moves a place in front of a port outward
// until it can be reached.
DVec2 beyond_hoppers(const Simulation& sim, const Port& port, DVec2 place_m);

// Clear of rocks, of hoppers and of every building but the one at `own_centre`.
bool queue_spot_clear(const Simulation& sim, DVec3 point, DVec3 own_centre);

} // namespace vantrel::simulation
