#include "simulation/hoppers/flight_physics.h"
#include "simulation/hoppers/guidance.h"

namespace vantrel::simulation {
namespace {

constexpr int MOST_STEPS = 8;
constexpr f64 CLIMB_HEIGHT_M = 200;
constexpr f32 LANDING_RESERVE_KG = 2128;
constexpr f64 SHORT_HOP_M = 10'000;
constexpr f64 SHORT_HOP_BOOST_RAD = 1.222; // from the vertical
constexpr f64 LONG_HOP_BOOST_RAD = 1.082;
constexpr u64 PREDICTION_PERIOD_TICKS = 6;
constexpr int PREDICTION_STEPS = 700;
constexpr f64 PREDICTION_STEP_S = 2;
constexpr f64 TURN_AROUND_S = 10;
constexpr f64 LONGEST_ESTIMATE_S = 900;
constexpr f64 SLOWEST_SINK_M_S = 2;

// How far the hopper would coast with its engine off.
f64 ballistic_range_m(const Hopper& hopper, f64 mass) {
    DVec3 place = hopper.normal * (PLANET_RADIUS_M + hopper.alt_m);
    DVec3 velocity = hopper.velocity;
    for (int step = 0; step < PREDICTION_STEPS; ++step) {
        const f64 radius = length(place);
        if (radius <= PLANET_RADIUS_M + hopper.rest_alt) break;
        DVec3 acceleration = place / radius * -gravity_at(radius);
        if (length(velocity) > 0.1) acceleration += drag_acceleration(velocity, radius - PLANET_RADIUS_M, mass);
        velocity += acceleration * PREDICTION_STEP_S;
        place += velocity * PREDICTION_STEP_S;
    }
    return distance_m(hopper.normal, normalize(place));
}

// A flat boost gains more speed than the engine can take back, long before its arc reaches the goal.
bool must_brake(const FlightState& now) {
    const f64 closing = dot(now.drift, now.toward);
    return closing > 0 && closing * TURN_AROUND_S + square(closing) / (0.6 * now.max_thrust) >= now.distance;
}

void advance_phase(Hopper& hopper, const FlightState& now, u64 tick) {
    if (hopper.phase == FlightPhase::Climb && (hopper.alt_m >= CLIMB_HEIGHT_M || hopper.fuel_kg <= 0))
        hopper.phase = FlightPhase::Boost;
    if (hopper.phase != FlightPhase::Boost) return;
    const bool arc_reaches = tick % PREDICTION_PERIOD_TICKS == 0 && now.distance <= ballistic_range_m(hopper, now.mass);
    if (arc_reaches || hopper.fuel_kg < LANDING_RESERVE_KG || must_brake(now)) hopper.phase = FlightPhase::Descent;
}

DVec3 boost_command(const Hopper& hopper, const FlightState& now) {
    const bool short_hop = distance_m(hopper.start, hopper.destination) < SHORT_HOP_M;
    const auto [sin, cos] = exact::sin_cos(short_hop ? SHORT_HOP_BOOST_RAD : LONG_HOP_BOOST_RAD);
    return (hopper.normal * cos + now.toward * sin) * now.max_thrust;
}

// As fast as can still be braked, but not down before the destination is reached.
f64 wanted_sink(const FlightState& now) {
    const f64 braking_height = max(now.height - 4.5 * max(now.sink, 0.0), 0.5);
    f64 sink = max(std::sqrt(2 * now.braking * braking_height), SLOWEST_SINK_M_S);
    const auto stay_up_for = [&](f64 seconds) { sink = min(sink, max(now.height / seconds, SLOWEST_SINK_M_S)); };

    const f64 speed = length(now.drift);
    if (speed > 1) stay_up_for(max(2 * max(now.distance, 1.0) / speed, 1.0));
    if (now.height < 220 && now.distance >= 4 && now.distance < 400)
        stay_up_for(clamp(2 * std::sqrt(now.distance / (max(now.max_thrust, 0.5) * 0.3)), 1.0, 20.0));
    return sink;
}

DVec3 horizontal_command(const FlightState& now, f64 stop_time) {
    const f64 speed = length(now.drift);
    const bool final_approach = now.height < 90 && speed < 9 && now.distance > 0.5;
    if (final_approach)
        return clamp_length(now.toward * (0.55 * now.distance) - now.drift * 1.8, 0.35 * now.max_thrust);

    const f64 limit = 0.75 * now.max_thrust;
    const f64 closing = dot(now.drift, now.toward);
    if (now.distance > 1 && closing > 0) {
        const f64 braking = square(closing) / (2 * now.distance);
        if (braking > 0.5) return now.drift / speed * -min(braking, limit);
    }
    const DVec3 damping = now.drift * (-1.3 / stop_time);
    const DVec3 pull = now.toward * (3 * now.distance / square(stop_time));
    return damping + clamp_length(pull, max(limit - length(damping), 0.0));
}

DVec3 descent_command(const Hopper& hopper, const FlightState& now) {
    f64 up = vertical_command(now, wanted_sink(now));
    const bool rising = now.sink < -0.5;
    up = max(rising ? min(up, now.gravity) : up, 0.0);

    const f64 stop_time = max(std::sqrt(2 * now.height / now.braking), 2.0);
    const f64 tilt_limit = 0.209 + 0.838 * clamp((stop_time - 6) / 20, 0.0, 1.0);
    return hopper.normal * up +
           clamp_length(horizontal_command(now, stop_time), max(up, now.gravity) * exact::tan(tilt_limit));
}

DVec3 command_for_phase(const Hopper& hopper, const FlightState& now) {
    if (hopper.phase == FlightPhase::Climb) return hopper.normal * (0.55 * now.max_thrust + now.gravity);
    return hopper.phase == FlightPhase::Boost ? boost_command(hopper, now) : descent_command(hopper, now);
}

void fly_step(Hopper& hopper, u64 tick, f64 seconds) {
    const FlightState now = flight_state(hopper);
    advance_phase(hopper, now, tick);
    const DVec3 command = command_for_phase(hopper, now);
    const f64 wanted = length(command);
    const DVec3 axis = wanted > 0.05 * max(now.max_thrust, 1e-6) ? command / wanted : hopper.normal;
    integrate_flight(hopper, now, command, axis, seconds);
}

void set_legs(Hopper& hopper, f32 dt) {
    switch (hopper.phase) {
    case FlightPhase::Climb: return move_legs(hopper, false, dt);
    case FlightPhase::Boost: hopper.legs_out = 0; return;
    case FlightPhase::Descent: return prepare_legs_for_landing(hopper, dt);
    }
}

f64 cruise_seconds(f64 distance) { return max(distance / 300, 5.0); }

f64 seconds_to_arrival(const Hopper& hopper, f64 distance) {
    const f64 sink = -dot(hopper.velocity, hopper.normal);
    const bool descending = hopper.phase == FlightPhase::Descent;
    return min(descending ? max(hopper.alt_m / max(sink, 1.0), 1.0) : cruise_seconds(distance), LONGEST_ESTIMATE_S);
}

} // namespace

FlightPhase phase_of_hop(const Hopper& hopper) {
    if (hopper.flight_time == 0) return FlightPhase::Climb;
    const f64 estimate = cruise_seconds(distance_m(hopper.normal, hopper.destination));
    // On the way down, too, the estimate passes five seconds.
    const bool sinking = dot(hopper.velocity, hopper.normal) < -1 && estimate == cruise_seconds(0);
    if (sinking || std::abs(hopper.arrival_time - hopper.flight_time - estimate) > 0.1) return FlightPhase::Descent;
    return hopper.alt_m < CLIMB_HEIGHT_M ? FlightPhase::Climb : FlightPhase::Boost;
}

bool fly_hop(Hopper& hopper, u64 tick, f32 dt) {
    const auto landing_within = [&](f64 metres) {
        return hopper.phase == FlightPhase::Descent && within_of_ground(hopper, metres);
    };
    hopper.flight_time += dt;
    const f64 distance = distance_m(hopper.normal, hopper.destination);
    const int steps = step_count(dt, MOST_STEPS);
    for (int step = 0; step < steps; ++step) {
        fly_step(hopper, tick, f64{dt} / steps);
        if (landing_within(0.02)) break;
    }
    show_attitude(hopper);
    set_legs(hopper, dt);
    hopper.arrival_time = hopper.flight_time + seconds_to_arrival(hopper, distance);
    return landing_within(0.05);
}

} // namespace vantrel::simulation
