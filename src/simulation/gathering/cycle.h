#pragma once

#include "planet/deposit.h"
#include "vocabulary/codes.h"

// A gatherer's round: dig at the deposit or load at its Extractor, carry to a store, come back.
namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

// Runs after the logistics tick, which has given each gatherer its port and its place there.
void run_gatherers(Simulation& sim, f32 dt);

// Ice that no store has room for is dropped, and what a robot without any job still carries is booked.
void release_pointless_loads(Simulation& sim);

} // namespace vantrel::simulation
