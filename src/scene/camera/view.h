#pragma once

#include "base/mat4.h"
#include "base/sphere.h"

namespace vantrel {

// From where the player sees a running game. It chooses the camera, the controls and the overlay.
enum class ViewMode : u8 { Orbit, FirstPerson, Cockpit, Intro, Stand };

// What a camera sees. The GPU gets positions relative to the eye: planet-sized numbers do not fit into 32 bits.
struct View {
    DVec3 eye; // metres from the planet's centre
    DVec3 right, up, forward;
    f64 tan_half_x = 1, tan_half_y = 1;
    f64 near_m = 1, far_m = 2;
};

inline Vec3 from_eye(const View& view, DVec3 direction, f64 height_m) {
    return to_f32(direction * (PLANET_RADIUS_M + height_m) - view.eye);
}

// Depth runs from 0 at the near plane to 1 at the far one.
Mat4 view_proj(const View& view);

// Screen points are normalised: x right, y up, both from -1 to 1.
DVec3 ray_through(const View& view, DVec2 ndc);

struct Projected {
    DVec2 ndc;
    f64 depth_m = 0; // negative behind the eye
};
Projected project(const View& view, DVec3 point);

// False only for a sphere that is surely out of the picture; its centre is relative to the eye.
inline bool may_see(const View& view, Vec3 centre, f32 radius_m) {
    const DVec3 p = to_f64(centre);
    const f64 depth = dot(p, view.forward) + radius_m;
    return depth > 0 && std::abs(dot(p, view.right)) - radius_m < depth * view.tan_half_x &&
           std::abs(dot(p, view.up)) - radius_m < depth * view.tan_half_y;
}

} // namespace vantrel
