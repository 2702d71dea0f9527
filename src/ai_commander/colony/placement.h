#pragma once

#include "ai_commander/decision.h"

namespace vantrel::ai_commander {

// Chooses a spot by rule of thumb and leaves the last word to the world, whose refusal moves the
// next try elsewhere. A kind that is too dear sends robots gathering instead.
Order place_building(Decision& d, const AiColony& colony, BuildingKind kind, Buildings buildings);

} // namespace vantrel::ai_commander
