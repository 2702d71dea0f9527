#pragma once

#include "base/sphere.h"
#include "vocabulary/fields.h"

namespace vantrel {

// The plane that touches the planet at `centre`, with coordinates in metres.
struct TangentPlane {
    DVec3 centre{0, 0, 1};
    DVec3 axis_u{1, 0, 0};
    DVec3 axis_v{0, 1, 0};

    VANTREL_FIELDS(centre, axis_u, axis_v)

    static TangentPlane at(DVec3 centre) {
        const auto [east, north] = tangent_basis(centre);
        return {centre, east, north};
    }

    DVec2 coordinates(DVec3 position) const {
        const DVec3 chord = position - centre;
        return {dot(chord, axis_u) * PLANET_RADIUS_M, dot(chord, axis_v) * PLANET_RADIUS_M};
    }

    DVec3 position(DVec2 point) const {
        return offset_on_sphere(centre, axis_u, axis_v, point.x / PLANET_RADIUS_M, point.y / PLANET_RADIUS_M);
    }
};

} // namespace vantrel
