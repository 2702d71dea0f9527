#pragma once

#include "planet/terrain.h"
#include "scene/camera/view.h"
#include "scene/camera/view_pose.h"

#include <optional>

namespace vantrel {

// Looks straight down at a place of the planet, unless a pose replaces that view.
struct OrbitCamera {
    static constexpr f64 MIN_ALTITUDE_M = 15, MAX_ALTITUDE_M = 24'000'000;

    DVec3 focus{0.3299265994965099, 0.25894239172604866, 0.907798037402518};
    std::optional<DVec3> heading; // up on the screen; north until the first pan
    std::optional<ViewPose> pose;
    f64 altitude_m = 600; // above ground_m
    f64 target_altitude_m = 600;
    f64 ground_m = 0;
    DVec3 fling_axis;
    f64 fling_speed = 0;      // radians per second; 0 when no fling runs
    f64 pan_inertia_near = 0; // how much of a fling is left close to the ground
    f32 fov_y = radians(50.0f);

    void zoom(f64 factor);
    void set_altitude(f64 metres); // at once
    void set_focus(DVec3 direction);
    void update(f32 dt);
    // Lets ground_m follow the terrain around the focus.
    void update_ground(const Terrain& terrain);

    // Narrower below 50 km, so that a colony is seen from above and not from within.
    f64 effective_fov() const;
    DVec3 heading_at(DVec3 place) const;
    DVec3 eye() const;
    View view(f32 aspect) const;

    std::optional<DVec3> pick_ground(f32 aspect, DVec2 ndc, const Terrain& terrain) const;
    // None beyond the horizon or behind the eye.
    std::optional<DVec2> project_ground(f32 aspect, DVec3 direction, const Terrain& terrain) const;
    std::optional<DVec2> project_at_height(const View& view, DVec3 direction, f64 height_m) const;
};

} // namespace vantrel
