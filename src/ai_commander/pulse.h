#pragma once

#include "ai_commander/commander.h"
#include "models/objects.h"
#include "vocabulary/command.h"
#include "vocabulary/config.h"

#include <vector>

namespace vantrel::ai_commander {

// One decision: takes in the view, runs one branch and returns the commands to issue, in order.
// It reads nothing but its arguments, so the same views always give the same commands.
std::vector<WorldCommand> pulse(AiCommander& ai, const AiWorldView& view, const SpecTable& specs,
                                const SimConfig& config = {});

} // namespace vantrel::ai_commander
