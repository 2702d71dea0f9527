#include "ai_commander/camera.h"

#include "ai_commander/geometry.h"
#include "base/exact_math.h"

#include <cmath>

namespace vantrel::ai_commander {
namespace {

constexpr f64 SNAP_M = 0.05;
constexpr f64 AT_REST_M = 0.1;
constexpr f64 LEAST_SPEED_M_S = 900;
constexpr f64 CLIMB_RATE_PER_S = 2.4;
constexpr u64 SETTLE_TICKS = 8;

constexpr f64 NARROW_FOV = 0.4537856055185257;    // 26 degrees
constexpr f64 FOV_WIDENING = 0.41887902047863906; // 24 more, gained between 18 and 50 km
constexpr f64 LEAST_RADIUS_M = 25;

void glide_focus(AiCamera& camera, f64 dt) {
    const f64 gap_m = distance_m(camera.focus, camera.target);
    if (gap_m <= SNAP_M) {
        camera.focus = camera.target;
        return;
    }
    const f64 step_m = min(gap_m, dt * max(2 * camera.altitude_m, LEAST_SPEED_M_S));
    camera.focus =
        great_circle_step(camera.focus, tangent_toward(camera.focus, camera.target), step_m / PLANET_RADIUS_M);
}

void glide_altitude(AiCamera& camera, f64 dt) {
    camera.altitude_m += (1 - exact::exp(-CLIMB_RATE_PER_S * dt)) * (camera.target_altitude_m - camera.altitude_m);
    if (std::abs(camera.target_altitude_m - camera.altitude_m) < SNAP_M) {
        camera.altitude_m = camera.target_altitude_m;
    }
}

} // namespace

AiCamera camera_at_rest(DVec3 point) {
    const DVec3 focus = normalize(point);
    return {0, focus, focus, SEARCH_ALTITUDE_M, SEARCH_ALTITUDE_M};
}

void glide(AiCamera& camera, u64 tick, f64 dt) {
    glide_focus(camera, dt);
    glide_altitude(camera, dt);
    const bool at_rest = closer_than(camera.focus, camera.target, AT_REST_M) &&
                         std::abs(camera.altitude_m - camera.target_altitude_m) < AT_REST_M;
    if (!at_rest) {
        camera.settled_since_tick.reset();
    } else if (!camera.settled_since_tick) {
        camera.settled_since_tick = tick;
    }
}

f64 view_radius_m(f64 altitude_m) {
    const f64 altitude = clamp(altitude_m, LOWEST_ALTITUDE_M, HIGHEST_ALTITUDE_M);
    const f64 g = clamp((altitude - 18'000) / 32'000, 0.0, 1.0);
    const f64 fov = NARROW_FOV + FOV_WIDENING * (3 - 2 * g) * g * g;
    const f64 horizon_m = exact::acos(PLANET_RADIUS_M / (PLANET_RADIUS_M + altitude)) * PLANET_RADIUS_M;
    return max(min(exact::tan(fov / 2) * altitude, horizon_m), LEAST_RADIUS_M);
}

AiCameraView camera_view(const AiCamera& camera) {
    return {camera.focus,
            camera.target,
            camera.altitude_m,
            camera.target_altitude_m,
            view_radius_m(camera.altitude_m),
            camera.settled_since_tick};
}

bool camera_over(const AiWorldView& view, DVec3 point, f64 margin_m) {
    return no_farther_than(view.camera.focus, point, max(view.camera.radius_m - margin_m, 0.0));
}

bool camera_settled(const AiWorldView& view) {
    const auto& since = view.camera.settled_since_tick;
    return since && ticks_since(*since, view) >= SETTLE_TICKS;
}

bool camera_surveys(const AiWorldView& view, DVec3 point, f64 altitude_m) {
    return camera_over(view, point, 80) && std::abs(view.camera.target_altitude_m - altitude_m) <= 1;
}

} // namespace vantrel::ai_commander
