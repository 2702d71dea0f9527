#pragma once

#include <span>
#include <vector>

#include "simulation/navigation/obstacle.h"

namespace vantrel {

struct RockDisc;
struct Simulation;

namespace simulation {

// Makes `obstacles` the start obstacles followed by the building obstacles.
void join_obstacles(Simulation& sim);

// Every robot refills its list of nearby obstacles in the next tick.
void invalidate_obstacle_caches(Simulation& sim);

// Drops the start obstacles, then does both of the above.
void rebuild_obstacles(Simulation& sim);

void append_rocks(std::span<const RockDisc> rocks, std::vector<Obstacle>& obstacles);

} // namespace simulation
} // namespace vantrel
