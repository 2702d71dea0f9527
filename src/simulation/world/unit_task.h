#pragma once

#include "simulation/world/robots.h"

namespace vantrel::simulation {

// At whatever stage it is: in the queue, at the hand-over or on the way out.
void end_port_visit(Robots& robots, RobotIndex unit);

// Ends the robot's jobs, attack and port visit. It keeps walking, and keeps a load that it gathered itself.
void reset_unit_task(Robots& robots, RobotIndex unit);

// Resets its task, takes it out of its move group and stops it.
void take_over_unit(Robots& robots, RobotIndex unit);

// Takes the robot off its deposit, and leaves it its load.
void stop_gathering(Robots& robots, RobotIndex unit);

} // namespace vantrel::simulation
