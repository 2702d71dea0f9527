#pragma once

#include "simulation/navigation/flow_field.h"

#include <span>
#include <vector>

namespace vantrel {

struct Simulation;
struct TickCounters;

namespace simulation {

// Gives the robot waypoints around whatever blocks its straight way to `goal`; none when nothing does.
void plan_unit_path(Simulation& sim, u32 unit, DVec3 goal, TickCounters& counters);

// The first corner still ahead of the robot on its planned path. A path is dropped once its goal and the robot's lie
// farther apart than `drift_m`.
std::optional<DVec3> next_waypoint(Simulation& sim, u32 unit, DVec3 goal, f64 drift_m = 2);

// The world's obstacles and the rocks around `centre`; small rocks only within their own, shorter reach.
std::vector<Obstacle> obstacles_around(const Simulation& sim, DVec3 centre, f64 reach_m, f64 small_rock_reach_m);

// These two keep a robot's clearance.
bool way_blocked(DVec3 from, DVec3 to, std::span<const Obstacle> obstacles, TickCounters& counters);
std::vector<DVec3> route_through(const FlowField& field, DVec3 from, std::span<const Obstacle> obstacles,
                                 TickCounters& counters);

} // namespace simulation
} // namespace vantrel
