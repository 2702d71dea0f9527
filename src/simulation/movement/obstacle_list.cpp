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
    return std::ranges::any_of(sim.buildings, [&](const Building& building) {
        const Clearing clearing = objects::clearing_of(*sim.specs, building.kind, building.normal);
        return building.state != BuildingState::Ghost && scatter::is_cleared({&clearing, 1}, place);
    });
}

// A long way passes thousands of rocks and hundreds of buildings, so each rock is held only against those that lie as
// far along one axis.
void remove_cleared_rocks(const Simulation& sim, std::vector<RockDisc>& rocks) {
    std::vector<Clearing> clearings;
    list_clearings(sim, clearings);
    if (clearings.empty()) return;
    const auto along_axis = [](const Clearing& clearing) { return clearing.centre.x; };
    std::ranges::sort(clearings, {}, along_axis);
    const f64 largest = std::ranges::max(clearings, {}, &Clearing::radius).radius;
    std::erase_if(rocks, [&](const RockDisc& rock) {
        const auto first = std::ranges::lower_bound(clearings, rock.centre.x - largest, {}, along_axis);
        const auto last = std::ranges::upper_bound(first, clearings.end(), rock.centre.x + largest, {}, along_axis);
        return scatter::is_cleared({first, last}, rock.centre);
    });
}

void append_rocks(std::span<const RockDisc> rocks, std::vector<Obstacle>& obstacles) {
    for (const RockDisc& rock : rocks) obstacles.push_back({.centre = rock.centre, .radius = rock.radius});
}

} // namespace vantrel::simulation
