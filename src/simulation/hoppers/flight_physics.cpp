#include "simulation/hoppers/flight_physics.h"

namespace vantrel::simulation {
namespace {

constexpr f64 SURFACE_AIR_DENSITY = 0.02; // kg/m^3
constexpr f64 SCALE_HEIGHT_M = 11'100;
constexpr f64 DRAG_AREA_M2 = 9;
constexpr f64 INERTIA_PER_KG = 156.25; // m^2
constexpr f64 MAX_TORQUE_NM = 479'173.71;
constexpr f64 POINTING_GAIN = 1.6;
constexpr f64 TURN_DAMPING = 2.4;
constexpr f64 SPIN_DAMPING = 2;
constexpr f64 MAX_TURN_RATE = 0.35; // rad/s
constexpr f64 LONGEST_STEP_S = 0.05;
constexpr f64 LEGS_OUT_BELOW_M = 1500;

DVec3 rotated(DVec3 v, DVec3 axis, exact::SinCos<f64> angle) {
    return v * angle.cos + cross(axis, v) * angle.sin + axis * (dot(axis, v) * (1 - angle.cos));
}

void steer_hull(Hopper& hopper, DVec3 wanted_axis, f64 mass, f64 seconds) {
    const DVec3 axis = hopper.body_up;
    const DVec3 turning = hopper.angular_velocity;
    const f64 error = exact::acos(clamp(dot(axis, wanted_axis), -1.0, 1.0));
    const DVec3 torque = normalize_or_zero(cross(axis, wanted_axis)) * (POINTING_GAIN * error) -
                         turning * TURN_DAMPING - axis * (SPIN_DAMPING * dot(turning, axis));
    const DVec3 acceleration = clamp_length(torque, MAX_TORQUE_NM / (INERTIA_PER_KG * mass));
    hopper.angular_velocity = clamp_length(turning + acceleration * seconds, MAX_TURN_RATE);
}

void turn_hull(Hopper& hopper, f64 seconds) {
    const f64 rate = length(hopper.angular_velocity);
    if (rate <= 1e-9) return;
    const DVec3 axis = hopper.angular_velocity / rate;
    const auto angle = exact::sin_cos(rate * seconds);
    hopper.body_up = normalize(rotated(hopper.body_up, axis, angle));
    hopper.body_forward = tangent_or_east(hopper.body_up, rotated(hopper.body_forward, axis, angle));
}

} // namespace

f64 gravity_at(f64 radius_m) { return MARS_GRAVITY * square(PLANET_RADIUS_M / radius_m); }

DVec3 drag_acceleration(DVec3 velocity, f64 altitude_m, f64 mass_kg) {
    const f64 density = SURFACE_AIR_DENSITY * exact::exp(-altitude_m / SCALE_HEIGHT_M);
    return velocity * (-density * 0.5 * length(velocity) * DRAG_AREA_M2 / mass_kg);
}

FlightState flight_state(const Hopper& hopper) {
    FlightState now;
    now.mass = hopper_mass_kg(hopper.fuel_kg, hopper.passengers.size());
    now.gravity = gravity_at(PLANET_RADIUS_M + hopper.altitude_m);
    now.max_thrust = hopper.fuel_kg > 0 ? MAIN_ENGINE_N / now.mass : 0;
    now.braking = max(0.85 * now.max_thrust - now.gravity, 0.5);
    now.height = max(hopper.altitude_m - hopper.ground_m, 0.5);
    now.sink = -dot(hopper.velocity, hopper.pos);
    now.drift = reject(hopper.velocity, hopper.pos);
    now.distance = distance_m(hopper.pos, hopper.launch_to);
    now.toward = tangent_toward(hopper.pos, hopper.launch_to);
    return now;
}

f64 vertical_command(const FlightState& now, f64 wanted_sink) {
    return 2.6 * (now.sink - wanted_sink) + now.braking * clamp(now.sink / wanted_sink, 0.0, 1.0) + now.gravity;
}

int step_count(f64 seconds, int most) {
    return clamp(saturate_cast<int>(std::ceil(seconds / LONGEST_STEP_S)), 1, most);
}

void burn_fuel(Hopper& hopper, f64 thrust_n, f64 seconds) {
    hopper.fuel_kg = max(hopper.fuel_kg - static_cast<f32>(thrust_n / EXHAUST_SPEED * seconds), 0.0f);
}

void move_over_sphere(Hopper& hopper, f64 seconds) {
    const f64 climb = dot(hopper.velocity, hopper.pos);
    const DVec3 drift = reject(hopper.velocity, hopper.pos);
    const f64 speed = length(drift);
    if (speed <= 1e-6) return;
    const DVec3 course = drift / speed;
    hopper.pos = great_circle_step(hopper.pos, course, seconds * speed / (PLANET_RADIUS_M + hopper.altitude_m));
    hopper.velocity = hopper.pos * climb + normalize_or(reject(course, hopper.pos), course) * speed;
}

void integrate_flight(Hopper& hopper, const FlightState& now, DVec3 command, DVec3 axis, f64 seconds) {
    steer_hull(hopper, axis, now.mass, seconds);
    turn_hull(hopper, seconds);

    const f64 throttle = now.max_thrust > 1e-6 ? clamp(dot(command, hopper.body_up) / now.max_thrust, 0.0, 1.0) : 0.0;
    const DVec3 drag =
        length(hopper.velocity) > 0.1 ? drag_acceleration(hopper.velocity, hopper.altitude_m, now.mass) : DVec3{};
    hopper.throttle = static_cast<f32>(throttle);
    hopper.velocity += (hopper.body_up * (now.max_thrust * throttle) - hopper.pos * now.gravity + drag) * seconds;
    burn_fuel(hopper, throttle * MAIN_ENGINE_N, seconds);

    hopper.altitude_m = max(hopper.altitude_m + seconds * dot(hopper.velocity, hopper.pos), f64{hopper.ground_m});
    move_over_sphere(hopper, seconds);
}

void show_attitude(Hopper& hopper) {
    hopper.heading = tangent_toward(hopper.pos, hopper.launch_to);
    hopper.pitch = exact::asin(clamp(dot(hopper.body_up, hopper.pos), -1.0, 1.0));
}

void move_legs(Hopper& hopper, bool out, f32 dt) {
    const f32 travel = static_cast<f32>(LEG_TRAVEL_PER_S) * dt;
    hopper.legs = clamp(hopper.legs + (out ? travel : -travel), 0.0f, 1.0f);
}

void prepare_legs_for_landing(Hopper& hopper, f32 dt) {
    if (hopper.altitude_m < LEGS_OUT_BELOW_M)
        move_legs(hopper, true, dt);
    else
        hopper.legs = 0;
}

} // namespace vantrel::simulation
