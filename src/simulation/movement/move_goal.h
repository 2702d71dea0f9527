#pragma once

#include "simulation/navigation/avoidance.h"

namespace vantrel {

struct Simulation;

namespace simulation {

// What the robot is heading into at this moment: a hopper, a building's hall or a port.
MoveGoal resolve_move_goal(const Simulation& sim, u32 unit);

} // namespace simulation
} // namespace vantrel
