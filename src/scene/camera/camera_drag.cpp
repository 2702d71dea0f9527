#include "scene/camera/camera_drag.h"

#include "base/log.h"

#include <algorithm>

namespace vantrel {
namespace {

constexpr f64 R = PLANET_RADIUS_M;
constexpr f64 SAMPLE_LIFE_S = 0.15;
constexpr f64 FLING_WINDOW_S = 0.08;
constexpr f64 SHORTEST_FLING_S = 0.03; // so that a click with a trembling hand throws nothing
constexpr f64 SLOW_MOUSE_HZ = 120;
constexpr f64 MAX_FLING_SPEED = 8;
constexpr f64 MAX_PAN_STEP = 0.15;

// Near the rim a pixel spans half the planet, and the camera would spin.
bool is_off_the_disc(const OrbitCamera& camera, f32 aspect, DVec2 ndc) {
    const f64 eye_radius = R + camera.ground_m + camera.altitude_m;
    if (eye_radius <= R) return false;
    const f64 disc = 0.98 * std::tan(std::asin(R / eye_radius)) / std::tan(camera.effective_fov() / 2);
    return length(DVec2{ndc.x * aspect, ndc.y}) > disc;
}

// The trial camera is really moved: its heading turns on the way, and the picture with it.
DVec2 seen_from(OrbitCamera trial, DVec3 focus, f32 aspect, DVec3 point) {
    trial.pose.reset();
    trial.set_focus(focus);
    return project(trial.view(aspect), point).ndc;
}

// Newton's method for the focus from which the point is seen at the wanted place of the screen.
DVec3 solve_focus(const OrbitCamera& camera, f32 aspect, DVec3 point, DVec2 wanted) {
    const f64 probe = max(0.001 * std::acos(R / (R + camera.altitude_m)), 1e-4);
    DVec3 focus = camera.focus;
    for (int i = 0; i < 8; ++i) {
        const DVec2 seen = seen_from(camera, focus, aspect, point);
        const DVec2 miss = wanted - seen;
        if (length(miss) < 1e-5) break;
        const auto [t1, t2] = tangent_basis(focus);
        const DVec2 d1 = (seen_from(camera, normalize(focus + probe * t1), aspect, point) - seen) / probe;
        const DVec2 d2 = (seen_from(camera, normalize(focus + probe * t2), aspect, point) - seen) / probe;
        const f64 determinant = d1.x * d2.y - d2.x * d1.y;
        if (!std::isnormal(determinant) || std::abs(determinant) < 1e-12) break;
        focus = offset_on_sphere(focus, t1, t2, clamp((miss.x * d2.y - d2.x * miss.y) / determinant, -0.35, 0.35),
                                 clamp((d1.x * miss.y - miss.x * d1.y) / determinant, -0.35, 0.35));
    }
    const bool too_far = central_angle(camera.focus, focus) > MAX_PAN_STEP;
    return too_far ? great_circle_step(camera.focus, tangent_toward(camera.focus, focus), MAX_PAN_STEP) : focus;
}

void print_long_step(const OrbitCamera& camera, f32 aspect, DVec3 point, DVec2 ndc, DVec3 focus) {
    const f64 step_m = distance_m(camera.focus, focus);
    if (step_m <= 2000) return;
    const DVec2 before = seen_from(camera, camera.focus, aspect, point),
                after = seen_from(camera, focus, aspect, point);
    log::print("PANDBG: шаг {:.0f} м; ndc цель ({:.3f},{:.3f}); err старт ({:.3f}, {:.3f}) финал ({:.3f}, {:.3f});{:22}"
               "grabbed·focus {:.6f}; ground {:.1f} alt {:.1f} fovy {:.1f}°",
               step_m, ndc.x, ndc.y, before.x, before.y, after.x, after.y, "", dot(camera.focus, normalize(point)),
               camera.ground_m, camera.altitude_m, degrees(camera.effective_fov()));
}

// All events of a frame carry its time, and the last of them tells where the map was then. Only of the frame in which
// the button is let go is that not known, since the hand moved in a part of it.
void fling(OrbitCamera& camera, const std::vector<CameraDrag::Sample>& samples, f64 now_s) {
    constexpr auto TIME = &CameraDrag::Sample::time_s;
    auto first = samples.begin(), last = samples.end() - 1;
    // Good for a drag so short, or frames so long, that no more is known.
    f64 seconds = max(last->time_s - first->time_s, f64(last - first) / SLOW_MOUSE_HZ);
    if (const auto end = std::ranges::lower_bound(samples, now_s, {}, TIME);
        end != samples.begin() && (end - 1)->time_s > first->time_s) {
        last = end - 1;
        const f64 since_s = max(last->time_s - FLING_WINDOW_S, first->time_s);
        first = std::ranges::upper_bound(first, end, since_s, {}, TIME) - 1;
        seconds = max(last->time_s - first->time_s, SHORTEST_FLING_S);
    }
    const f64 angle = central_angle(first->focus, last->focus);
    if (angle < 1e-7) return;
    camera.fling_axis = normalize_or_zero(cross(first->focus, last->focus));
    camera.fling_speed = min(angle / seconds, MAX_FLING_SPEED);
}

} // namespace

void CameraDrag::begin(OrbitCamera& camera, f32 aspect, DVec2 ndc, const Terrain& terrain, f64 now_s) {
    camera.fling_speed = 0;
    camera.heading = camera.heading_at(camera.focus);
    grab = camera.pick_ground(aspect, ndc, terrain);
    samples.clear();
    if (grab) samples.push_back({now_s, camera.focus});
}

void CameraDrag::drag(OrbitCamera& camera, f32 aspect, DVec2 ndc, const Terrain& terrain, f64 now_s) {
    if (!grab || is_off_the_disc(camera, aspect, ndc)) return;
    const DVec3 point = *grab * (R + terrain.height_at(*grab));
    const DVec3 focus = solve_focus(camera, aspect, point, ndc);
    if (print_long_steps) print_long_step(camera, aspect, point, ndc, focus);
    camera.set_focus(focus);
    samples.push_back({now_s, camera.focus});
    std::erase_if(samples, [&](const Sample& sample) { return now_s - sample.time_s > SAMPLE_LIFE_S; });
}

void CameraDrag::end(OrbitCamera& camera, f64 now_s) {
    grab.reset();
    camera.fling_speed = 0;
    if (samples.size() >= 2 && now_s - samples.back().time_s <= SAMPLE_LIFE_S) fling(camera, samples, now_s);
    samples.clear();
}

} // namespace vantrel
