#include "base/sphere.h"

namespace vantrel {

DVec3 tangent_or_east(DVec3 p, DVec3 direction) {
    const DVec3 tangent = normalize_or_zero(reject(direction, p));
    return tangent == DVec3{} ? tangent_basis(p).first : tangent;
}

DVec3 turn_toward(DVec3 p, DVec3 heading, DVec3 desired, f64 max_turn) {
    const DVec3 current = tangent_or_east(p, heading);
    const DVec3 wanted = tangent_or_east(p, desired);
    const f64 angle = exact::atan2(dot(p, cross(current, wanted)), clamp(dot(current, wanted), -1.0, 1.0));
    const auto [sin, cos] = exact::sin_cos(clamp(angle, -max_turn, max_turn));
    return tangent_or_east(p, cos * current + sin * cross(p, current));
}

Bearing bearing_and_distance(DVec3 from, DVec3 to, DVec3 reference) {
    const DVec3 a = normalize(from), b = normalize(to);
    const auto [east, north] = tangent_basis(a);
    const DVec3 toward = reject(b, a);
    const DVec3 way = length_squared(toward) > 1e-18 ? normalize(toward) : normalize_or(reject(reference, a), north);
    return {f32(wrap(degrees(exact::atan2(dot(way, east), dot(way, north))), 360.0)), distance_m(a, b)};
}

DVec3 from_lon_lat(f64 longitude, f64 latitude) {
    const auto lon = exact::sin_cos(longitude), lat = exact::sin_cos(latitude);
    return {lat.cos * lon.sin, lat.sin, lat.cos * lon.cos};
}

} // namespace vantrel
