#include <utility>

#include "simulation/movement/neighbours.h"
#include "simulation/movement/phases.h"
#include "simulation/movement/robot_loops.h"
#include "simulation/movement/short_range.h"
#include "simulation/world/simulation.h"

namespace vantrel::simulation {
namespace {

constexpr u64 EXCHANGE_PERIOD_TICKS = 10;
constexpr f64 LEAST_EXCHANGE_GAIN = angle_of_metres(0.5);
constexpr f64 EXIT_REACHED_M = 2;

struct ExchangeScratch {
    std::vector<u32> neighbours;
};

bool may_exchange(const Simulation& sim, u32 unit) {
    return acts_in_world(sim, unit) && !gathers_staffs_or_builds(sim, unit) && sim.exit_ticks[unit] == 0;
}

// The group mate with whom swapping goals shortens the two ways most.
RobotIndex best_partner(const Simulation& sim, u32 unit, std::span<const u32> neighbours) {
    const DVec3 position = sim.unit_pos[unit];
    const DVec3 goal = sim.unit_goal[unit];
    const f64 own_way = chord(position, goal);
    RobotIndex best;
    f64 best_gain = LEAST_EXCHANGE_GAIN;
    for (const u32 other : neighbours) {
        if (other == unit || sim.unit_group_id[other] != sim.unit_group_id[unit]) continue;
        const DVec3 other_position = sim.unit_pos[other];
        const DVec3 other_goal = sim.unit_goal[other];
        const f64 gain =
            own_way + chord(other_position, other_goal) - (chord(position, other_goal) + chord(other_position, goal));
        if (gain <= best_gain || !may_exchange(sim, other)) continue;
        best = other;
        best_gain = gain;
    }
    return best;
}

void exchange(Simulation& sim, usize a, usize b) {
    std::swap(sim.unit_goal[a], sim.unit_goal[b]);
    std::swap(sim.unit_slot_offset[a], sim.unit_slot_offset[b]);
    std::swap(sim.has_move[a], sim.has_move[b]);
    sim.unit_stall_ticks[a] = sim.unit_stall_ticks[b] = 0;
    sim.unit_best_gap[a] = sim.unit_best_gap[b] = NO_DISTANCE;
    ++sim.counters.swap_count;
}

// Unlike a job's walk, it leaves an attack order standing.
void head_for(Simulation& sim, u32 unit, DVec3 goal) {
    if (goal == DVec3{}) return;
    sim.unit_goal[unit] = goal;
    sim.has_move[unit] = true;
}

void end_exit_walk(Simulation& sim, u32 unit) {
    head_for(sim, unit, sim.exit_slot[unit]);
    // How close it came to the exit must not count as a stall on the way to its place.
    sim.unit_best_gap[unit] = NO_DISTANCE;
    sim.exit_ticks[unit] = 0;
    sim.exit_owner[unit] = NO_INDEX;
    sim.exit_factory[unit] = sim.exit_point[unit] = sim.exit_slot[unit] = {};
}

} // namespace

void exchange_walk_targets(Simulation& sim) {
    std::vector<u32>& neighbours = sim.scratch.get<ExchangeScratch>().neighbours;
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!due(unit, sim.tick, EXCHANGE_PERIOD_TICKS) || sim.unit_group_id[unit] == 0 || !may_exchange(sim, unit))
            continue;
        grid_collect(sim, sim.unit_pos[unit], neighbours);
        if (const RobotIndex partner = best_partner(sim, unit, neighbours)) exchange(sim, unit, partner);
    }
}

void advance_exit_walks(Simulation& sim) {
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (sim.exit_ticks[unit] == 0) continue;
        const DVec3 exit = sim.exit_point[unit];
        if (--sim.exit_ticks[unit] == 0 || is_within(sim.unit_pos[unit], exit, EXIT_REACHED_M))
            end_exit_walk(sim, unit);
        else
            head_for(sim, unit, exit);
    }
}

} // namespace vantrel::simulation
