#pragma once

#include "base/result.h"
#include "vocabulary/command.h"

namespace vantrel {

// Each line holds a tick and a command in its text form; a line that begins with # is a comment.
Result<std::vector<TimedCommand>> parse_command_file(std::string_view content);

} // namespace vantrel
