#pragma once

#include "base/sphere.h"

// The sphere over the distances of a walk, where a chord is as good as its arc: over 1 km they differ by 4 µm.
namespace vantrel::simulation {

inline f64 metres_between(DVec3 a, DVec3 b) { return chord(a, b) * PLANET_RADIUS_M; }

constexpr bool farther_than(DVec3 a, DVec3 b, f64 metres) {
    return chord_squared(a, b) > square(angle_of_metres(metres));
}

inline DVec3 short_step(DVec3 position, DVec3 tangent, f64 angle) { return normalize(position + tangent * angle); }

// `turn_toward` for many robots with one limit: no trigonometry after the constructor.
class TurnLimit {
public:
    explicit TurnLimit(f64 angle) : most_(exact::sin_cos(angle)) {}

    // `wanted` is a unit tangent at `position`.
    DVec3 turn(DVec3 position, DVec3 heading, DVec3 wanted) const {
        if (dot(heading, wanted) >= most_.cos && std::abs(length_squared(heading) - 1) < 1e-9) return wanted;
        const DVec3 current = tangent_or_east(position, heading);
        if (dot(current, wanted) >= most_.cos) return wanted;
        const DVec3 left = cross(position, current);
        return current * most_.cos + left * (dot(left, wanted) < 0 ? -most_.sin : most_.sin);
    }

private:
    exact::SinCos<f64> most_;
};

} // namespace vantrel::simulation
