#include "simulation/movement/move_goal.h"
#include "simulation/movement/phases.h"
#include "simulation/movement/robot_loops.h"
#include "simulation/movement/rock_cache.h"
#include "simulation/navigation/short_range.h"
#include "simulation/world/simulation.h"

namespace vantrel::simulation {
namespace {

constexpr u64 REFILL_PERIOD_TICKS = 15;

struct Refill {
    u32 unit = 0;
    const RockTile* rocks = nullptr;
};

struct CacheScratch {
    RockCache rocks;
    std::vector<Refill> refills;
};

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

void refill(Simulation& sim, Refill job) {
    const DVec3 position = sim.unit_pos[job.unit];
    std::vector<Obstacle>& cache = sim.unit_obstacles[job.unit];
    cache.clear();
    for (const Obstacle& obstacle : sim.obstacles) {
        if (chord_squared(position, obstacle.centre) < square(angle_of_metres(OBSTACLE_SIGHT_M) + obstacle.radius))
            cache.push_back(obstacle);
    }
    if (job.rocks) job.rocks->append_in_sight(position, cache);
    append_parts_of_goal(sim, job.unit, cache);
    sim.unit_open_ground[job.unit] = open_ground_around(position, cache, UNIT_CLEARANCE);
    sim.unit_obstacles_ready[job.unit] = 1;
}

} // namespace

void refresh_obstacle_caches(Simulation& sim) {
    CacheScratch& scratch = sim.scratch.get<CacheScratch>();
    if (sim.rock_field) scratch.rocks.prepare(*sim.rock_field);
    scratch.refills.clear();
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!is_alive(sim, unit) || (sim.unit_obstacles_ready[unit] && !due(unit, sim.tick, REFILL_PERIOD_TICKS)))
            continue;
        scratch.refills.push_back({unit, sim.rock_field ? &scratch.rocks.tile_at(sim.unit_pos[unit]) : nullptr});
    }
    parallel_for(scratch.refills.size(), robots_per_chunk(sim, scratch.refills.size(), 512),
                 [&](usize begin, usize end) {
                     for (usize k = begin; k < end; ++k) refill(sim, scratch.refills[k]);
                 });
}

} // namespace vantrel::simulation
