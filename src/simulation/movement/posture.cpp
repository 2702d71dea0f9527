#include "simulation/movement/posture.h"

#include "simulation/movement/move_debug.h"
#include "simulation/movement/phases.h"
#include "simulation/movement/robot_loops.h"
#include "simulation/navigation/short_range.h"

namespace vantrel::simulation {
namespace {

constexpr f64 FACING_RATE = 9;             // radians per second
constexpr f32 FULL_GAIT_RATE = 20.943953f; // radians per second: ten leg cycles in three seconds

} // namespace

const Port* port_faced(const Simulation& sim, u32 unit) {
    if (sim.service[unit] == 0 || sim.exiting[unit] || !sim.endpoint[unit].in(sim.ports)) return nullptr;
    const Port& port = sim.ports[sim.endpoint[unit]];
    return port.ramp_length > 0 ? &port : nullptr;
}

f32 wanted_gait(const Simulation& sim, u32 unit, f32 dt) {
    if (works_at_active_site(sim, unit)) return 1;
    if (sim.unit_pos[unit] == sim.unit_prev_pos[unit]) return 0;
    return static_cast<f32>(min(1.0, length(motion_of(sim, unit)) / max(UNIT_SPEED * dt, 1e-12)));
}

void update_facing(Simulation& sim, f32 dt) {
    const TurnLimit limit(min(FACING_RATE * dt, 0.5));
    for_each_living_in_parallel(sim, [&](u32 unit) {
        if (sim.unit_avatar[unit] || sim.unit_aboard[unit]) return;
        const DVec3 position = sim.unit_pos[unit];
        DVec3& heading = sim.unit_heading[unit];
        if (const Port* port = port_faced(sim, unit))
            heading =
                limit.turn(position, heading, tangent_or_east(position, port->unload ? port->forward : -port->forward));
        else if (const DVec3 motion = motion_of(sim, unit); moved_visibly(motion))
            heading = limit.turn(position, heading, normalize(motion));
    });
}

void update_gait(Simulation& sim, f32 dt) {
    if (sim.config.movedbg) print_ramp_walkers(sim, dt);
    const f32 easing = min(3 * dt, 1.0f);
    for_each_living_in_parallel(sim, [&](u32 unit) {
        f32& gait = sim.gait_speed[unit];
        gait += easing * (wanted_gait(sim, unit, dt) - gait);
        // Left alone it would decay into denormal numbers, which are very slow.
        if (gait < 1e-20f) gait = 0;
        const f32 phase = sim.unit_phase[unit] + FULL_GAIT_RATE * gait * dt;
        sim.unit_phase[unit] = phase >= 0 && phase < TAU_F ? phase : wrap(phase, TAU_F);
    });
}

} // namespace vantrel::simulation
