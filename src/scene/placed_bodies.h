#pragma once

#include "scene/frame.h"

namespace vantrel {

// The buildings and landed hoppers near the camera, on whose decks and ramps robots are drawn.
void place_bodies(std::vector<PlacedBody>& bodies, const SimSnapshot& snapshot, const SpecTable& specs,
                  const OrbitCamera& camera, std::span<const ShownBuilding> buildings);

// To the simulation a LandingPad has no thickness; in the picture, things stand on it. Gives the metres from the ground
// up to its floor at a point of its own frame, with the steps at its rim made into a slope.
f32 pad_floor_m(const SpecTable& specs, Vec3 local);

} // namespace vantrel
