#include "ai_commander/geometry.h"

namespace vantrel::ai_commander {

DVec3 random_point(Pcg& rng, DVec3 centre, f64 nearest_m, f64 farthest_m) {
    const f64 bearing = TAU * next_fraction(rng);
    const f64 metres = nearest_m + (farthest_m - nearest_m) * next_fraction(rng);
    return point_on_ring(centre, metres, bearing);
}

} // namespace vantrel::ai_commander
