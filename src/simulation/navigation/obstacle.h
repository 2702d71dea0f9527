#pragma once

#include "base/sphere.h"
#include "vocabulary/fields.h"

namespace vantrel {

// A circle or an ellipse on the sphere that robots walk around. All lengths are angles.
struct Obstacle {
    DVec3 centre{0, 0, 1};
    f64 radius = 0;
    f64 half_a = 0; // across the axis; both halves are 0 for a circle
    f64 half_b = 0; // along the axis
    DVec3 axis{0, 0, 1};
    i16 owner = -1;      // the hopper or building it belongs to
    bool is_leg = false; // of a hopper; it stays solid for robots that may enter the hull's footprint

    VANTREL_FIELDS(centre, radius, half_a, half_b, axis, owner, is_leg)

    bool is_ellipse() const { return half_a > 0 && half_b > 0; }

    // The footprint's extent from its centre toward `point`.
    f64 radius_toward(DVec3 point) const { return is_ellipse() ? ellipse_radius_toward(point) : radius; }

    // No extent is larger: a cheap first test before `radius_toward`.
    f64 outer_radius() const { return max(radius, max(half_a, half_b)); }

private:
    f64 ellipse_radius_toward(DVec3 point) const;
};

// Two discs in which a robot need not look at its obstacles.
struct OpenGround {
    DVec3 centre{0, 0, 1};
    f64 steering_radius = 0;
    f64 touching_radius = 0;

    VANTREL_FIELDS(centre, steering_radius, touching_radius)

    bool unsteered(DVec3 point) const { return chord_squared(point, centre) < square(steering_radius); }
    // A robot there has at least a metre to spare.
    bool untouched(DVec3 point) const { return chord_squared(point, centre) < square(touching_radius); }
};

} // namespace vantrel
