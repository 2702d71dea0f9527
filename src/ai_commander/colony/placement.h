#pragma once

#include "ai_commander/decision.h"

namespace vantrel::ai_commander {

// Lays a building at a spot chosen by rule of thumb. If the world refuses it, the next try goes elsewhere. When the
// side cannot afford the building, robots are sent gathering instead.
Order place_building(Decision& d, const AiColony& colony, BuildingKind kind, Buildings buildings);

} // namespace vantrel::ai_commander
