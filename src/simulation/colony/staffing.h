#pragma once

#include "vocabulary/indices.h"

namespace vantrel {
struct Simulation;
}

// What becomes of robots that have nothing to do.
namespace vantrel::simulation {

// Ends the orders that have been carried out, so that automatic work may take those robots again.
void release_idle_units(Simulation& sim, Side side);

// Sends idle robots to places around their MainBase. A commander's stand farther out, and some of
// them go on guard in a war.
void park_idle_units(Simulation& sim, Side side, bool commanded);

// Moves idle robots from the side's best-staffed colony to its worst-staffed one.
void rebalance_colonies(Simulation& sim, Side side);

// Once a second, outside a match: finds work or a parking place for the robots of each side that
// runs an economy.
void staff_colonies(Simulation& sim);

} // namespace vantrel::simulation
