#include "simulation/movement/phases.h"
#include "simulation/world/simulation.h"

namespace vantrel::simulation {
namespace {

constexpr f64 EXIT_REACHED_M = 2;

// Unlike `walk_to`, this does not cancel an attack order.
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
