#include "simulation/movement/detour.h"

#include "simulation/navigation/short_range.h"
#include "simulation/world/activity.h"
#include "simulation/world/simulation.h"

namespace vantrel::simulation {
namespace {

constexpr u64 DETOUR_TICKS = 6 * TICKS_PER_SECOND;
constexpr f64 DETOUR_DONE_M = 8;
constexpr f64 DETOUR_FAILED_M = 3;
constexpr i32 PROBE_PER_TRY_M = 10;
constexpr i32 LONGEST_PROBE_M = 40;

} // namespace

void unstick(Simulation& sim, u32 unit) {
    const i32 probe_m = min(PROBE_PER_TRY_M * (sim.unstick_tries[unit] + 1), LONGEST_PROBE_M);
    sim.detour_dir[unit] = detour_direction(sim.unit_pos[unit], sim.unit_obstacles[unit], UNIT_CLEARANCE, probe_m);
    sim.detour_anchor[unit] = sim.unit_pos[unit];
    sim.detour_until[unit] = sim.tick + DETOUR_TICKS;
    sim.unstick_tries[unit] = saturating_add(sim.unstick_tries[unit], 1);
    reset_headway(sim, unit);
}

bool check_stuck(Simulation& sim, u32 unit, Stride stride) {
    if (!on_detour(sim, unit)) return false;
    const f64 moved_m = metres_between(sim.unit_pos[unit], sim.detour_anchor[unit]);
    const bool overdue = sim.tick >= sim.detour_until[unit];
    if (moved_m >= (overdue ? DETOUR_FAILED_M : DETOUR_DONE_M)) {
        sim.detour_dir[unit] = {};
        reset_headway(sim, unit);
        return false;
    }
    if (overdue) unstick(sim, unit);
    sim.unit_state[unit] = UnitState::Walking;
    show(sim, unit, Activity::BreakingFree);
    step_unit(sim, unit, sim.detour_dir[unit], stride);
    return true;
}

void reset_headway(Robots& robots, u32 unit) {
    robots.stuck_ticks[unit] = 0;
    robots.stuck_anchor[unit] = robots.unit_pos[unit];
}

} // namespace vantrel::simulation
