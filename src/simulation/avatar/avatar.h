#pragma once

#include "vocabulary/world_commands.h"

namespace vantrel {
struct Simulation;
}

// The robot that a player drives in first person.
namespace vantrel::simulation {

void execute(Simulation& sim, const cmd::AvatarCtl& order);
void execute(Simulation& sim, const cmd::AvatarFire& order);
void execute(Simulation& sim, const cmd::AvatarRelease& order);

// Its turn in the robot loop: shot, step, walls and fittings, state.
void drive_avatar(Simulation& sim, RobotIndex unit, f32 dt);

} // namespace vantrel::simulation
