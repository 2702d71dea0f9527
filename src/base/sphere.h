#pragma once

#include "base/exact_math.h"
#include "base/vec.h"

// A position is a unit vector; a tangent is a unit vector at right angles to its position.
namespace vantrel {

inline constexpr f64 PLANET_RADIUS_M = 3'389'500.0;
inline constexpr f64 GOLDEN_ANGLE = 2.399963229728653;

constexpr f64 angle_of_metres(f64 metres) { return metres / PLANET_RADIUS_M; }

struct TangentBasis {
    DVec3 first;  // east, away from the poles
    DVec3 second; // north
};

inline TangentBasis tangent_basis(DVec3 n) {
    const DVec3 axis = std::abs(n.y) > 0.92 ? DVec3{1, 0, 0} : DVec3{0, 1, 0};
    const DVec3 first = normalize(cross(axis, n));
    return {first, normalize(cross(n, first))};
}

inline DVec3 offset_on_sphere(DVec3 p, DVec3 t1, DVec3 t2, f64 a, f64 b) { return normalize(p + a * t1 + b * t2); }

inline DVec3 point_beside(DVec3 place, f64 east_m, f64 north_m) {
    const auto [east, north] = tangent_basis(place);
    return offset_on_sphere(place, east, north, angle_of_metres(east_m), angle_of_metres(north_m));
}

inline DVec3 great_circle_step(DVec3 p, DVec3 tangent, f64 angle) {
    const auto [sin, cos] = exact::sin_cos(angle);
    return normalize(cos * p + sin * tangent);
}

inline DVec3 tangent_toward(DVec3 n, DVec3 target) {
    const DVec3 t = reject(target, n);
    const f64 size = length(t);
    return size < 1e-12 ? tangent_basis(n).first : t / size;
}

inline f64 chord(DVec3 a, DVec3 b) { return length(a - b); }
constexpr f64 chord_squared(DVec3 a, DVec3 b) { return length_squared(a - b); }
inline f64 central_angle(DVec3 a, DVec3 b) { return 2 * exact::asin(min(chord(a, b) / 2, 1.0)); }
inline f64 distance_m(DVec3 a, DVec3 b) { return central_angle(a, b) * PLANET_RADIUS_M; }

// Strictly closer, by the chord: on the ground it equals the arc and needs no arc sine.
constexpr bool is_within(DVec3 a, DVec3 b, f64 metres) { return chord_squared(a, b) < square(angle_of_metres(metres)); }

// The angle runs from the first axis of the centre's basis toward the second.
inline DVec3 point_on_ring(DVec3 centre, f64 radius_m, f64 angle) {
    const auto [first, second] = tangent_basis(centre);
    const auto [sin, cos] = exact::sin_cos(angle);
    return offset_on_sphere(centre, first, second, angle_of_metres(radius_m * cos), angle_of_metres(radius_m * sin));
}

// A tangent at p, turned counter-clockwise as seen from above.
inline DVec3 turned_about(DVec3 p, DVec3 tangent, f64 angle) {
    return great_circle_step(tangent, cross(p, tangent), angle);
}

// The direction made a tangent at p; the first axis of p's basis when nothing is left of it.
DVec3 tangent_or_east(DVec3 p, DVec3 direction);

DVec3 turn_toward(DVec3 p, DVec3 heading, DVec3 desired, f64 max_turn);

struct Bearing {
    f32 degrees = 0; // 0 north, 90 east
    f64 distance_m = 0;
};

// The reference direction gives the bearing when the two places coincide.
Bearing bearing_and_distance(DVec3 from, DVec3 to, DVec3 reference);

// All in radians.
DVec3 from_lon_lat(f64 longitude, f64 latitude);
inline f64 longitude_of(DVec3 p) { return exact::atan2(p.x, p.z); }
inline f64 latitude_of(DVec3 p) { return exact::asin(clamp(p.y, -1.0, 1.0)); }

} // namespace vantrel
