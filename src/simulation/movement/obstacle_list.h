#pragma once

#include "simulation/navigation/avoidance.h"

#include <span>
#include <vector>

namespace vantrel {

struct Clearing;
struct RockDisc;
struct Simulation;

namespace simulation {

// Makes `obstacles` the start obstacles followed by the building obstacles.
void join_obstacles(Simulation& sim);

// Every robot refills its list of nearby obstacles in the next tick.
void invalidate_obstacle_caches(Simulation& sim);

// Of the robot's cached obstacles, at least those that can steer or touch it at `point`.
ObstacleSet close_obstacles(const Simulation& sim, u32 unit, DVec3 point);

// Drops the start obstacles, joins the rest and invalidates the caches.
void rebuild_obstacles(Simulation& sim);

// One for each building that stands or rises, in place of what was in the list.
void list_clearings(const Simulation& sim, std::vector<Clearing>& clearings);

bool is_cleared(const Simulation& sim, DVec3 place);
void remove_cleared_rocks(const Simulation& sim, std::vector<RockDisc>& rocks);

void append_rocks(std::span<const RockDisc> rocks, std::vector<Obstacle>& obstacles);

} // namespace simulation
} // namespace vantrel
