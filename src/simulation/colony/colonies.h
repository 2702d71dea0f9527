#pragma once

#include "simulation/world/building.h"

// Which colony a MainBase and a robot belong to. Whether a robot, a store or a workshop belongs to a place is told by
// these numbers, and whether a player's robot is near enough to be called there by `world/home.h`.
namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

// A finished MainBase becomes the centre of a colony, which the robots around it join.
void found_colony(Simulation& sim, Building& base);

// Makes one colony of those whose MainBases stand close together: for a player within his robots' home, otherwise in
// one building zone. It stays one when a MainBase is lost, but nobody belongs to a colony that has none left.
void settle_colonies(Simulation& sim);

// For a player's side: whoever builds or stands idle beside a MainBase joins its colony, and so finds work there.
void settle_beside_hqs(Simulation& sim, Side side);

} // namespace vantrel::simulation
