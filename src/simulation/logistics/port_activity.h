#pragma once

#include "simulation/world/simulation.h"

namespace vantrel::simulation {

// One entry per building, in the order of the building list.
void port_activity(const Simulation& sim, std::vector<BuildingPortFlags>& flags);

} // namespace vantrel::simulation
