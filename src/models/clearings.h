#pragma once

#include "base/sphere.h"
#include "models/objects.h"
#include "planet/scatter.h"

namespace vantrel::objects {

inline constexpr f64 CLEARED_BEYOND_WALL_M = 5;

// Builders clear the ground under a building, its ramps and the places before its doors.
inline Clearing clearing_of(const SpecTable& table, BuildingKind kind, DVec3 site) {
    return {site, angle_of_metres(spec(table, kind).radius + CLEARED_BEYOND_WALL_M)};
}

} // namespace vantrel::objects
