#pragma once

#include "models/objects.h"
#include "vocabulary/resources.h"
#include "vocabulary/world_commands.h"

namespace vantrel {
struct Simulation;
}

// Founding, demolishing and tuning single buildings.
namespace vantrel::simulation {

inline constexpr f32 BUILDING_REFUND = 0.5f; // of the price, when it is demolished
inline constexpr f32 OVERDRAW = 0.01f;       // is forgiven, for a sum of loads may miss a whole number by a trace

bool can_afford(const Resources& stocks, const BuildingSpec& price);

void execute(Simulation& sim, const cmd::PlaceBuilding& command);
void execute(Simulation& sim, const cmd::RemoveBuilding& command);
void execute(Simulation& sim, const cmd::SetBuildingEnabled& command);
void execute(Simulation& sim, const cmd::SetBuildingCarriers& command);
void execute(Simulation& sim, const cmd::AdjustBuildingCarriers& command);
void execute(Simulation& sim, const cmd::SetBuildingRally& command);

} // namespace vantrel::simulation
