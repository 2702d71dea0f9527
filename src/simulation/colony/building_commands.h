#pragma once

#include "vocabulary/world_commands.h"

namespace vantrel {
struct Simulation;
}

// Founding, demolishing and tuning single buildings.
namespace vantrel::simulation {

inline constexpr f32 BUILDING_REFUND = 0.5f; // of the price, when it is demolished

void execute(Simulation& sim, const cmd::PlaceBuilding& command);
void execute(Simulation& sim, const cmd::RemoveBuilding& command);
void execute(Simulation& sim, const cmd::SetBuildingEnabled& command);
void execute(Simulation& sim, const cmd::SetBuildingCarriers& command);
void execute(Simulation& sim, const cmd::AdjustBuildingCarriers& command);
void execute(Simulation& sim, const cmd::SetBuildingRally& command);

} // namespace vantrel::simulation
