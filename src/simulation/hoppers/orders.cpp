#include "simulation/hoppers/orders.h"

#include "base/log.h"
#include "simulation/colony/registry.h"
#include "simulation/hoppers/flight_physics.h"
#include "simulation/hoppers/hoppers.h"
#include "simulation/world/simulation.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

// For the arrival time that shows until the guidance has estimated it, in the next tick.
constexpr f64 EXPECTED_S_PER_KM = 2.2, EXPECTED_CLIMB_AND_LANDING_S = 60;

// Starts a flight from a standstill, also for a hopper that has crashed.
void lift_off(Simulation& sim, Hopper& hopper, HopperState state) {
    release_tow_crew(sim, &hopper - sim.hoppers.data());
    hopper.state = state;
    hopper.velocity = {};
    hopper.body_up = hopper.pos;
    hopper.wreck_time = 0;
    refresh_surroundings(sim, hopper.pos);
}

void launch(Simulation& sim, Hopper& hopper, DVec3 destination, f64 kilometres) {
    hopper.launch_from = hopper.pos;
    hopper.launch_to = destination;
    hopper.flight_time = 0;
    hopper.flight_duration = kilometres * EXPECTED_S_PER_KM + EXPECTED_CLIMB_AND_LANDING_S;
    hopper.phase = FlightPhase::Climb;
    hopper.angular_velocity = {};
    hopper.body_forward = tangent_basis(hopper.pos).first;
    lift_off(sim, hopper, HopperState::Flying);
}

Hopper* piloted_hopper(Simulation& sim, Side side) {
    Hopper* const hopper = hopper_of(sim, side);
    return hopper && hopper->state == HopperState::Manual ? hopper : nullptr;
}

} // namespace

Hopper* hopper_of(Simulation& sim, Side side) {
    const auto found = std::ranges::find(sim.hoppers, side, &Hopper::side);
    return found == sim.hoppers.end() ? nullptr : &*found;
}

void execute(Simulation& sim, const cmd::HopperLaunch& order) {
    Hopper* const hopper = hopper_of(sim, order.faction);
    if (!hopper || hopper->state == HopperState::Flying) return;
    if (hopper->state == HopperState::LandedWild)
        return log::info(LOG_TARGET, "ХОППЕР {}: дикая посадка — взлёт только с пада (буксировка)", order.faction);

    const DVec3 target = normalize(order.target);
    const f64 metres = distance_m(hopper->pos, target);
    const f64 range = hopper_range_m(hopper->fuel_kg, hopper->passengers.size());
    if (metres < SHORTEST_HOP_M) return;
    if (metres > range)
        return log::info(LOG_TARGET, "ХОППЕР {}: {:.0f} км не по силам — с этим запасом топлива дальность {:.0f} км",
                         order.faction, metres / 1000, range / 1000);

    launch(sim, *hopper, target, metres / 1000);
    log::info(LOG_TARGET, "ХОППЕР {}: старт, дальность {:.0f} км (предел {:.0f} км), топлива {:.0f} кг", order.faction,
              metres / 1000, range / 1000, hopper->fuel_kg);
}

void execute(Simulation& sim, const cmd::HopperCockpit& order) {
    Hopper* const hopper = hopper_of(sim, order.faction);
    if (!hopper || hopper->state == HopperState::Flying) return;
    if (hopper->fuel_kg <= EMPTY_TANK_KG)
        return log::info(LOG_TARGET, "ХОППЕР {}: бак пуст — ручной полёт невозможен", order.faction);

    hopper->pitch = UPRIGHT_PITCH;
    hopper->roll = 0;
    hopper->throttle = hopper->rcs = 0;
    hopper->autopilot = false;
    lift_off(sim, *hopper, HopperState::Manual);
    log::info(LOG_TARGET, "ХОППЕР {}: пилот в кабине (ручной полёт)", order.faction);
}

void execute(Simulation& sim, const cmd::HopperCtl& order) {
    Hopper* const hopper = piloted_hopper(sim, order.faction);
    if (!hopper || hopper->autopilot) return;
    if (std::abs(order.turn) > 1e-9) hopper->heading = turned_about(hopper->pos, hopper->heading, order.turn);
    hopper->pitch = clamp(hopper->pitch + order.pitch, -UPRIGHT_PITCH, UPRIGHT_PITCH);
    hopper->roll = clamp(hopper->roll + order.roll, -MAX_ROLL, MAX_ROLL);
    hopper->throttle = clamp(order.throttle, 0.0f, 1.0f);
    hopper->rcs = clamp(order.rcs, -1.0f, 1.0f);
}

void execute(Simulation& sim, const cmd::HopperCockpitExit& order) {
    Hopper* const hopper = piloted_hopper(sim, order.faction);
    if (!hopper) return;
    hopper->autopilot = true;
    log::info(LOG_TARGET, "ХОППЕР {}: пилот вышел — автопосадка", order.faction);
}

void execute(Simulation& sim, const cmd::HopperAutoLand& order) {
    Hopper* const hopper = piloted_hopper(sim, order.faction);
    if (!hopper || hopper->autopilot) return;
    hopper->autopilot = true;
    log::info(LOG_TARGET, "ХОППЕР {}: АВТОПОСАДКА запущена (из кабины)", order.faction);
}

} // namespace vantrel::simulation
