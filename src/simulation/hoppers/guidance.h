#pragma once

#include "vocabulary/hopper.h"

// One tick of each kind of flight under the autopilot. Each says whether the hopper has touched down.
namespace vantrel::simulation {

// Climb, boost and descent from one place to another.
bool fly_hop(Hopper& hopper, u64 tick, f32 dt);

// Which part of a hop it is in, told from its estimate of the arrival.
FlightPhase phase_of_hop(const Hopper& hopper);

// What is left of a hop, to be shown. The hopper's own estimate jumps by minutes, but a saved flight is known by it.
f64 seconds_to_landing(const Hopper& hopper);

// The fall from orbit, in compressed time.
bool fly_descent(Hopper& hopper, f32 dt);

} // namespace vantrel::simulation
