#include "simulation/movement/obstacle_list.h"

#include "models/clearings.h"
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

void list_clearings(const Simulation& sim, std::vector<Clearing>& clearings) {
    clearings.clear();
    for (const Building& building : sim.buildings)
        if (building.state != BuildingState::Ghost)
            clearings.push_back(objects::clearing_of(*sim.specs, building.kind, building.normal));
}

bool is_cleared(const Simulation& sim, DVec3 place) {
    const auto clears = [&](BuildingIndex index) {
        const Building& building = sim.buildings[index];
        const Clearing clearing = objects::clearing_of(*sim.specs, building.kind, building.normal);
        return building.state != BuildingState::Ghost && scatter::is_cleared({&clearing, 1}, place);
    };
    return bool{sim.building_map.first_near(place, sim.specs->widest_radius + objects::CLEARED_BEYOND_WALL_M, clears)};
}

void remove_cleared_rocks(const Simulation& sim, std::vector<RockDisc>& rocks) {
    std::erase_if(rocks, [&](const RockDisc& rock) { return is_cleared(sim, rock.centre); });
}

void append_rocks(std::span<const RockDisc> rocks, std::vector<Obstacle>& obstacles) {
    for (const RockDisc& rock : rocks) obstacles.push_back({.centre = rock.centre, .radius = rock.radius});
}

} // namespace vantrel::simulation
