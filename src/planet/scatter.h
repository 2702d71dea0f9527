#pragma once

#include "base/vec.h"

#include <optional>
#include <span>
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

// Ground from which the rocks have been cleared.
struct Clearing {
    DVec3 centre;
    f64 radius = 0.0; // radians

    friend bool operator==(const Clearing&, const Clearing&) = default;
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

// Those that reach into the circle. Ask with these: a large colony has hundreds in all.
std::vector<Clearing> clearings_near(std::span<const Clearing> clearings, DVec3 centre, f64 radius_rad);

// Whether a rock with its middle there is gone.
bool is_cleared(std::span<const Clearing> clearings, DVec3 dir);

bool rock_blocks_point(u64 seed, DVec3 dir, std::span<const Clearing> clearings = {});
std::optional<NearestRock> nearest_rock(u64 seed, DVec3 centre, f64 radius_rad, DVec3 reference);

} // namespace scatter
} // namespace vantrel
