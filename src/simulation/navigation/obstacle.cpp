#include "simulation/navigation/obstacle.h"

#include <cmath>

namespace vantrel {

f64 Obstacle::ellipse_radius_toward(DVec3 point) const {
    const DVec3 outward = reject(point, centre);
    const f64 distance = length(outward);
    if (distance < 1e-12) return min(half_a, half_b);

    const DVec3 direction = outward / distance;
    const DVec3 along = normalize_or(reject(axis, centre), DVec3{0, 0, 1});
    const f64 x = dot(direction, cross(centre, along)) / half_a;
    const f64 y = dot(direction, along) / half_b;
    const f64 k = x * x + y * y;
    return k > 0 ? 1 / std::sqrt(k) : radius;
}

} // namespace vantrel
