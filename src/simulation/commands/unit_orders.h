#pragma once

#include "vocabulary/world_commands.h"

namespace vantrel {
struct Simulation;
}

// Selection, and orders to move and attack: the local player's to the selection, a commander's to a list of robots.
namespace vantrel::simulation {

void execute(Simulation& sim, const cmd::Select& command);
void execute(Simulation& sim, const cmd::ClearSelection& command);
void execute(Simulation& sim, const cmd::Move& command);
void execute(Simulation& sim, const cmd::Attack& command);
void execute(Simulation& sim, const cmd::AttackBuilding& command);
void execute(Simulation& sim, const cmd::MatchOrder& command);
void execute(Simulation& sim, const cmd::MatchAttack& command);
void execute(Simulation& sim, const cmd::MatchAttackBuilding& command);

} // namespace vantrel::simulation
