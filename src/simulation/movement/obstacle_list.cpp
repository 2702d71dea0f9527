#include "simulation/movement/obstacle_list.h"

#include "planet/scatter.h"
#include "simulation/world/simulation.h"

#include <algorithm>

namespace vantrel::simulation {

void join_obstacles(Simulation& sim) {
    sim.obstacles = sim.start_obstacles;
    sim.obstacles.insert(sim.obstacles.end(), sim.building_obstacles.begin(), sim.building_obstacles.end());
}

void invalidate_obstacle_caches(Simulation& sim) { std::ranges::fill(sim.unit_obstacles_ready, u8{0}); }

void rebuild_obstacles(Simulation& sim) {
    sim.start_obstacles.clear();
    join_obstacles(sim);
    invalidate_obstacle_caches(sim);
}

void append_rocks(std::span<const RockDisc> rocks, std::vector<Obstacle>& obstacles) {
    for (const RockDisc& rock : rocks) obstacles.push_back({.centre = rock.centre, .radius = rock.radius});
}

} // namespace vantrel::simulation
