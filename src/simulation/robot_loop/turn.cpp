#include "simulation/robot_loop/turn.h"

#include "simulation/avatar/avatar.h"
#include "simulation/combat/engagement.h"
#include "simulation/movement/detour.h"
#include "simulation/movement/goal_walk.h"
#include "simulation/movement/robot_loops.h"
#include "simulation/world/holds.h"
#include "simulation/world/home.h"
#include "simulation/world/sides.h"

namespace vantrel::simulation {
namespace {

using enum Turn::Stage;

constexpr f64 SLOWING_DISTANCE_M = 4;
constexpr f64 RALLY_RADIUS_M = 14;
constexpr f64 SLOT_TOLERANCE_M = 2.2;
constexpr f64 PACE_BACK_TO_SLOT = 0.4;
constexpr u64 LOOK_AHEAD_PERIOD_TICKS = 2;

f64 step_angle(const Simulation& sim, u32 unit, f32 dt) {
    f64 pace = clamp(sim.unit_speed_factor[unit], 0.5f, 1.3f);
    if (sim.exit_ticks[unit] != 0) pace *= 0.65;
    if (sim.has_move[unit] && is_within(sim.unit_pos[unit], sim.unit_goal[unit], SLOWING_DISTANCE_M) &&
        !held_by(sim, unit, hold::WorkButTowing))
        pace *= 0.5 + 0.5 * metres_between(sim.unit_pos[unit], sim.unit_goal[unit]) / SLOWING_DISTANCE_M;
    return pace * UNIT_SPEED * dt;
}

void walk_or_stand(Simulation& sim, u32 unit, bool walks, DVec3 target, Stride stride) {
    sim.unit_state[unit] = walks ? UnitState::Walking : UnitState::Idle;
    if (walks) step_unit_toward(sim, unit, target, stride);
}

bool strayed_from_slot(const Simulation& sim, u32 unit) {
    const DVec3 position = sim.unit_pos[unit];
    return sim.unit_group_id[unit] != 0 && farther_than(position, sim.unit_goal[unit], SLOT_TOLERANCE_M) &&
           !held_by(sim, unit, hold::ColonyWork) && !presses_on_obstacle(sim, unit, 0);
}

// Each stage names the next one, or itself when it has to wait.
struct Stages {
    Simulation& sim;
    u32 unit;
    Turn& turn;
    const TurnRules& rules;
    TickCounters& counters;

    Stride stride() const { return {turn.step, counters}; }
    bool in_order() const { return rules.access == Access::Everything; }

    Turn::Stage begin() {
        if (!is_alive(sim, unit)) return Done;
        sim.unit_reload[unit] = max(sim.unit_reload[unit] - rules.dt, 0.0f);
        if (sim.unit_aboard[unit]) return Done;
        if (sim.unit_avatar[unit]) return Drive;
        turn.step = step_angle(sim, unit, rules.dt);
        if (check_stuck(sim, unit, stride())) return Done;
        return takes_orders(sim, sim.unit_side[unit]) ? Attack : Hunt;
    }

    Turn::Stage drive() {
        if (!in_order()) return Drive;
        drive_avatar(sim, unit, rules.dt);
        return Done;
    }

    Turn::Stage attack() {
        if (!in_order() && has_attack_order(sim, unit)) return Attack;
        const bool attacked = has_attack_order(sim, unit);
        if (follow_attack_order(sim, unit, stride(), rules.turning)) return Done;
        if (attacked) hold_ground(sim, unit);
        return Walk;
    }

    Turn::Stage walk() {
        if (!sim.has_move[unit] || arrive_or_set_out(sim, unit)) return Stand;
        if (held_by(sim, unit, hold::WorkButTowing)) {
            walk_to_work(sim, unit, stride());
            return Done;
        }
        turn.carrot = follow_route(sim, unit);
        return LookAhead;
    }

    Turn::Stage look_ahead() {
        if (due(unit, sim.tick, LOOK_AHEAD_PERIOD_TICKS)) {
            if (rules.access == Access::Nothing) return LookAhead;
            const DVec3 aim = turn.carrot.value_or(sim.unit_goal[unit]);
            const std::optional<f32> gap = gap_ahead_m(sim, unit, aim, rules.contacts, rules.progress);
            if (!gap) return LookAhead;
            sim.unit_gap_ahead[unit] = *gap;
        }
        walk_under_order(sim, unit, turn.carrot, stride());
        return Done;
    }

    Turn::Stage stand() {
        if (!in_order() && may_fire_at_will(sim, unit)) return Stand;
        if (in_order() && fire_at_will(sim, unit, stride(), rules.turning)) return Done;
        walk_or_stand(sim, unit, strayed_from_slot(sim, unit), sim.unit_goal[unit], stride() * PACE_BACK_TO_SLOT);
        return Done;
    }

    Turn::Stage hunt_or_rally() {
        if (!in_order() && may_hunt(sim, unit)) return Hunt;
        if (in_order() && hunt(sim, unit, stride(), rules.turning)) return Done;
        sim.unit_auto_target[unit] = NO_INDEX;
        const DVec3 home = sim.side_home[sim.unit_side[unit]];
        walk_or_stand(sim, unit, farther_than(sim.unit_pos[unit], home, RALLY_RADIUS_M), home, stride());
        return Done;
    }
};

} // namespace

void advance(Simulation& sim, u32 unit, Turn& turn, const TurnRules& rules, TickCounters& counters) {
    Stages stages{sim, unit, turn, rules, counters};
    if (turn.stage == Begin) turn.stage = stages.begin();
    if (turn.stage == Drive) turn.stage = stages.drive();
    if (turn.stage == Attack) turn.stage = stages.attack();
    if (turn.stage == Walk) turn.stage = stages.walk();
    if (turn.stage == LookAhead) turn.stage = stages.look_ahead();
    if (turn.stage == Stand) turn.stage = stages.stand();
    if (turn.stage == Hunt) turn.stage = stages.hunt_or_rally();
}

} // namespace vantrel::simulation
