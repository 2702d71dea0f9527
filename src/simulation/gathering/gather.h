#pragma once

#include "vocabulary/world_commands.h"

#include <span>

namespace vantrel {
struct Simulation;
}

// Who works at which deposit.

namespace vantrel::simulation {

// Sends robots of the side to a deposit; an empty list means the selected ones. Robots that were
// `ordered` there are never called back automatically.
void gather(Simulation& sim, Side side, std::span<const RobotIndex> units, DepositIndex deposit, bool ordered);

// While the side is short of regolith or water, sends its idle robots to deposits near home.
void auto_gather(Simulation& sim, Side side);

// Keeps as many robots hauling at each Extractor as it asks for.
void assign_haulers(Simulation& sim, Side side);

void execute(Simulation& sim, const cmd::Gather& command);
void execute(Simulation& sim, const cmd::GatherAt& command);
void execute(Simulation& sim, const cmd::SetDeposits& command);
void execute(Simulation& sim, const cmd::RegenDeposits& command);

// The lines of QORV_COLONYRANGE and QORV_ROLEDBG.
void print_gathering_reports(const Simulation& sim);

} // namespace vantrel::simulation
