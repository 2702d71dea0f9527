#pragma once

#include "ai_commander/decision.h"

namespace vantrel::ai_commander {

// The two sides aim at points 20 km apart on the mountain.
DVec3 olympus_target(Side side);

// One step of the late-game mission to found a colony on Olympus Mons: scan the mountain for a
// deposit, wait for a fuelled hopper and a full crew, and begin the trip.
Order step_olympus(Decision& d);

} // namespace vantrel::ai_commander
