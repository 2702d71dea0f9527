#include "ai_commander/geometry.h"

#include "base/exact_math.h"

namespace vantrel::ai_commander {

DVec3 point_at(DVec3 centre, f64 metres, f64 bearing) {
    const auto [first, second] = tangent_basis(centre);
    return offset_on_sphere(centre, first, second, metres * exact::cos(bearing) / PLANET_RADIUS_M,
                            metres * exact::sin(bearing) / PLANET_RADIUS_M);
}

DVec3 random_point(Pcg& rng, DVec3 centre, f64 nearest_m, f64 farthest_m) {
    const f64 bearing = TAU * next_fraction(rng);
    const f64 metres = nearest_m + (farthest_m - nearest_m) * next_fraction(rng);
    return point_at(centre, metres, bearing);
}

} // namespace vantrel::ai_commander
