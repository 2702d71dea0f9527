#include "simulation/avatar/avatar.h"

#include "simulation/movement/indoors.h"
#include "simulation/movement/robot_loops.h"
#include "simulation/movement/stepping.h"
#include "simulation/world/simulation.h"
#include "simulation/world/unit_task.h"
#include "simulation/world/war.h"

namespace vantrel::simulation {
namespace {

constexpr f32 MAX_AIM_PITCH = 1.4f;
constexpr f64 AIM_CONE_COSINE = 0.984807753012208; // 10 degrees

i8 sign_of(i8 input) { return clamp<i8>(input, -1, 1); }

bool can_be_driven(const Simulation& sim, RobotIndex unit) { return unit.in(sim.unit_pos) && is_alive(sim, unit); }

void take_the_controls(Simulation& sim, RobotIndex unit) {
    sim.unit_avatar[unit] = 1;
    take_over_unit(sim, unit);
    sim.unit_auto_target[unit] = NO_INDEX;
    sim.unit_state[unit] = UnitState::Idle;
    sim.unit_avatar_pitch[unit] = 0;
}

RobotIndex enemy_in_sights(const Simulation& sim, RobotIndex shooter) {
    const DVec3 from = sim.unit_pos[shooter];
    RobotIndex nearest;
    f64 nearest_sq = INF;
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (sim.unit_side[unit] == sim.unit_side[shooter] || !acts_in_world(sim, unit)) continue;
        const DVec3 place = position_seen_by(sim, shooter, unit);
        const f64 gap_sq = chord_squared(from, place);
        if (gap_sq < 1e-18 || gap_sq > FIRE_RANGE_SQ || gap_sq >= nearest_sq) continue;
        if (dot(tangent_toward(from, place), sim.unit_heading[shooter]) < AIM_CONE_COSINE) continue;
        nearest = unit;
        nearest_sq = gap_sq;
    }
    return nearest;
}

void shoot(Simulation& sim, RobotIndex unit) {
    if (!std::exchange(sim.unit_avatar_fire[unit], u8{0}) || sim.unit_reload[unit] > 0) return;
    const RobotIndex target = enemy_in_sights(sim, unit);
    if (!target) return;
    sim.unit_damage_taken[target] += SHOT_DAMAGE;
    sim.unit_reload[unit] = SHOT_RELOAD_S;
    sim.unit_auto_target[unit] = target;
}

void walk(Simulation& sim, RobotIndex unit, f32 dt) {
    const DVec3 ahead = sim.unit_heading[unit];
    const DVec3 right = normalize(cross(ahead, sim.unit_pos[unit]));
    const DVec3 wish = ahead * f64(sim.unit_avatar_fwd[unit]) + right * f64(sim.unit_avatar_strafe[unit]);
    step_unit(sim, unit, normalize_or(wish, ahead), {UNIT_SPEED * dt, sim.counters});
}

} // namespace

void execute(Simulation& sim, const cmd::AvatarCtl& order) {
    const RobotIndex unit = order.id;
    if (!can_be_driven(sim, unit)) return;
    if (!sim.unit_avatar[unit]) take_the_controls(sim, unit);
    sim.unit_avatar_fwd[unit] = sign_of(order.fwd);
    sim.unit_avatar_strafe[unit] = sign_of(order.strafe);
    if (order.turn != 0) sim.unit_heading[unit] = turned_about(sim.unit_pos[unit], sim.unit_heading[unit], order.turn);
    sim.unit_avatar_pitch[unit] = clamp(sim.unit_avatar_pitch[unit] + order.pitch, -MAX_AIM_PITCH, MAX_AIM_PITCH);
}

void execute(Simulation& sim, const cmd::AvatarFire& order) {
    if (!can_be_driven(sim, order.id) || !sim.unit_avatar[order.id]) return;
    sim.unit_avatar_fire[order.id] = 1;
    start_war(sim, sim.unit_side[order.id], "выстрел аватара");
}

void execute(Simulation& sim, const cmd::AvatarRelease& order) {
    const RobotIndex unit = order.id;
    if (!unit.in(sim.unit_pos) || !sim.unit_avatar[unit]) return;
    sim.unit_avatar[unit] = sim.unit_avatar_fire[unit] = 0;
    sim.unit_avatar_fwd[unit] = sim.unit_avatar_strafe[unit] = 0;
    if (is_alive(sim, unit)) sim.unit_state[unit] = UnitState::Idle;
}

void drive_avatar(Simulation& sim, RobotIndex unit, f32 dt) {
    const bool driving = sim.unit_avatar_fwd[unit] != 0 || sim.unit_avatar_strafe[unit] != 0;
    shoot(sim, unit);
    if (driving) walk(sim, unit, dt);
    if (sim.unit_in_hopper_zone[unit]) sim.unit_pos[unit] = keep_in_cabin(sim, sim.unit_pos[unit]);
    sim.unit_pos[unit] = keep_in_halls(sim, sim.unit_pos[unit]);

    const bool fighting = sim.unit_reload[unit] > 0 && sim.unit_auto_target[unit];
    sim.unit_state[unit] = fighting ? UnitState::Fighting : driving ? UnitState::Walking : UnitState::Idle;
}

} // namespace vantrel::simulation
