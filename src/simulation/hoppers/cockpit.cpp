#include "base/log.h"
#include "simulation/colony/registry.h"
#include "simulation/hoppers/flight_physics.h"
#include "simulation/hoppers/ground_contact.h"
#include "simulation/hoppers/hoppers.h"
#include "simulation/world/hopper_stance.h"
#include "simulation/world/simulation.h"

namespace vantrel::simulation {
namespace {

constexpr f64 THRUSTERS_N = 46'000;
constexpr f64 AUTOLAND_THRUST_N = MAIN_ENGINE_N + THRUSTERS_N;
constexpr f64 AUTOLAND_TURN_RATE = 1.1; // rad/s
constexpr f64 AUTOLAND_BRAKING = 10;    // m/s^2 sideways, which even a full hopper has beside its lift
constexpr f64 SHORTEST_DELAY_S = 0.1;   // with less it may touch down
constexpr f64 SPEED_LIMIT_M_S = 2000;
constexpr f64 LEGS_OUT_BELOW_M = 150;
constexpr f64 SAFE_SINK_M_S = 12;
constexpr f64 SAFE_SPEED_M_S = 20.4;
constexpr f64 SAFE_TILT_DEGREES = 20;
constexpr f64 WRECK_FALL_S = 2;           // until it topples at its full rate
constexpr f64 WRECK_FALL_PER_TICK = 0.12; // of the angle that is left

f64 mass_of(const Hopper& hopper) { return hopper_mass_kg(hopper.fuel_kg, hopper.passengers.size()); }

DVec3 nose_direction(const Hopper& hopper) {
    const auto [sin, cos] = exact::sin_cos(hopper.pitch);
    return normalize_or(hopper.pos * sin + hopper.heading * cos, hopper.pos);
}

f64 angle_between(DVec3 a, DVec3 b) { return exact::acos(clamp(dot(a, b), -1.0, 1.0)); }

// It comes down no faster than leaves it time to end its drift and to raise its nose.
f64 autoland_climb(const Hopper& hopper, f64 drift) {
    const f64 usual = hopper.altitude_m > 120 ? -24 : hopper.altitude_m > 25 ? -8 : -2;
    const f64 delay = max(drift / AUTOLAND_BRAKING, (UPRIGHT_PITCH - hopper.pitch) / AUTOLAND_TURN_RATE);
    if (delay < SHORTEST_DELAY_S) return usual;
    return max(usual, (hopper.ground_m - hopper.altitude_m) / delay);
}

void land_automatically(Hopper& hopper, f32 dt) {
    const f64 turn = AUTOLAND_TURN_RATE * dt;
    move_legs(hopper, true, dt);
    hopper.pitch =
        clamp(hopper.pitch + clamp(UPRIGHT_PITCH - hopper.pitch, -turn, turn), -UPRIGHT_PITCH, UPRIGHT_PITCH);
    hopper.roll += clamp(-hopper.roll, -turn, turn);
    hopper.body_up = nose_direction(hopper);

    const DVec3 up = hopper.pos;
    const DVec3 drift = reject(hopper.velocity, up);
    const f64 mass = mass_of(hopper);
    const f64 most = hopper.fuel_kg > 0 ? AUTOLAND_THRUST_N / mass : 0.0;
    const f64 step = max(f64{dt}, 0.001);
    const f64 lift = (autoland_climb(hopper, length(drift)) - dot(up, hopper.velocity)) / step + MARS_GRAVITY;
    DVec3 braking = drift * (-0.6 / step);
    if (lift > 0) braking = clamp_length(braking, std::sqrt(max(square(most) - square(lift), 0.0))); // lift comes first
    const DVec3 thrust = clamp_length(up * lift + braking, most);
    hopper.velocity += (thrust - up * MARS_GRAVITY) * dt;
    burn_fuel(hopper, length(thrust) * mass, dt);
}

// Left alone, the thrusters hold a flying hopper at its height.
f64 thruster_acceleration(const Hopper& hopper, f64 main_lift) {
    const f64 full = THRUSTERS_N / mass_of(hopper);
    if (hopper.fuel_kg <= 0) return 0;
    if (std::abs(hopper.rcs) > 0.01f) return hopper.rcs * full;
    if (within_of_ground(hopper, 0)) return 0;
    return clamp(MARS_GRAVITY - main_lift - 0.7 * dot(hopper.pos, hopper.velocity), 0.0, full);
}

// Says whether the hopper moves: without the thrust to rise it stays on its legs.
bool obey_pilot(Hopper& hopper, f32 dt) {
    const DVec3 up = hopper.pos;
    const f64 mass = mass_of(hopper);
    hopper.body_up = nose_direction(hopper);
    const f64 main = hopper.fuel_kg > 0 ? hopper.throttle * MAIN_ENGINE_N / mass : 0.0;
    const f64 main_lift = main * dot(up, hopper.body_up);
    const f64 thrusters = thruster_acceleration(hopper, main_lift);
    move_legs(hopper, hopper.altitude_m < LEGS_OUT_BELOW_M, dt);
    burn_fuel(hopper, (main + std::abs(thrusters)) * mass, dt);

    if (within_of_ground(hopper, 0) && dot(up, hopper.velocity) <= 1e-6 && main_lift + thrusters <= MARS_GRAVITY) {
        hopper.velocity = {};
        hopper.altitude_m = hopper.ground_m;
        return false;
    }
    const DVec3 acceleration = hopper.body_up * main + up * (thrusters - MARS_GRAVITY) +
                               drag_acceleration(hopper.velocity, hopper.altitude_m, mass);
    hopper.velocity = clamp_length(hopper.velocity + acceleration * dt, SPEED_LIMIT_M_S);
    return true;
}

void judge_touchdown(Simulation& sim, Hopper& hopper) {
    const f64 sink = max(-dot(hopper.pos, hopper.velocity), 0.0);
    const f64 speed = length(hopper.velocity);
    const f64 tilt = degrees(angle_between(hopper.pos, hopper.body_up));
    hopper.altitude_m = hopper.ground_m;
    hopper.velocity = {};
    hopper.throttle = hopper.rcs = 0;
    hopper.legs = 1;
    hopper.autopilot = false;
    if (sink <= SAFE_SINK_M_S && speed <= SAFE_SPEED_M_S && tilt <= SAFE_TILT_DEGREES) {
        hopper.pitch = UPRIGHT_PITCH;
        hopper.roll = 0;
        hopper.body_up = hopper.pos;
        hopper.state = HopperState::Ready;
        log::info(LOG_TARGET, "ХОППЕР {}: УСПЕШНАЯ посадка ({}), наклон {:.0f}°, касание {:.1f} м/с", hopper.side,
                  is_over_pad(sim.buildings, hopper) ? "пад" : "грунт", tilt, sink);
    } else {
        hopper.wreck_time = 1e-6;
        hopper.state = HopperState::Crashed;
        log::info(LOG_TARGET, "ХОППЕР {}: КРУШЕНИЕ — наклон {:.0f}°, касание {:.1f} м/с (верт {:.1f}) — взрыв",
                  hopper.side, tilt, speed, sink);
    }
    refresh_surroundings(sim, hopper.pos);
}

void fly_from_cockpit(Simulation& sim, Hopper& hopper, f32 dt) {
    hopper.heading = tangent_or_east(hopper.pos, hopper.heading);
    if (hopper.autopilot)
        land_automatically(hopper, dt);
    else if (!obey_pilot(hopper, dt))
        return;

    move_over_sphere(hopper, dt);
    hopper.heading = tangent_or_east(hopper.pos, hopper.heading);
    hopper.altitude_m += dot(hopper.pos, hopper.velocity) * dt;
    if (within_of_ground(hopper, 0)) judge_touchdown(sim, hopper);
}

// It falls along its heading until it lies 80 degrees from the vertical.
void topple(Hopper& wreck, f32 dt) {
    wreck.wreck_time += dt;
    wreck.altitude_m = 0;
    wreck.velocity = {};
    wreck.throttle = wreck.rcs = 0;
    wreck.legs = 1;

    const DVec3 lying = wreck_axis(wreck);
    const DVec3 axis = normalize_or(wreck.body_up, wreck.pos);
    const f64 left = angle_between(axis, lying);
    const f64 share = min(wreck.wreck_time / WRECK_FALL_S, 1.0) * WRECK_FALL_PER_TICK;
    wreck.body_up = left > 1e-4 ? great_circle_step(axis, tangent_toward(axis, lying), share * left) : lying;
}

} // namespace

void fly_cockpit_hoppers(Simulation& sim, f32 dt) {
    for (Hopper& hopper : sim.hoppers) {
        if (hopper.state == HopperState::Manual) fly_from_cockpit(sim, hopper, dt);
        if (hopper.state == HopperState::Crashed) topple(hopper, dt);
    }
}

} // namespace vantrel::simulation
