#include "simulation/hoppers/flight_physics.h"
#include "simulation/hoppers/guidance.h"

namespace vantrel::simulation {
namespace {

constexpr int MOST_STEPS = 8;
constexpr f64 LEAST_STEERING_SHARE = 0.05; // of the full thrust; under a weaker command the hull stays upright
constexpr f64 LEAST_THRUST_M_S2 = 1e-6;
constexpr f64 LAST_STEP_HEIGHT_M = 0.02;
constexpr f64 TOUCHDOWN_HEIGHT_M = 0.05;

// Climb and boost.
constexpr f64 CLIMB_THRUST_SHARE = 0.55; // beyond what holds the hopper up
constexpr f64 CLIMB_HEIGHT_M = 200;
constexpr f32 LANDING_RESERVE_KG = 2128;
constexpr f64 SHORT_HOP_M = 10'000;
constexpr f64 SHORT_HOP_BOOST_RAD = 1.222; // from the vertical
constexpr f64 LONG_HOP_BOOST_RAD = 1.082;
constexpr u64 PREDICTION_PERIOD_TICKS = 6;
constexpr int PREDICTION_STEPS = 700;
constexpr f64 PREDICTION_STEP_S = 2;
constexpr f64 LEAST_DRAG_SPEED_M_S = 0.1;
constexpr f64 TURN_AROUND_S = 10;
constexpr f64 PLANNED_BRAKING_SHARE = 0.3; // of the full thrust, that can be counted on sideways

// How fast to sink.
constexpr f64 SLOWEST_SINK_M_S = 2;
constexpr f64 BRAKING_LEAD_S = 4.5; // the fall is braked as if it had gone on this much longer
constexpr f64 LEAST_BRAKING_HEIGHT_M = 0.5;
constexpr f64 LEAST_DRIFT_M_S = 1;
constexpr f64 OVER_DESTINATION_M = 1;
constexpr f64 SHORTEST_HOVER_S = 1;
constexpr f64 RISING_M_S = 0.5;

// Low and beside its destination, the hopper stays up long enough to slide over.
constexpr f64 SLIDE_HEIGHT_M = 220;
constexpr f64 SHORTEST_SLIDE_M = 4;
constexpr f64 LONGEST_SLIDE_M = 400;
constexpr f64 LONGEST_SLIDE_S = 20;
constexpr f64 LEAST_SLIDE_THRUST_M_S2 = 0.5;

// Sideways steering on the way down.
constexpr f64 SIDEWAYS_THRUST_SHARE = 0.75;
constexpr f64 LEAST_BRAKING_M_S2 = 0.5; // where less would do, pull and damping steer instead
constexpr f64 DESCENT_PULL = 3;         // both in units of the time that is left to stop in
constexpr f64 DESCENT_DAMPING = 1.3;
constexpr f64 SHORTEST_STOP_S = 2;

// The final approach is a damped spring toward the destination.
constexpr f64 APPROACH_HEIGHT_M = 90;
constexpr f64 APPROACH_SPEED_M_S = 9;
constexpr f64 APPROACH_TOLERANCE_M = 0.5;
constexpr f64 APPROACH_PULL_PER_S2 = 0.55;
constexpr f64 APPROACH_DAMPING_PER_S = 1.8;
constexpr f64 APPROACH_THRUST_SHARE = 0.35;

// The hull may lean 60 degrees high up, and straightens to 12 as the time to stop runs out.
constexpr f64 LANDING_TILT_RAD = 0.209;
constexpr f64 EXTRA_TILT_RAD = 0.838;
constexpr f64 UPRIGHT_BEFORE_STOP_S = 6;
constexpr f64 STRAIGHTENING_S = 20;

// The estimate of the arrival.
constexpr f64 CRUISE_SPEED_M_S = 300;
constexpr f64 SHORTEST_CRUISE_S = 5;
constexpr f64 SHORTEST_ESTIMATE_S = 1;
constexpr f64 LONGEST_ESTIMATE_S = 900;
constexpr f64 ESTIMATE_TOLERANCE_S = 0.1;
constexpr f64 NOTICEABLE_SINK_M_S = 1;

// How far the hopper would coast with its engine off.
f64 ballistic_range_m(const Hopper& hopper, f64 mass) {
    DVec3 place = hopper.pos * (PLANET_RADIUS_M + hopper.altitude_m);
    DVec3 velocity = hopper.velocity;
    for (int step = 0; step < PREDICTION_STEPS; ++step) {
        const f64 radius = length(place);
        if (radius <= PLANET_RADIUS_M + hopper.ground_m) break;
        DVec3 acceleration = place / radius * -gravity_at(radius);
        if (length(velocity) > LEAST_DRAG_SPEED_M_S)
            acceleration += drag_acceleration(velocity, radius - PLANET_RADIUS_M, mass);
        velocity += acceleration * PREDICTION_STEP_S;
        place += velocity * PREDICTION_STEP_S;
    }
    return distance_m(hopper.pos, normalize(place));
}

// A flat boost gains more speed than the engine can take back, long before its arc reaches the goal.
bool must_brake(const FlightState& now) {
    const f64 closing = dot(now.drift, now.toward);
    return closing > 0 &&
           closing * TURN_AROUND_S + square(closing) / (2 * PLANNED_BRAKING_SHARE * now.max_thrust) >= now.distance;
}

void advance_phase(Hopper& hopper, const FlightState& now, u64 tick) {
    if (hopper.phase == FlightPhase::Climb && (hopper.altitude_m >= CLIMB_HEIGHT_M || hopper.fuel_kg <= 0))
        hopper.phase = FlightPhase::Boost;
    if (hopper.phase != FlightPhase::Boost) return;
    const bool arc_reaches = tick % PREDICTION_PERIOD_TICKS == 0 && now.distance <= ballistic_range_m(hopper, now.mass);
    if (arc_reaches || hopper.fuel_kg < LANDING_RESERVE_KG || must_brake(now)) hopper.phase = FlightPhase::Descent;
}

DVec3 boost_command(const Hopper& hopper, const FlightState& now) {
    const bool short_hop = distance_m(hopper.launch_from, hopper.launch_to) < SHORT_HOP_M;
    const auto [sin, cos] = exact::sin_cos(short_hop ? SHORT_HOP_BOOST_RAD : LONG_HOP_BOOST_RAD);
    return (hopper.pos * cos + now.toward * sin) * now.max_thrust;
}

// As fast as can still be braked, but not down before the destination is reached.
f64 wanted_sink(const FlightState& now) {
    const f64 braking_height = max(now.height - BRAKING_LEAD_S * max(now.sink, 0.0), LEAST_BRAKING_HEIGHT_M);
    f64 sink = max(std::sqrt(2 * now.braking * braking_height), SLOWEST_SINK_M_S);
    const auto stay_up_for = [&](f64 seconds) { sink = min(sink, max(now.height / seconds, SLOWEST_SINK_M_S)); };

    const f64 speed = length(now.drift);
    if (speed > LEAST_DRIFT_M_S) stay_up_for(max(2 * max(now.distance, OVER_DESTINATION_M) / speed, SHORTEST_HOVER_S));
    if (now.height < SLIDE_HEIGHT_M && now.distance >= SHORTEST_SLIDE_M && now.distance < LONGEST_SLIDE_M) {
        const f64 sideways = max(now.max_thrust, LEAST_SLIDE_THRUST_M_S2) * PLANNED_BRAKING_SHARE;
        stay_up_for(clamp(2 * std::sqrt(now.distance / sideways), SHORTEST_HOVER_S, LONGEST_SLIDE_S));
    }
    return sink;
}

DVec3 horizontal_command(const FlightState& now, f64 stop_time) {
    const f64 speed = length(now.drift);
    const bool final_approach =
        now.height < APPROACH_HEIGHT_M && speed < APPROACH_SPEED_M_S && now.distance > APPROACH_TOLERANCE_M;
    if (final_approach)
        return clamp_length(now.toward * (APPROACH_PULL_PER_S2 * now.distance) - now.drift * APPROACH_DAMPING_PER_S,
                            APPROACH_THRUST_SHARE * now.max_thrust);

    const f64 limit = SIDEWAYS_THRUST_SHARE * now.max_thrust;
    const f64 closing = dot(now.drift, now.toward);
    if (now.distance > OVER_DESTINATION_M && closing > 0) {
        const f64 braking = square(closing) / (2 * now.distance);
        if (braking > LEAST_BRAKING_M_S2) return now.drift / speed * -min(braking, limit);
    }
    const DVec3 damping = now.drift * (-DESCENT_DAMPING / stop_time);
    const DVec3 pull = now.toward * (DESCENT_PULL * now.distance / square(stop_time));
    return damping + clamp_length(pull, max(limit - length(damping), 0.0));
}

DVec3 descent_command(const Hopper& hopper, const FlightState& now) {
    f64 up = vertical_command(now, wanted_sink(now));
    const bool rising = now.sink < -RISING_M_S;
    up = max(rising ? min(up, now.gravity) : up, 0.0);

    const f64 stop_time = max(std::sqrt(2 * now.height / now.braking), SHORTEST_STOP_S);
    const f64 tilt_limit =
        LANDING_TILT_RAD + EXTRA_TILT_RAD * clamp((stop_time - UPRIGHT_BEFORE_STOP_S) / STRAIGHTENING_S, 0.0, 1.0);
    return hopper.pos * up +
           clamp_length(horizontal_command(now, stop_time), max(up, now.gravity) * exact::tan(tilt_limit));
}

DVec3 command_for_phase(const Hopper& hopper, const FlightState& now) {
    if (hopper.phase == FlightPhase::Climb) return hopper.pos * (CLIMB_THRUST_SHARE * now.max_thrust + now.gravity);
    return hopper.phase == FlightPhase::Boost ? boost_command(hopper, now) : descent_command(hopper, now);
}

void fly_step(Hopper& hopper, u64 tick, f64 seconds) {
    const FlightState now = flight_state(hopper);
    advance_phase(hopper, now, tick);
    const DVec3 command = command_for_phase(hopper, now);
    const f64 wanted = length(command);
    const DVec3 axis =
        wanted > LEAST_STEERING_SHARE * max(now.max_thrust, LEAST_THRUST_M_S2) ? command / wanted : hopper.pos;
    integrate_flight(hopper, now, command, axis, seconds);
}

void set_legs(Hopper& hopper, f32 dt) {
    switch (hopper.phase) {
    case FlightPhase::Climb: return move_legs(hopper, false, dt);
    case FlightPhase::Boost: hopper.legs = 0; return;
    case FlightPhase::Descent: return prepare_legs_for_landing(hopper, dt);
    }
}

f64 cruise_seconds(f64 distance) { return max(distance / CRUISE_SPEED_M_S, SHORTEST_CRUISE_S); }

f64 seconds_to_arrival(const Hopper& hopper, f64 distance) {
    const f64 sink = -dot(hopper.velocity, hopper.pos);
    const bool descending = hopper.phase == FlightPhase::Descent;
    const f64 to_ground = max(hopper.altitude_m / max(sink, NOTICEABLE_SINK_M_S), SHORTEST_ESTIMATE_S);
    return min(descending ? to_ground : cruise_seconds(distance), LONGEST_ESTIMATE_S);
}

} // namespace

FlightPhase phase_of_hop(const Hopper& hopper) {
    if (hopper.flight_time == 0) return FlightPhase::Climb;
    const f64 estimate = cruise_seconds(distance_m(hopper.pos, hopper.launch_to));
    // A descent can happen to give the same estimate as the shortest cruise; the sink rate tells them apart.
    const bool sinking = dot(hopper.velocity, hopper.pos) < -NOTICEABLE_SINK_M_S && estimate == cruise_seconds(0);
    if (sinking || std::abs(hopper.flight_duration - hopper.flight_time - estimate) > ESTIMATE_TOLERANCE_S)
        return FlightPhase::Descent;
    return hopper.altitude_m < CLIMB_HEIGHT_M ? FlightPhase::Climb : FlightPhase::Boost;
}

bool fly_hop(Hopper& hopper, u64 tick, f32 dt) {
    const auto landing_within = [&](f64 metres) {
        return hopper.phase == FlightPhase::Descent && within_of_ground(hopper, metres);
    };
    hopper.flight_time += dt;
    const f64 distance = distance_m(hopper.pos, hopper.launch_to);
    const int steps = step_count(dt, MOST_STEPS);
    for (int step = 0; step < steps; ++step) {
        fly_step(hopper, tick, f64{dt} / steps);
        if (landing_within(LAST_STEP_HEIGHT_M)) break;
    }
    show_attitude(hopper);
    set_legs(hopper, dt);
    hopper.flight_duration = hopper.flight_time + seconds_to_arrival(hopper, distance);
    return landing_within(TOUCHDOWN_HEIGHT_M);
}

f64 landing_time(Hopper hopper) {
    constexpr f64 DESCENT_FROM_ORBIT_S = 15.3;
    constexpr f64 LONGEST_HOP_S = 3600;
    constexpr f32 STEP_S = 1; // so coarse, it is right within a twentieth
    if (hopper.orbit_alt > 0) return DESCENT_FROM_ORBIT_S;
    for (bool down = false; !down && hopper.flight_time < LONGEST_HOP_S;) down = fly_hop(hopper, 0, STEP_S);
    return hopper.flight_time;
}

} // namespace vantrel::simulation
