#pragma once

#include "simulation/movement/stepping.h"

// One tick of a robot that has a goal, in the parts between which it looks at other robots.
namespace vantrel::simulation {

// True, with the move ended, when the robot is already there.
bool arrive_or_set_out(Simulation& sim, u32 unit);

// A worker walks straight; held up, it steps around what is in its way, and now and then plans a path.
void walk_to_work(Simulation& sim, u32 unit, Stride stride);

// Gives a marching robot that has lost the group's route, or is held by an obstacle, a path to a point farther along
// it; on the last stretch, or without a group, to its goal.
void rejoin_route(Simulation& sim, u32 unit);

// A point a little ahead on the group's route, in the robot's own lane. None on the last stretch.
std::optional<DVec3> follow_route(Simulation& sim, u32 unit);

// Toward the carrot, or else the goal, as fast as `unit_gap_ahead` allows.
void walk_under_order(Simulation& sim, u32 unit, std::optional<DVec3> carrot, Stride stride);

} // namespace vantrel::simulation
