#pragma once

#include "vocabulary/command.h"

#include <span>

namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

// Commands never fail: one that is malformed, or names something that is not there, does nothing.
void apply_command(Simulation& sim, const WorldCommand& command);
void apply_commands(Simulation& sim, std::span<const WorldCommand> commands);

// The same, with a trace line that tells where each came from.
void apply(Simulation& sim, std::span<const IssuedCommand> commands);

} // namespace vantrel::simulation
