#pragma once

#include "models/objects.h"

#include <span>

// Only a workshop with power makes metal. Whoever has spent what the first one costs can build nothing ever again.
namespace vantrel::simulation {

// What the player must build first, since the wanted building would leave too little metal for it; else none.
std::optional<std::string_view> spending_refusal(const SpecTable& specs, std::span<const BuildingKind> owned, f32 metal,
                                                 BuildingKind wanted);

// For one whom a loss has left with too little metal: the building that helps him most if he demolishes it.
std::optional<BuildingKind> worth_demolishing(const SpecTable& specs, std::span<const BuildingKind> owned, f32 metal);

} // namespace vantrel::simulation
