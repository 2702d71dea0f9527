#pragma once

#include "vocabulary/indices.h"

// What becomes of robots that have nothing to do.
namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

// Ends the orders that have been carried out, so that automatic work may take those robots again.
void release_idle_units(Simulation& sim, Side side);

// Sends idle robots to places around their MainBase. A commander's stand farther out, and some of
// them go on guard in a war.
void park_idle_units(Simulation& sim, Side side, bool commanded);

// Moves idle robots from the side's best-staffed colony to its worst-staffed one.
void rebalance_colonies(Simulation& sim, Side side);

} // namespace vantrel::simulation
