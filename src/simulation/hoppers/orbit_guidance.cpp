#include "simulation/hoppers/flight_physics.h"
#include "simulation/hoppers/guidance.h"

namespace vantrel::simulation {
namespace {

constexpr int MOST_STEPS = 64;
constexpr f64 MAX_TIME_SCALE = 150;
constexpr f64 ARRIVE_ABOVE_M = 2500; // sideways motion is to end at this height
constexpr f64 MAX_TILT_SLOPE = 0.4830550656;
constexpr f64 FINAL_APPROACH_M = 150;
constexpr f64 WOBBLE_RAD = 0.012;

// Time runs faster the longer the ground is away.
void compress_time(Hopper& hopper, f32 dt) {
    const f64 wanted = clamp(hopper.altitude_m * 0.42 / max(length(hopper.velocity), 1.0), 1.0, MAX_TIME_SCALE);
    const f64 share = clamp(0.8 * dt, 0.0, 1.0);
    hopper.time_scale = hopper.time_scale > 0 ? share * wanted + (1 - share) * hopper.time_scale : wanted;
}

DVec3 horizontal_command(const FlightState& now, f64 up) {
    if (now.height < FINAL_APPROACH_M) {
        const DVec3 wanted_drift = now.toward * min(0.35 * now.distance, 2.5);
        return clamp_length((wanted_drift - now.drift) * 0.8, 0.22 * now.max_thrust);
    }
    const f64 height = now.height > ARRIVE_ABOVE_M ? now.height - ARRIVE_ABOVE_M : now.height;
    const f64 stop_time = max(std::sqrt(2 * height / now.braking), 2.0);
    const f64 limit = up * MAX_TILT_SLOPE;
    const DVec3 damping = clamp_length(now.drift * (-1.3 / stop_time), limit);
    return damping +
           clamp_length(now.toward * (3 * now.distance / square(stop_time)), max(limit - length(damping), 0.0));
}

// A slow sway, so that the hull does not look nailed to its axis; it dies out near the ground.
DVec3 sway(const Hopper& hopper) {
    const f64 phase = 2.4 * hopper.side + 1.05 * hopper.flight_time;
    const f64 size = WOBBLE_RAD * clamp((hopper.altitude_m - 40) / 200, 0.0, 1.0);
    const auto [east, north] = tangent_basis(hopper.pos);
    return east * (size * exact::sin(phase)) + north * (size * 0.62 * exact::cos(1.37 * phase));
}

void fly_step(Hopper& hopper, f64 seconds) {
    const FlightState now = flight_state(hopper);
    const f64 up = vertical_command(now, max(std::sqrt(2 * now.braking * now.height), 2.0));
    const DVec3 command = up > 0 ? hopper.pos * up + horizontal_command(now, up) : DVec3{};
    const DVec3 axis = length(command) > 1e-6 ? normalize(command) : hopper.pos;
    integrate_flight(hopper, now, command, normalize(axis + sway(hopper)), seconds);
}

} // namespace

bool fly_descent(Hopper& hopper, f32 dt) {
    hopper.flight_time += dt;
    compress_time(hopper, dt);
    const f64 seconds = hopper.time_scale * dt;
    const int steps = step_count(seconds, MOST_STEPS);
    for (int step = 0; step < steps; ++step) {
        fly_step(hopper, seconds / steps);
        if (within_of_ground(hopper, 0.02)) break;
    }
    show_attitude(hopper);
    prepare_legs_for_landing(hopper, dt);
    return within_of_ground(hopper, 0.05);
}

} // namespace vantrel::simulation
