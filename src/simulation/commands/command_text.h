#pragma once

#include "base/result.h"
#include "vocabulary/command.h"

// The text form: Gather { faction: 0, ids: [1, 2], deposit: 7 }. Vectors and other tuples stand in parentheses.
// Numbers are written so that they read back to the same bits.
namespace vantrel {

// The access key in an LlmInput is left out.
std::string to_text(const Command& command);
std::string to_text(CommandOrigin origin);
std::string to_text(const Deposit& deposit);

Result<Command> parse_command(std::string_view text);

} // namespace vantrel
