#include "simulation/movement/move_goal.h"
#include "simulation/movement/obstacle_list.h"
#include "simulation/movement/phases.h"
#include "simulation/movement/robot_loops.h"
#include "simulation/movement/rock_cache.h"
#include "simulation/navigation/short_range.h"
#include "simulation/world/simulation.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr u64 REFILL_PERIOD_TICKS = 15;
// About as far as a robot walks between two refills.
constexpr f64 CLOSE_RANGE_M = 3.5;
constexpr f64 ROUNDING_M = 0.01;

struct Refill {
    u32 unit = 0;
    const RockTile* rocks = nullptr;
};

struct CacheScratch {
    RockCache rocks;
    std::vector<Clearing> clearings;
    std::vector<Refill> refills;
    std::vector<ObstacleSet> close;  // for each robot, around the centre of its open ground
    std::vector<Obstacle> obstacles; // the world's, as the tiles know them
    u64 edition = 1;
};

void notice_new_obstacles(const Simulation& sim, CacheScratch& scratch) {
    const auto same = [](const Obstacle& a, const Obstacle& b) { return a.centre == b.centre && a.radius == b.radius; };
    if (std::ranges::equal(sim.obstacles, scratch.obstacles, same)) return;
    scratch.obstacles = sim.obstacles;
    ++scratch.edition;
}

const RockTile* tile_of(const Simulation& sim, CacheScratch& scratch, u32 unit) {
    if (!sim.rock_field) return nullptr;
    RockTile& tile = scratch.rocks.tile_of(unit, sim.unit_pos[unit]);
    if (std::exchange(tile.edition, scratch.edition) != scratch.edition) tile.list_footprints(sim.obstacles);
    return &tile;
}

// The legs of the hopper that a robot enters or leaves stay solid while its footprint does not.
void append_parts_of_goal(const Simulation& sim, u32 unit, std::vector<Obstacle>& out) {
    if (sim.building_part_obstacles.empty() || !(sim.exit_ticks[unit] != 0 || sim.unit_avatar[unit])) return;
    const MoveGoal goal = resolve_move_goal(sim, unit);
    if (goal.owner < 0 || goal.all_parts) return;
    for (const Obstacle& part : sim.building_part_obstacles) {
        if (part.owner == goal.owner && is_within(part.centre, sim.unit_pos[unit], OBSTACLE_SIGHT_M))
            out.push_back(part);
    }
}

void refill(Simulation& sim, Refill job, ObstacleSet& close) {
    const DVec3 position = sim.unit_pos[job.unit];
    std::vector<Obstacle>& cache = sim.unit_obstacles[job.unit];
    cache.clear();
    const auto add_if_in_sight = [&](const Obstacle& obstacle) {
        if (chord_squared(position, obstacle.centre) < square(angle_of_metres(OBSTACLE_SIGHT_M) + obstacle.radius))
            cache.push_back(obstacle);
    };
    if (job.rocks) {
        for (const u32 index : job.rocks->footprints) add_if_in_sight(sim.obstacles[index]);
        job.rocks->append_in_sight(position, cache);
    } else {
        std::ranges::for_each(sim.obstacles, add_if_in_sight);
    }
    append_parts_of_goal(sim, job.unit, cache);
    sim.unit_open_ground[job.unit] = open_ground_around(position, cache, UNIT_CLEARANCE);
    close = obstacles_close_to(position, angle_of_metres(CLOSE_RANGE_M + ROUNDING_M), cache, UNIT_CLEARANCE);
    sim.unit_obstacles_ready[job.unit] = 1;
}

} // namespace

ObstacleSet close_obstacles(const Simulation& sim, u32 unit, DVec3 point) {
    const std::vector<ObstacleSet>& close = sim.scratch.get<CacheScratch>().close;
    const bool known = unit < close.size() && is_within(point, sim.unit_open_ground[unit].centre, CLOSE_RANGE_M);
    return known ? close[unit] : ObstacleSet{};
}

void refresh_obstacle_caches(Simulation& sim) {
    CacheScratch& scratch = sim.scratch.get<CacheScratch>();
    if (sim.rock_field) {
        list_clearings(sim, scratch.clearings);
        scratch.rocks.prepare(*sim.rock_field, scratch.clearings);
    }
    notice_new_obstacles(sim, scratch);
    scratch.close.resize(unit_count(sim));
    scratch.refills.clear();
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!is_alive(sim, unit) || (sim.unit_obstacles_ready[unit] && !due(unit, sim.tick, REFILL_PERIOD_TICKS)))
            continue;
        scratch.refills.push_back({unit, tile_of(sim, scratch, unit)});
    }
    parallel_for(scratch.refills.size(), robots_per_chunk(sim, scratch.refills.size(), 512),
                 [&](usize begin, usize end) {
                     for (const Refill job : std::span(scratch.refills).subspan(begin, end - begin))
                         refill(sim, job, scratch.close[job.unit]);
                 });
}

} // namespace vantrel::simulation
