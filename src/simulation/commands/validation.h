#pragma once

#include "vocabulary/command.h"

namespace vantrel {

// Why a command must be refused: a number that is not finite or absurd, a vector without a direction, a side or kind
// that does not exist. Whatever passes may be executed without these checks; indices still need theirs.
std::optional<std::string> command_fault(const Command& command);

} // namespace vantrel
