#pragma once

#include <span>
#include <vector>

#include "simulation/movement/flow_field.h"

namespace vantrel {

struct Simulation;

namespace simulation {

// Gives the robot waypoints around whatever blocks its straight way to `goal`; none when nothing does.
void plan_unit_path(Simulation& sim, u32 unit, DVec3 goal);

// The world's obstacles and the rocks around `centre`; small rocks only within their own, shorter reach.
std::vector<Obstacle> obstacles_around(const Simulation& sim, DVec3 centre, f64 reach_m, f64 small_rock_reach_m);

// These two keep a robot's clearance and count their work in the tick's counters.
bool way_blocked(Simulation& sim, DVec3 from, DVec3 to, std::span<const Obstacle> obstacles);
std::vector<DVec3> route_through(Simulation& sim, const FlowField& field, DVec3 from,
                                 std::span<const Obstacle> obstacles);

} // namespace simulation
} // namespace vantrel
