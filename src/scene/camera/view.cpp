#include "scene/camera/view.h"

namespace vantrel {

Mat4 view_proj(const View& view) {
    const f64 depth_scale = view.far_m / (view.far_m - view.near_m);
    return from_rows(with_w(to_f32(view.right / view.tan_half_x), 0), with_w(to_f32(view.up / view.tan_half_y), 0),
                     with_w(to_f32(view.forward * depth_scale), f32(-view.near_m * depth_scale)),
                     with_w(to_f32(view.forward), 0));
}

DVec3 ray_through(const View& view, DVec2 ndc) {
    return normalize(view.forward + view.right * (ndc.x * view.tan_half_x) + view.up * (ndc.y * view.tan_half_y));
}

Projected project(const View& view, DVec3 point) {
    const DVec3 p = point - view.eye;
    const f64 depth = dot(p, view.forward);
    return {DVec2{dot(p, view.right) / view.tan_half_x, dot(p, view.up) / view.tan_half_y} / depth, depth};
}

} // namespace vantrel
