#pragma once

#include "models/building_kind.h"
#include "models/mesh/mesh.h"

#include <optional>

// What a robot sees inside a building. Everything is in the building's model units.
namespace vantrel::interior {

// The room a robot can walk in, centred on the building's axis.
struct Hall {
    f32 half_width = 0; // along X
    f32 half_depth = 0; // along Z
    f32 floor = 0;
    f32 ceiling = 0;
};

// The box around one piece of equipment.
struct Detail {
    Vec3 centre;
    Vec3 half;
};

struct Interior {
    Mesh mesh; // drawn together with the building's own, by the same shader
    std::vector<Detail> details;
};

// None for the Reactor and the LandingPad.
std::optional<Hall> hall(BuildingKind kind);

// Empty for a kind without a hall.
Interior interior_mesh(BuildingKind kind);

} // namespace vantrel::interior
