#pragma once

#include "vocabulary/hopper.h"

// One tick of each kind of flight under the autopilot. Each says whether the hopper has touched down.
namespace vantrel::simulation {

// Climb, boost and descent from one place to another.
bool fly_hop(Hopper& hopper, u64 tick, f32 dt);

// Which part of a hop it is in, told from its estimate of the arrival.
FlightPhase phase_of_hop(const Hopper& hopper);

// The flight time at which it will touch down, to be shown. The hopper's own estimate jumps by minutes, but a saved
// flight is known by it. This one flies the rest of the way ahead, which takes up to some milliseconds.
f64 landing_time(Hopper hopper);

// The fall from orbit, in compressed time.
bool fly_descent(Hopper& hopper, f32 dt);

} // namespace vantrel::simulation
