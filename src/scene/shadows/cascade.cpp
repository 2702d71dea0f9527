#include "scene/shadows/cascade.h"

#include <initializer_list>

namespace vantrel {

// The axes depend on the sun alone: they do not turn when the camera moves, and noon is no special case.
Cascade snapped(Cascade wanted, const Cascade& before) {
    const auto [right, up] = tangent_basis(wanted.sun);
    const DVec3 moved = wanted.centre - before.centre;
    for (const DVec3 axis : {right, up}) wanted.centre -= axis * std::remainder(dot(moved, axis), wanted.texel_m());
    return wanted;
}

Mat4 light_matrix(const Cascade& cascade, DVec3 eye) {
    const auto [right, up] = tangent_basis(cascade.sun);
    const auto row = [&](DVec3 axis, f64 at_centre) {
        return with_w(to_f32(axis), f32(at_centre - dot(axis, cascade.centre - eye)));
    };
    const f64 half = cascade.extent_m / 2;
    return from_rows(row(right / half, 0), row(up / half, 0), row(-cascade.sun / f64{cascade.depth_m}, 0.5),
                     {0, 0, 0, 1});
}

} // namespace vantrel
