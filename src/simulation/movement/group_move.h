#pragma once

#include "simulation/navigation/move_group.h"
#include "vocabulary/indices.h"

#include <span>

namespace vantrel {

struct Simulation;

namespace simulation {

// Sends the robots to `target` as a new group: each gets its own slot there, and all share one route.
void order_move(Simulation& sim, DVec3 target, std::span<const RobotIndex> units);

const MoveGroup* find_group(const Simulation& sim, GroupId id);

} // namespace simulation
} // namespace vantrel
