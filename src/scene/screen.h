#pragma once

#include "scene/frame.h"

namespace vantrel {

// Sizes in the picture are given in dots: the pixels of a window of this many rows.
inline constexpr f32 DOT_ROWS = 800;

inline f32 metres_per_dot(const View& view, f32 depth_m) { return 2 * f32(view.tan_half_y) * depth_m / DOT_ROWS; }

// Where the camera looks.
inline f32 metres_per_dot(const Frame& frame) {
    const auto& pose = frame.camera.pose;
    return metres_per_dot(frame.view, f32(pose ? length(pose->target - pose->eye) : frame.camera.altitude_m));
}

struct ScreenPoint {
    Vec2 pixel; // from the top left
    f32 depth_m = 0;
};

// None outside the window; the position is relative to the eye.
inline std::optional<ScreenPoint> on_screen(const Frame& frame, Vec3 position, f32 margin_m = 0) {
    if (!may_see(frame.view, position, margin_m)) return std::nullopt;
    const auto [ndc, depth_m] = project(frame.view, frame.view.eye + to_f64(position));
    if (depth_m < frame.view.near_m) return std::nullopt;
    return ScreenPoint{{f32(0.5 + 0.5 * ndc.x) * frame.viewport.x, f32(0.5 - 0.5 * ndc.y) * frame.viewport.y},
                       f32(depth_m)};
}

// Visits at most so many of the robots in view, evenly spread and others at each turn.
void sample_robots(const Frame& frame, usize most, usize turn, const auto& visit) {
    const std::vector<u32>& robots = frame.robots.in_view;
    const usize stride = robots.size() / most + 1;
    for (usize i = turn % stride; i < robots.size(); i += stride) visit(robots[i]);
}

} // namespace vantrel
