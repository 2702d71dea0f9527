#pragma once

#include "simulation/navigation/obstacle.h"
#include "simulation/navigation/tangent_plane.h"
#include "support/world.h"

// A patch of ground with coordinates in metres east and north.
namespace vantrel::arena {

using test::at;

inline const TangentPlane PLANE = TangentPlane::at(at(0, 0));

inline DVec2 place_of(DVec3 position) { return PLANE.coordinates(position); }

inline Obstacle rock(f64 east_m, f64 north_m, f64 radius_m) {
    return {.centre = at(east_m, north_m), .radius = angle_of_metres(radius_m)};
}

} // namespace vantrel::arena
