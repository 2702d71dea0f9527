#pragma once

#include "vocabulary/hopper.h"

// Powered flight over the sphere: what the hopper does with the acceleration its guidance asks for.
namespace vantrel::simulation {

inline constexpr f64 MAIN_ENGINE_N = 74'000;
inline constexpr f64 LEG_TRAVEL_PER_S = 0.7;
inline constexpr f64 UPRIGHT_PITCH = 1.553; // the steepest that the cockpit allows
inline constexpr f64 MAX_ROLL = 1.047;

// What holds at the start of an integration step.
struct FlightState {
    f64 mass = 0;
    f64 gravity = 0;
    f64 max_thrust = 0; // as an acceleration; 0 with an empty tank
    f64 braking = 0;    // what the guidance counts on to stop a fall
    f64 height = 0;     // above the resting altitude, at least half a metre
    f64 sink = 0;       // m/s downward
    DVec3 drift;        // the horizontal velocity
    f64 distance = 0;   // metres to the destination
    DVec3 toward;       // the tangent that points there
};

FlightState flight_state(const Hopper& hopper);

f64 gravity_at(f64 radius_m);
DVec3 drag_acceleration(DVec3 velocity, f64 altitude_m, f64 mass_kg);

// The upward acceleration that brings the sink rate to `wanted_sink`.
f64 vertical_command(const FlightState& now, f64 wanted_sink);

// Into how many steps `seconds` of flight are cut.
int step_count(f64 seconds, int most);

// Turns the hull toward `axis`, burns what gives `command` along the hull, and moves.
void integrate_flight(Hopper& hopper, const FlightState& now, DVec3 command, DVec3 axis, f64 seconds);

// Carries the position and the velocity along the great circle of the horizontal velocity.
void move_over_sphere(Hopper& hopper, f64 seconds);

void burn_fuel(Hopper& hopper, f64 thrust_n, f64 seconds);

// Heading, pitch and legs as a tick under the autopilot leaves them.
void show_attitude(Hopper& hopper);
void move_legs(Hopper& hopper, bool out, f32 dt);
void prepare_legs_for_landing(Hopper& hopper, f32 dt);

inline bool within_of_ground(const Hopper& hopper, f64 metres) { return hopper.altitude_m <= hopper.ground_m + metres; }

} // namespace vantrel::simulation
