#include "scene/camera/orbit_camera.h"

namespace vantrel {
namespace {

constexpr f64 R = PLANET_RADIUS_M;
constexpr f64 LOWEST_GROUND_RADIUS_M = R - 9000;
constexpr f64 BEYOND_HORIZON_M = 800'000; // mountains show from behind it
constexpr f64 FLING_HALF_LIFE_S = 0.4;

DVec3 rotate(DVec3 v, DVec3 axis, f64 angle) {
    return normalize(v * std::cos(angle) + cross(axis, v) * std::sin(angle) +
                     axis * (dot(axis, v) * (1 - std::cos(angle))));
}

View look(DVec3 eye, DVec3 forward, DVec3 up, f64 fov_y, f32 aspect, f64 height_m) {
    const DVec3 right = normalize_or(cross(forward, up), tangent_basis(forward).first);
    const f64 tan_half = std::tan(fov_y / 2);
    const f64 h = max(height_m, 0.5);
    const f64 near_m = max(0.12 * h, 0.25);
    const f64 far_m = 1.25 * std::sqrt((2 * R + h) * h) + BEYOND_HORIZON_M;
    return {eye, right, cross(right, forward), forward, tan_half * aspect, tan_half, near_m, far_m};
}

std::optional<f64> distance_to_sphere(DVec3 origin, DVec3 ray, f64 radius) {
    const f64 middle = -dot(origin, ray);
    const f64 discriminant = square(middle) - length_squared(origin) + square(radius);
    if (discriminant < 0) return std::nullopt;
    const f64 half = std::sqrt(discriminant);
    if (middle + half < 0) return std::nullopt;
    return middle >= half ? middle - half : middle + half;
}

// Newton's method along the ray, from a point below the ground.
DVec3 march_to_ground(DVec3 origin, DVec3 ray, f64 s, f64 tolerance_m, const Terrain& terrain) {
    const auto ground_at = [&](f64 along) { return terrain.height_at(normalize(origin + ray * along)); };
    f64 last_step = 0;
    for (int i = 0; i < 16; ++i) {
        const DVec3 point = origin + ray * s;
        const f64 radius = length(point);
        if (radius < 1) break;
        const f64 ground = ground_at(s);
        const f64 above = radius - R - ground;
        if (std::abs(above) < tolerance_m) break;
        const f64 probe = clamp(radius * 1e-5, 20.0, 1000.0);
        const f64 slope = dot(point / radius, ray) - (ground_at(s + probe) - ground) / probe;
        const f64 step = clamp(-above / std::copysign(max(std::abs(slope), 0.001), slope), -50'000.0, 50'000.0);
        last_step = step * last_step < 0 ? step / 2 : step;
        s += last_step;
    }
    return normalize(origin + ray * s);
}

} // namespace

void OrbitCamera::zoom(f64 factor) {
    target_altitude_m = clamp(target_altitude_m * factor, MIN_ALTITUDE_M, MAX_ALTITUDE_M);
    altitude_m = clamp(altitude_m, MIN_ALTITUDE_M, MAX_ALTITUDE_M);
}

void OrbitCamera::set_altitude(f64 metres) {
    altitude_m = target_altitude_m = clamp(metres, MIN_ALTITUDE_M, MAX_ALTITUDE_M);
}

void OrbitCamera::set_focus(DVec3 direction) {
    const DVec3 next = normalize_or(direction, focus);
    const DVec3 axis = cross(focus, next);
    const f64 sine = length(axis), cosine = dot(focus, next);
    if (heading && (sine >= 1e-12 || cosine <= 0))
        heading = rotate(*heading, sine >= 1e-12 ? axis / sine : tangent_basis(focus).first, std::atan2(sine, cosine));
    focus = next;
}

void OrbitCamera::update(f32 dt) {
    altitude_m = mix(altitude_m, target_altitude_m, 1 - std::exp(-9.0 * dt));
    if (fling_speed < clamp(angle_of_metres(altitude_m * 0.02), 1e-9, 1e-5)) {
        fling_speed = 0;
        return;
    }
    const f64 inertia = mix(clamp(pan_inertia_near, 0.0, 1.0), 1.0, clamp((altitude_m - 300) / 4700, 0.0, 1.0));
    set_focus(rotate(focus, fling_axis, inertia * fling_speed * dt));
    fling_speed *= std::exp2(-dt / FLING_HALF_LIFE_S);
}

void OrbitCamera::update_ground(const Terrain& terrain) {
    const auto [east, north] = tangent_basis(focus);
    const f64 step = angle_of_metres(clamp(0.3 * altitude_m, 10.0, 6000.0));
    f64 sum = 2 * terrain.height_at(focus);
    for (const DVec3 way : {east, -east, north, -north}) sum += terrain.height_at(normalize(focus + step * way));
    const f64 mean = sum / 6;
    ground_m = std::abs(mean - ground_m) > 50 ? mean : mix(ground_m, mean, 0.5);
}

f64 OrbitCamera::effective_fov() const {
    return mix(min<f64>(fov_y, radians(26.0)), f64{fov_y}, smoothstep(18'000.0, 50'000.0, altitude_m));
}

DVec3 OrbitCamera::heading_at(DVec3 place) const {
    return heading && length_squared(cross(*heading, place)) > 1e-10 ? *heading : tangent_basis(place).second;
}

DVec3 OrbitCamera::eye() const { return pose ? pose->eye : focus * (R + ground_m + altitude_m); }

View OrbitCamera::view(f32 aspect) const {
    if (!pose) return look(eye(), -focus, heading_at(focus), effective_fov(), aspect, altitude_m);
    const DVec3 sight = pose->target - pose->eye;
    View result = look(pose->eye, normalize_or(sight, -normalize(pose->eye)), pose->up, pose->fov_y, aspect,
                       length(pose->eye) - R - ground_m);
    result.near_m = clamp(0.25 * length(sight), 0.25, result.near_m);
    return result;
}

std::optional<DVec3> OrbitCamera::pick_ground(f32 aspect, DVec2 ndc, const Terrain& terrain) const {
    const View seen = view(aspect);
    const DVec3 ray = ray_through(seen, ndc);
    const f64 below = clamp(min(length(seen.eye) - 1000, R + ground_m - 500), 1000.0, LOWEST_GROUND_RADIUS_M);
    const auto start = distance_to_sphere(seen.eye, ray, below);
    if (!start) return std::nullopt;
    const DVec3 hit = march_to_ground(seen.eye, ray, *start, min(altitude_m * 1e-5, 0.3), terrain);
    if (!(dot(hit, focus) > 0)) return std::nullopt;
    return hit;
}

std::optional<DVec2> OrbitCamera::project_ground(f32 aspect, DVec3 direction, const Terrain& terrain) const {
    return project_at_height(view(aspect), direction, terrain.height_at(direction));
}

std::optional<DVec2> OrbitCamera::project_at_height(const View& seen, DVec3 direction, f64 height_m) const {
    if (dot(direction, focus) < R / (R + altitude_m)) return std::nullopt;
    const Projected point = project(seen, direction * (R + height_m));
    if (point.depth_m <= 0) return std::nullopt;
    return point.ndc;
}

} // namespace vantrel
