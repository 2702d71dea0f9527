#pragma once

#include "simulation/world/building.h"

// Which colony a MainBase and a robot belong to. Whatever else asks whether a robot, a store or a workshop belongs to a
// place compares these numbers.
namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

// A finished MainBase becomes the centre of a colony, which the robots around it join.
void found_colony(Simulation& sim, Building& base);

// Keeps the numbers in step with the MainBases that stand: one inside the building zone of an earlier one widens that
// colony, and nobody belongs to a colony that is gone.
void settle_colonies(Simulation& sim);

} // namespace vantrel::simulation
