#pragma once

#include "base/vec.h"

#include <optional>
#include <vector>

// Boulders are never stored: each follows from the rock seed and its cell of a 75 m lattice.
namespace vantrel {

struct Rock {
    DVec3 dir;
    f64 half_size_m = 0.0;
    f32 spin = 0.0f; // radians
    f32 tint = 1.0f;
};

struct RockDisc {
    DVec3 centre;
    f64 radius = 0.0; // radians
};

struct NearestRock {
    f64 distance_m = 0.0;
    DVec3 dir;
    f64 half_size_m = 0.0;
};

namespace scatter {

// These append the rocks within `radius_rad` of `centre` to `out`, always in the same order.
void all_rocks(u64 seed, DVec3 centre, f64 radius_rad, std::vector<Rock>& out);
void obstacle_rocks(u64 seed, DVec3 centre, f64 radius_rad, std::vector<RockDisc>& out);  // robots go around
void small_rocks(u64 seed, DVec3 centre, f64 radius_rad, std::vector<RockDisc>& out);     // all the others
void placement_rocks(u64 seed, DVec3 centre, f64 radius_rad, std::vector<RockDisc>& out); // buildings keep off

bool rock_blocks_point(u64 seed, DVec3 dir);
std::optional<NearestRock> nearest_rock(u64 seed, DVec3 centre, f64 radius_rad, DVec3 reference);

} // namespace scatter
} // namespace vantrel
