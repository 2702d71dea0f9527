#pragma once

#include "scene/frame.h"

namespace vantrel {

// The buildings and landed hoppers near the camera, on whose decks and ramps robots are drawn.
void place_bodies(std::vector<PlacedBody>& bodies, const FrameInput& input, std::span<const ShownBuilding> buildings);

} // namespace vantrel
