#pragma once

#include "vocabulary/world_commands.h"

namespace vantrel {
struct Simulation;
}

// The commands that set the terms of a game.
namespace vantrel::simulation {

void execute(Simulation& sim, const cmd::DeclareWar& command);
void execute(Simulation& sim, const cmd::FactionStance& command);
void execute(Simulation& sim, const cmd::SetMatchMode& command);
void execute(Simulation& sim, const cmd::AiCameraLook& command);
void execute(Simulation& sim, const cmd::GrantResources& command);
void execute(Simulation& sim, const cmd::DebugSpawn& command);

} // namespace vantrel::simulation
