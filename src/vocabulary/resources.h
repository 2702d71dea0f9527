#pragma once

#include "base/types.h"
#include "vocabulary/fields.h"

namespace vantrel {

struct Resources {
    f32 metal = 0;
    f32 regolith = 0;
    f32 energy = 0;
    f32 water = 0;

    VANTREL_FIELDS(metal, regolith, energy, water)
};

inline constexpr Resources STARTING_RESOURCES{.metal = 250, .regolith = 230, .energy = 50};

} // namespace vantrel
