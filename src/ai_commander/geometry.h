#pragma once

#include "base/random.h"
#include "base/sphere.h"

#include <optional>

namespace vantrel::ai_commander {

// Negative, zero or positive as the great-circle distance is below, at or above `metres`. The chord
// settles all but the pairs that lie almost exactly that far apart.
inline f64 compare_distance(DVec3 a, DVec3 b, f64 metres) {
    const f64 angle_sq = metres * metres / (PLANET_RADIUS_M * PLANET_RADIUS_M);
    const f64 gap_sq = chord_squared(a, b);
    if (gap_sq > angle_sq * (1 + 1e-9)) return 1;
    if (gap_sq < angle_sq * (1 - 1e-9 - angle_sq / 12)) return -1;
    return distance_m(a, b) - metres;
}

// Unlike `is_within` these go by the arc, so they also hold over hundreds of kilometres.
inline bool no_farther_than(DVec3 a, DVec3 b, f64 metres) { return compare_distance(a, b, metres) <= 0; }
inline bool closer_than(DVec3 a, DVec3 b, f64 metres) { return compare_distance(a, b, metres) < 0; }

// Replaces `held` when `point` is strictly nearer to `reference`.
inline void keep_nearer(std::optional<DVec3>& held, DVec3 point, DVec3 reference) {
    if (!held || chord_squared(point, reference) < chord_squared(*held, reference)) held = point;
}

// Two draws: the bearing, then the distance.
inline DVec3 random_point(Pcg& rng, DVec3 centre, f64 nearest_m, f64 farthest_m) {
    const f64 bearing = TAU * next_fraction(rng);
    const f64 metres = nearest_m + (farthest_m - nearest_m) * next_fraction(rng);
    return point_on_ring(centre, metres, bearing);
}

// Point number `n` of a golden-angle spiral, at the given distance.
inline DVec3 spiral_point(DVec3 centre, f64 metres, u64 n) {
    return point_on_ring(centre, metres, static_cast<f64>(n) * GOLDEN_ANGLE);
}

} // namespace vantrel::ai_commander
