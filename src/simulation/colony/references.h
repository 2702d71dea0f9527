#pragma once

#include "vocabulary/indices.h"

// Keeps stored indices pointing at the same thing while the lists under them change.
namespace vantrel {
struct SideDerived;
struct Simulation;
} // namespace vantrel

namespace vantrel::simulation {

// For everything that holds an index into the building list.
void follow_building_removal(Simulation& sim, BuildingIndex removed);

// For the robots that hold a place in one of a side's lists. These shift as well when a building is
// completed or a Warehouse loses power.
void follow_list_entries(Simulation& sim, Side side, const SideDerived& before, const SideDerived& after);

} // namespace vantrel::simulation
