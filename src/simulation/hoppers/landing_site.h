#pragma once

#include "base/vec.h"
#include "vocabulary/indices.h"

#include <optional>

namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

inline constexpr f64 ORBIT_ALTITUDE_M = 999'000;
inline constexpr f64 DESCENT_ARRIVAL_TIME_S = 26; // no other flight keeps this value

// A spot beside the nearest rich, buildable regolith deposit that lies 3 km or more from `avoid`.
std::optional<DVec3> find_landing_site(const Simulation& sim, DVec3 centre, std::optional<DVec3> avoid);

// Metres between the highest and the lowest ground under a hopper's hull and feet.
f64 site_flatness(const Simulation& sim, DVec3 point);

// Puts the side's first robot into a hopper that falls from orbit toward a site near `start`.
void orbital_descent(Simulation& sim, Side side, DVec3 start);

} // namespace vantrel::simulation
