#pragma once

#include "base/exact_math.h"
#include "base/scalar.h"
#include "vocabulary/codes.h"
#include "vocabulary/constants.h"
#include "vocabulary/fields.h"
#include "vocabulary/indices.h"

#include <array>
#include <vector>

namespace vantrel {

inline constexpr f32 HOPPER_TANK_KG = 7600.0f;
inline constexpr f32 EMPTY_TANK_KG = 1; // with no more than this no one takes off by hand
inline constexpr u32 HOPPER_SEATS = 10;

// A side's rocket lander. The defaults are those of one standing on a pad with a full tank.
struct Hopper {
    std::vector<RobotIndex> passengers; // in boarding order
    DVec3 pos = UNSET_PLACE;            // the point under it
    f64 altitude_m = 0;
    DVec3 launch_from = UNSET_PLACE;
    DVec3 launch_to = UNSET_PLACE;
    f64 flight_time = 0;     // seconds since the launch
    f64 flight_duration = 0; // the flight time at which it expects to arrive
    DVec3 heading{1, 0, 0};
    f64 pitch = 0;
    DVec3 velocity{}; // m/s in the planet's frame
    f64 roll = 0;
    DVec3 body_up = UNSET_PLACE;
    DVec3 body_forward{1, 0, 0};
    DVec3 angular_velocity{};
    f64 time_scale = 0; // time compression of a descent from orbit
    std::array<f32, 6> leg_lengths{3.4f, 3.4f, 3.4f, 3.4f, 3.4f, 3.4f};
    std::array<f32, 2> ground_slope{}; // left after the tilt: sideways, along the heading
    std::array<f32, 2> body_tilt{};
    f64 wreck_time = 0; // seconds since a crash
    f64 orbit_alt = 0;  // not 0 during a descent from orbit
    f32 fuel_kg = HOPPER_TANK_KG;
    f32 refuel_kg_s = 0;
    f32 throttle = 0;
    f32 rcs = 0;
    f32 legs = 1;        // 0 stowed, 1 out
    f32 ramp_drive = 0;  // seconds since it came to rest or was boarded; the ramp waits for a few of them
    f32 sill_m = 2.6f;   // how far the ramp falls from the gate to the ground
    f32 ramp = 0;        // 0 closed, 1 open
    f32 ground_m = 2.6f; // the altitude at which it stands on its legs
    bool autopilot = false;
    bool ramp_opened = false; // in this tick
    Side side = 0;
    HopperState state = HopperState::Ready;
    FlightPhase phase = FlightPhase::Climb;

    VANTREL_FIELDS(passengers, pos, altitude_m, launch_from, launch_to, flight_time, flight_duration, heading, pitch,
                   velocity, roll, body_up, body_forward, angular_velocity, time_scale, leg_lengths, ground_slope,
                   body_tilt, wreck_time, orbit_alt, fuel_kg, refuel_kg_s, throttle, rcs, legs, ramp_drive, sill_m,
                   ramp, ground_m, autopilot, ramp_opened, side, state, phase)
};

} // namespace vantrel

namespace vantrel::simulation {

inline constexpr f64 MARS_GRAVITY = 3.71; // m/s^2 at the surface
inline constexpr f64 HOPPER_DRY_KG = 2500;
inline constexpr f64 PASSENGER_KG = 100;
inline constexpr f64 EXHAUST_SPEED = 3629.7001552581787; // m/s
inline constexpr f64 SHORTEST_HOP_M = 1000;

inline f64 hopper_mass_kg(f32 fuel_kg, usize passengers) {
    return max(f64{fuel_kg}, 0.0) + (PASSENGER_KG * static_cast<f64>(passengers) + HOPPER_DRY_KG);
}

// The longest hop that a launch accepts, whoever asks for it.
inline f64 hopper_range_m(f32 fuel_kg, usize passengers) {
    constexpr f64 usable_fuel = 0.9;
    constexpr f64 spent_on_boost = 0.25; // the rest climbs, brakes and lands
    constexpr f64 arc_efficiency = 0.829;
    const f64 wet = hopper_mass_kg(fuel_kg, passengers);
    const f64 dry = max(wet - usable_fuel * fuel_kg, 1.0);
    const f64 speed = exact::log(wet / dry) * EXHAUST_SPEED * spent_on_boost;
    // With little more than its landing reserve a hopper cannot boost, and must fly the whole way on its engine.
    const f64 kept_by_guidance = 0.5 + 0.5 * clamp((fuel_kg - 2300.0) / 700, 0.0, 1.0);
    return speed * speed * arc_efficiency / MARS_GRAVITY * kept_by_guidance;
}

} // namespace vantrel::simulation
