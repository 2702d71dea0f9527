#include "simulation/movement/move_debug.h"

#include "base/log.h"
#include "simulation/movement/phases.h"
#include "simulation/movement/posture.h"
#include "simulation/navigation/short_range.h"

namespace vantrel::simulation {
namespace {

constexpr u64 REPORT_PERIOD_TICKS = 10 * TICKS_PER_SECOND;

struct FootWatch {
    f32 phase = 0;
    f32 gait = 0;
    f32 phase_jump = 0;
    f32 gait_jump = 0;
    f64 speed_m_s = 0;
    f32 seconds = 0;
};

void count_turning(const Simulation& sim, u32 unit, DVec3 direction, MoveStatistics& totals) {
    MoveStatistics::Robot& robot = totals.robots[unit];
    const DVec3 heading = normalize_or(reject(sim.unit_heading[unit], sim.unit_pos[unit]), direction);
    robot.misaligned_ticks = dot(direction, heading) < 0.5 ? robot.misaligned_ticks + 1 : 0;
    totals.misaligned_max = max(totals.misaligned_max, robot.misaligned_ticks);
    if (dot(robot.last_motion_dir, direction) < 0) ++totals.reversals;
    robot.last_motion_dir = direction;
    robot.stalled_ticks = 0;
}

void report(u64 tick, const MoveStatistics& totals) {
    log::print("MOVEDBG t{}: steps={} steps_toward={} pushouts={} reversals={} misaligned_max={} stalled_max={} "
               "slide_max={} slide_moving={} slide_other={} mark={}",
               tick, totals.steps, totals.steps_toward, totals.pushouts, totals.reversals, totals.misaligned_max,
               totals.stalled_max, totals.slide_max, totals.slide_count_moving, totals.slide_count_other,
               static_cast<int>(totals.mark));
}

} // namespace

MoveStatistics& move_statistics(const Simulation& sim) {
    MoveStatistics& totals = sim.scratch.get<MoveStatistics>();
    totals.robots.resize(unit_count(sim));
    return totals;
}

void mark_stop(Simulation& sim, StopReason reason) {
    if (sim.config.movedbg) move_statistics(sim).mark = reason;
}

void print_ramp_walkers(const Simulation& sim, f32 dt) {
    if (sim.tick % 10 != 0) return;
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!is_alive(sim, unit) || !sim.unit_in_hopper_zone[unit]) continue;
        log::print(
            "RAMPDBG юнит {}: смещение {:.3f} м/тик, темп ног {:.2f} -> цель {:.2f}, состояние {}, воздух {:.2f} м",
            unit, length(motion_of(sim, unit)) * PLANET_RADIUS_M, sim.gait_speed[unit], wanted_gait(sim, unit, dt),
            static_cast<int>(sim.unit_state[unit]), sim.unit_air[unit]);
    }
}

void count_jitter(Simulation& sim) {
    MoveStatistics& totals = move_statistics(sim);
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!acts_in_world(sim, unit) || sim.unit_avatar[unit] || port_faced(sim, unit)) continue;
        if (const DVec3 motion = motion_of(sim, unit); moved_visibly(motion))
            count_turning(sim, unit, normalize(motion), totals);
        else if (sim.unit_state[unit] == UnitState::Walking)
            totals.stalled_max = max(totals.stalled_max, ++totals.robots[unit].stalled_ticks);
    }
}

void count_slides(Simulation& sim, f32 dt) {
    MoveStatistics& totals = move_statistics(sim);
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!is_alive(sim, unit)) continue;
        const bool slides =
            length(motion_of(sim, unit)) > max(0.3 * UNIT_SPEED * dt, 1e-9) && sim.gait_speed[unit] < 0.2f;
        u32& ticks = totals.robots[unit].slide_ticks;
        ticks = slides ? ticks + 1 : 0;
        totals.slide_max = max(totals.slide_max, ticks);
        if (slides)
            ++(sim.unit_state[unit] == UnitState::Walking ? totals.slide_count_moving : totals.slide_count_other);
    }
    if (sim.tick % REPORT_PERIOD_TICKS == 0) report(sim.tick, totals);
}

void watch_feet(Simulation& sim, f32 dt) {
    u32 unit = 0;
    while (unit < unit_count(sim) && !(is_alive(sim, unit) && sim.unit_side[unit] == 0)) ++unit;
    if (unit == unit_count(sim)) return;

    FootWatch& watch = sim.scratch.get<FootWatch>();
    const f32 turned = std::abs(sim.unit_phase[unit] - watch.phase);
    watch.phase_jump = max(watch.phase_jump, min(turned, TAU_F - turned));
    watch.gait_jump = max(watch.gait_jump, std::abs(sim.gait_speed[unit] - watch.gait));
    watch.speed_m_s =
        max(watch.speed_m_s, metres_between(sim.unit_pos[unit], sim.unit_prev_pos[unit]) / max(dt, 1e-4f));
    watch.phase = sim.unit_phase[unit];
    watch.gait = sim.gait_speed[unit];
    watch.seconds += dt;
    if (watch.seconds < 1) return;

    log::info(LOG_TARGET,
              "FOOTWATCH юнит {}: за секунду скачок фазы max {:.3f} рад, скачок темпа max {:.3f},"
              "                  скорость max {:.2f} м/с | сейчас фаза {:.2f} темп {:.2f}",
              unit, watch.phase_jump, watch.gait_jump, watch.speed_m_s, watch.phase, watch.gait);
    watch = {.phase = watch.phase, .gait = watch.gait};
}

} // namespace vantrel::simulation
