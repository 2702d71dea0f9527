// The robot loop: what each robot does with its tick. Later robots see where earlier ones have gone.
#include <algorithm>

#include "simulation/avatar/avatar.h"
#include "simulation/combat/engagement.h"
#include "simulation/movement/detour.h"
#include "simulation/movement/goal_walk.h"
#include "simulation/movement/neighbours.h"
#include "simulation/movement/phases.h"
#include "simulation/movement/robot_loops.h"
#include "simulation/movement/stepping.h"
#include "simulation/world/simulation.h"

namespace vantrel::simulation {
namespace {

constexpr f64 SLOWING_DISTANCE_M = 4;
constexpr f64 RALLY_RADIUS_M = 14;
constexpr f64 SLOT_TOLERANCE_M = 2.2;
constexpr f64 PACE_BACK_TO_SLOT = 0.4;

f64 step_angle(const Simulation& sim, u32 unit, f32 dt) {
    f64 pace = clamp(sim.unit_speed_factor[unit], 0.5f, 1.3f);
    if (sim.exit_ticks[unit] != 0) pace *= 0.65;
    if (sim.has_move[unit] && is_within(sim.unit_pos[unit], sim.unit_goal[unit], SLOWING_DISTANCE_M) &&
        !has_job(sim, unit))
        pace *= 0.5 + 0.5 * metres_between(sim.unit_pos[unit], sim.unit_goal[unit]) / SLOWING_DISTANCE_M;
    return pace * UNIT_SPEED * dt;
}

void walk_or_stand(Simulation& sim, u32 unit, bool walks, DVec3 target, f64 step) {
    sim.unit_state[unit] = walks ? UnitState::Walking : UnitState::Idle;
    if (walks) step_unit_toward(sim, unit, target, step);
}

bool strayed_from_slot(const Simulation& sim, u32 unit) {
    const DVec3 position = sim.unit_pos[unit];
    return sim.unit_group_id[unit] != 0 && farther_than(position, sim.unit_goal[unit], SLOT_TOLERANCE_M) &&
           !gathers_staffs_or_builds(sim, unit) && !presses_on_obstacle(sim, unit, 0);
}

// A robot of the scripted enemy takes no orders.
void act_on_its_own(Simulation& sim, u32 unit, Stride stride) {
    if (hunt(sim, unit, stride)) return;
    const DVec3 home = sim.side_home[sim.unit_side[unit]];
    walk_or_stand(sim, unit, farther_than(sim.unit_pos[unit], home, RALLY_RADIUS_M), home, stride.step);
}

void act_as_commanded(Simulation& sim, u32 unit, Stride stride, const ContactGrid& contacts) {
    if (follow_attack_order(sim, unit, stride)) return;
    if (sim.has_move[unit] && walk_to_goal(sim, unit, stride.step, contacts)) return;
    if (sim.at_war && fire_at_will(sim, unit, stride)) return;
    walk_or_stand(sim, unit, strayed_from_slot(sim, unit), sim.unit_goal[unit], PACE_BACK_TO_SLOT * stride.step);
}

} // namespace

void prepare_robot_loop(Simulation& sim) {
    std::ranges::copy(sim.unit_pos, sim.unit_prev_pos.begin());
    std::ranges::fill(sim.unit_damage_taken, 0.0f);
    sim.building_damage_taken.assign(sim.buildings.size(), 0.0f);
}

void run_robot_loop(Simulation& sim, f32 dt) {
    const ContactGrid& contacts = refresh_contacts(sim).contacts;
    const TurnLimit turn(min(TURN_RATE * dt, 1.0));
    const bool both_commanded = sim.match_mode || sim.side1_economy;
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!is_alive(sim, unit)) continue;
        sim.unit_reload[unit] = max(sim.unit_reload[unit] - dt, 0.0f);
        if (sim.unit_aboard[unit]) continue;
        if (sim.unit_avatar[unit]) {
            drive_avatar(sim, unit, dt);
            continue;
        }
        const Stride stride{step_angle(sim, unit, dt), turn};
        if (check_stuck(sim, unit, stride.step)) continue;
        if (both_commanded || sim.unit_side[unit] == 0)
            act_as_commanded(sim, unit, stride, contacts);
        else
            act_on_its_own(sim, unit, stride);
    }
}

} // namespace vantrel::simulation
