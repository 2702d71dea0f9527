#pragma once

#include "vocabulary/world_commands.h"

namespace vantrel {
struct Hopper;
struct Simulation;
} // namespace vantrel

// Every order goes to the side's first hopper, and does nothing when it has none.
namespace vantrel::simulation {

inline constexpr f64 BOARDING_REACH_M = 60;

Hopper* hopper_of(Simulation& sim, Side side);

void take_aboard(Simulation& sim, Hopper& hopper, RobotIndex unit);
void unload_hopper(Simulation& sim, Side side);

void execute(Simulation& sim, const cmd::HopperBoard& order);
void execute(Simulation& sim, const cmd::HopperLaunch& order);
void execute(Simulation& sim, const cmd::HopperUnload& order);
void execute(Simulation& sim, const cmd::HopperCockpit& order);
void execute(Simulation& sim, const cmd::HopperCtl& order);
void execute(Simulation& sim, const cmd::HopperCockpitExit& order);
void execute(Simulation& sim, const cmd::HopperAutoLand& order);

} // namespace vantrel::simulation
