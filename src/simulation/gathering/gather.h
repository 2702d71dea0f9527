#pragma once

#include "simulation/world/indices.h"

#include <span>

// Who works at which deposit.
namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

// Sends robots of the side to a deposit; an empty list means the selected ones. Robots that were
// `ordered` there are never called back automatically.
void gather(Simulation& sim, Side side, std::span<const RobotIndex> units, DepositIndex deposit, bool ordered);

// While the side is short of regolith or water, sends its idle robots to deposits near home.
void auto_gather(Simulation& sim, Side side);

// Keeps as many robots hauling at each Extractor as it asks for.
void assign_haulers(Simulation& sim, Side side);

} // namespace vantrel::simulation
