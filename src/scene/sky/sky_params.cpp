#include "scene/sky/sky_params.h"

namespace vantrel::sky {
namespace {

constexpr f64 YEAR_S = 59'354'965;
constexpr f64 AXIAL_TILT = 0.4396484385773716;
constexpr f64 LOWEST_HORIZON_RADIUS_M = PLANET_RADIUS_M - 9000;

struct Moon {
    f64 orbit_m, period_s, inclination, radius_m;
};

constexpr Moon PHOBOS{9'376'000, 27'553, radians(1.08), 11'100};
constexpr Moon DEIMOS{23'463'000, 109'080, radians(1.79), 6'200};

f64 noon_longitude(f64 time_s, f64 start_longitude) { return start_longitude - TAU * time_s / SOL_S; }

SkyBody seen_from(DVec3 eye, const Moon& moon, f64 scale, f64 time_s, f64 start_longitude) {
    const f64 phase = TAU * time_s / moon.period_s;
    const DVec3 outward = from_lon_lat(noon_longitude(time_s, start_longitude), -moon.inclination);
    const DVec3 way = moon.orbit_m * (std::cos(phase) * outward + std::sin(phase) * tangent_basis(outward).first) - eye;
    const f64 distance = max(length(way), 1.0);
    return {to_f32(way / distance), f32(std::asin(clamp(scale * moon.radius_m / distance, 0.0, 1.0)))};
}

} // namespace

Vec3 sun_direction(f64 mars_time_s, f64 start_longitude) {
    return to_f32(
        from_lon_lat(noon_longitude(mars_time_s, start_longitude), AXIAL_TILT * std::sin(TAU * mars_time_s / YEAR_S)));
}

SkyParams sky_params(const OrbitCamera& camera, f64 mars_time_s, f64 start_longitude, f64 moon_scale) {
    const DVec3 eye = camera.eye();
    const f64 radius = length(eye);
    return {
        .sun = {sun_direction(mars_time_s, start_longitude), radians(0.175f)},
        .phobos = seen_from(eye, PHOBOS, moon_scale, mars_time_s, start_longitude),
        .deimos = seen_from(eye, DEIMOS, moon_scale, mars_time_s, start_longitude),
        .vertical = to_f32(camera.focus),
        .atmosphere = f32(1 - smoothstep(20'000.0, 80'000.0, radius - PLANET_RADIUS_M - camera.ground_m)),
        .horizon_dip = f32(-std::sqrt(max(square(radius) - square(LOWEST_HORIZON_RADIUS_M), 0.0)) / radius),
    };
}

} // namespace vantrel::sky
