#pragma once

#include "base/sphere.h"
#include "planet/world_params.h"

namespace vantrel::test {

inline constexpr u64 SEED = WorldParams{}.seed;
inline constexpr DVec3 START = WorldParams{}.focus;

inline DVec3 at_degrees(f64 lon, f64 lat) { return from_lon_lat(radians(lon), radians(lat)); }

} // namespace vantrel::test
