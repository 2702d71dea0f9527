#pragma once

#include "vocabulary/hopper.h"

namespace vantrel {
struct Simulation;
}

// The hoppers' phases of the tick, in their order.
namespace vantrel::simulation {

// Ground contact, ramps, fuel, and every flight under the autopilot.
void update_hoppers(Simulation& sim, f32 dt);

// Five robots push a hopper to a pad nearby that came down on wild ground, or lacks the fuel to leave it.
void tow_hoppers(Simulation& sim, f32 dt);
void release_tow_crew(Simulation& sim, HopperIndex hopper);

// Flights from the cockpit, and the fall of the wrecks they leave.
void fly_cockpit_hoppers(Simulation& sim, f32 dt);

} // namespace vantrel::simulation
