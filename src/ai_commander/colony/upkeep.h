#pragma once

#include "ai_commander/decision.h"

namespace vantrel::ai_commander {

// How many robots the side should have on order.
u32 queue_goal(u32 alive, u32 wanted, f32 metal);

// The reflexes of every decision: order a robot, help a starving workshop, and pull robots out of
// colonies that cannot make metal when the side has run out of it.
std::vector<WorldCommand> upkeep(Decision& d);

} // namespace vantrel::ai_commander
