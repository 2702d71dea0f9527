// Group mates whose ways cross swap their goals, one after the other in the order of the robots.
#include "simulation/movement/neighbours.h"
#include "simulation/movement/phases.h"
#include "simulation/movement/robot_loops.h"
#include "simulation/world/holds.h"
#include "simulation/world/home.h"
#include "simulation/world/simulation.h"

#include <utility>

namespace vantrel::simulation {
namespace {

constexpr u64 EXCHANGE_PERIOD_TICKS = 10;
constexpr f64 LEAST_EXCHANGE_GAIN = angle_of_metres(0.5);
constexpr usize SEEKERS_PER_CHUNK = 128;

struct Seeker {
    u32 unit = 0;
    RobotIndex partner; // the best one before any swap of this tick
};

struct ExchangeScratch {
    std::vector<Seeker> seekers;
    std::vector<std::vector<u32>> neighbours; // one list for each chunk
    std::vector<u32> candidates;
    std::vector<u8> swapped; // for each robot
};

bool may_exchange(const Simulation& sim, u32 unit) {
    return acts_in_world(sim, unit) && !held_by(sim, unit, hold::ColonyWork) && sim.exit_ticks[unit] == 0;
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

void list_seekers(const Simulation& sim, std::vector<Seeker>& seekers) {
    seekers.clear();
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (due(unit, sim.tick, EXCHANGE_PERIOD_TICKS) && order_number(sim, unit) != 0 && may_exchange(sim, unit))
            seekers.push_back({unit});
    }
}

void find_partners(const Simulation& sim, ExchangeScratch& scratch) {
    sort_grids(sim);
    const usize chunk = robots_per_chunk(sim, scratch.seekers.size(), SEEKERS_PER_CHUNK);
    scratch.neighbours.resize(max(scratch.neighbours.size(), scratch.seekers.size() / chunk + 1));
    parallel_for(scratch.seekers.size(), chunk, [&](usize begin, usize end) {
        std::vector<u32>& neighbours = scratch.neighbours[begin / chunk];
        for (Seeker& seeker : std::span(scratch.seekers).subspan(begin, end - begin)) {
            if (collect_from_grids(sim, sim.unit_pos[seeker.unit], neighbours))
                seeker.partner = best_partner(sim, seeker.unit, neighbours);
        }
    });
}

} // namespace

void exchange_walk_targets(Simulation& sim) {
    ExchangeScratch& scratch = sim.scratch.get<ExchangeScratch>();
    list_seekers(sim, scratch.seekers);
    if (scratch.seekers.empty()) return;
    const bool prepared = scratch.seekers.size() > SEEKERS_PER_CHUNK;
    if (prepared) find_partners(sim, scratch);

    std::vector<u32>& candidates = scratch.candidates;
    std::vector<u8>& swapped = scratch.swapped;
    swapped.assign(unit_count(sim), 0);
    for (const auto [unit, found] : scratch.seekers) {
        grid_collect(sim, sim.unit_pos[unit], candidates);
        // While a pair keeps its goals, only a mate with a new goal can be a better partner.
        if (prepared && !swapped[unit] && !(found && swapped[found]))
            std::erase_if(candidates, [&, found = found](u32 other) { return !swapped[other] && found != other; });
        if (const RobotIndex partner = best_partner(sim, unit, candidates)) {
            exchange(sim, unit, partner);
            swapped[unit] = swapped[partner] = 1;
        }
    }
}

} // namespace vantrel::simulation
