#pragma once

#include "base/types.h"

namespace vantrel {
struct Simulation;
}

// The phases of the tick in which each robot chooses between driving, fighting, walking and giving up.
namespace vantrel::simulation {

void prepare_robot_loop(Simulation& sim);
void run_robot_loop(Simulation& sim, f32 dt);
void handle_stuck_robots(Simulation& sim, f32 dt);

} // namespace vantrel::simulation
