#include "simulation/hoppers/hoppers.h"

#include "ai_commander/commander.h"
#include "base/log.h"
#include "simulation/colony/registry.h"
#include "simulation/hoppers/flight_physics.h"
#include "simulation/hoppers/ground_contact.h"
#include "simulation/hoppers/guidance.h"
#include "simulation/hoppers/orders.h"
#include "simulation/logistics/fuel_chain.h"
#include "simulation/world/hopper_stance.h"
#include "simulation/world/simulation.h"

namespace vantrel::simulation {
namespace {

constexpr f64 RETARGET_SHARE = 0.66; // of a descent's planned time
constexpr f64 TAKE_OFF_WITHIN_S = 120;

bool whole_side_is_aboard(const Simulation& sim, Side side) {
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (sim.unit_side[unit] == side && acts_in_world(sim, unit)) return false;
    }
    return true;
}

// Without a pad, a player can neither fly his hopper nor let anybody out. A program can, so those who have just gone
// aboard are left time to take off.
bool is_abandoned(const Simulation& sim, const Hopper& hopper) {
    return max(f64{hopper.ramp_drive}, hopper.wreck_time) >= TAKE_OFF_WITHIN_S &&
           !nearest_pad(sim.buildings, hopper, INF);
}

// With nobody outside, the crew leaves by itself as the ramp comes down. Who stayed aboard because there were others
// then would sit there for ever once these and the pad are lost.
void release_lone_crew(Simulation& sim, const Hopper& hopper) {
    if (hopper.passengers.empty() || !(hopper.ramp_opened || is_abandoned(sim, hopper))) return;
    if (!whole_side_is_aboard(sim, hopper.side)) return;
    unload_hopper(sim, hopper.side);
    log::info(LOG_TARGET, "ХОППЕР {}: трап лёг — экипаж сходит по аппарели", hopper.side);
}

void follow_commander_colony(const Simulation& sim, Hopper& hopper) {
    const auto& commander = sim.ai_commanders[1];
    if (hopper.side != 1 || !commander || commander->colonies.empty()) return;
    if (hopper.flight_time + TICK_DT < RETARGET_SHARE * hopper.flight_duration)
        hopper.launch_to = commander->colonies.front().centre;
}

void log_flight(const Hopper& hopper) {
    const FlightState now = flight_state(hopper);
    if (hopper.orbit_alt <= 0) {
        log::info(LOG_TARGET,
                  "ПЕРЕЛЁТ ф{} выс={:.0f} м верт={:.1f} путевая={:.1f} до цели={:.0f} м тяга={:.2f} топливо={:.0f} кг",
                  static_cast<int>(hopper.phase), hopper.altitude_m, now.sink, length(now.drift), now.distance,
                  hopper.throttle, hopper.fuel_kg);
        return;
    }
    const f64 upright = dot(hopper.body_up, hopper.pos);
    log::info(
        LOG_TARGET,
        "FLIPDBG темп={:.0f}x наклон={:.1f}° выс={:.0f} м  верт={:.1f} м/с  бок={:.1f} м/с  тяга={:.2f}  ось-вверх={:.2f}  омега={:.3f}  топливо={:.0f} кг",
        hopper.time_scale, degrees(exact::acos(clamp(upright, -1.0, 1.0))), hopper.altitude_m, now.sink,
        length(now.drift), hopper.throttle, upright, length(hopper.angular_velocity), hopper.fuel_kg);
}

void touch_down(const Simulation& sim, Hopper& hopper) {
    const bool on_pad = is_over_pad(sim.buildings, hopper);
    hopper.velocity = hopper.angular_velocity = {};
    hopper.throttle = 0;
    hopper.phase = FlightPhase::Climb;
    hopper.flight_time = hopper.flight_duration = hopper.orbit_alt = 0;
    hopper.state = on_pad ? HopperState::Ready : HopperState::LandedWild;
    log::info(LOG_TARGET, "ХОППЕР {}: посадка ({}), пассажиров {}, топливо {:.0f} кг", hopper.side,
              on_pad ? "ПАД" : "ДИКОЕ МЕСТО - нужен пад для взлёта", hopper.passengers.size(), hopper.fuel_kg);
}

// Says whether the flight has ended.
bool fly(const Simulation& sim, Hopper& hopper, f32 dt) {
    const bool from_orbit = hopper.orbit_alt > 0;
    if (from_orbit) follow_commander_colony(sim, hopper);
    const bool down = from_orbit ? fly_descent(hopper, dt) : fly_hop(hopper, sim.tick, dt);
    if (sim.config.flipdbg && sim.tick % TICKS_PER_SECOND == 0) log_flight(hopper);
    if (down) touch_down(sim, hopper);
    return down;
}

// A hopper is in the way of robots while it stands on the ground, and more so with its ramp out.
enum class Obstruction { None, Hull, HullAndRamp };

Obstruction obstruction_of(const Hopper& hopper) {
    const bool grounded = (is_landed(hopper) || hopper.state == HopperState::Crashed) && touches_ground(hopper);
    return !grounded ? Obstruction::None : ramp_is_open(hopper) ? Obstruction::HullAndRamp : Obstruction::Hull;
}

} // namespace

void update_hoppers(Simulation& sim, f32 dt) {
    bool footprints_changed = false;
    for (Hopper& hopper : sim.hoppers) {
        const Obstruction before = obstruction_of(hopper);
        fit_to_ground(hopper, sim.buildings, *sim.terrain);
        drive_ramp(hopper, dt);
        release_lone_crew(sim, hopper);
        footprints_changed |= obstruction_of(hopper) != before;
    }
    produce_fuel_chain(sim, dt);
    refuel_hoppers(sim, dt);
    for (Hopper& hopper : sim.hoppers) {
        if (hopper.state == HopperState::Flying) footprints_changed |= fly(sim, hopper, dt);
    }
    if (footprints_changed) rebuild_buildings(sim);
}

} // namespace vantrel::simulation
