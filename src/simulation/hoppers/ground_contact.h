#pragma once

#include "simulation/world/building.h"
#include "vocabulary/hopper.h"

#include <span>

namespace vantrel {
struct Terrain;
}

namespace vantrel::simulation {

bool is_over_pad(std::span<const Building> buildings, const Hopper& hopper);

// Sets the resting altitude, the legs, the tilt and the ramp's drop for the ground under a low hopper.
void fit_to_ground(Hopper& hopper, std::span<const Building> buildings, const Terrain& terrain);

// The ramp opens a little after a landing and shuts in flight.
void drive_ramp(Hopper& hopper, f32 dt);

} // namespace vantrel::simulation
