#pragma once

#include "vocabulary/indices.h"

// A side's stores, Extractors, workshops, factories and fuel chain, as the economy reads them.
namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

// Robots go on serving the same buildings, wherever those now are in the lists.
void rebuild_side_lists(Simulation& sim, Side side);

// Gives each entry of the lists the colony of the MainBase nearest to it.
void assign_list_colonies(Simulation& sim, Side side);

} // namespace vantrel::simulation
