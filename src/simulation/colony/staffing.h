#pragma once

namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

// Once a second, outside a match: finds work or a parking place for the robots of each side that
// runs an economy.
void staff_colonies(Simulation& sim);

} // namespace vantrel::simulation
