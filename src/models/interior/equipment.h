#pragma once

#include "models/building_kind.h"
#include "models/mesh/rows.h"

namespace vantrel::interior {

inline constexpr Colour FRAME{0.2f, 0.23f, 0.26f};
inline constexpr Colour STEEL{0.55f, 0.6f, 0.63f};
inline constexpr Colour HAZARD{0.9f, 0.68f, 0.14f};

// The colour of a building's signal lights and screens.
Colour accent(BuildingKind kind);

// The pieces of a hall's equipment, with heights counted from its floor. They keep to the walls and
// the ceiling, where no robot can walk.
std::vector<mesh::Rows> equipment(BuildingKind kind);

} // namespace vantrel::interior
