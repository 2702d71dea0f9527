#pragma once

#include "scene/camera/orbit_camera.h"

namespace vantrel {

// Takes the eye from one pose to another, either of which may move meanwhile. The horizon stays level all the way,
// and a long descent slows as the ground comes near.
class PoseBlend {
public:
    ViewPose between(const ViewPose& from, const ViewPose& to, f64 share, const Terrain& terrain);

private:
    f64 turn_ = 0; // the way round, once chosen, is kept
};

// What the camera shows now, and what it would show straight down on a place.
ViewPose shown_pose(const OrbitCamera& camera);
OrbitCamera orbiting(OrbitCamera camera, DVec3 focus, f64 altitude_m, const Terrain& terrain);

// The renderers choose their detail by the focus and the altitude, so these follow the eye.
void show_pose(OrbitCamera& camera, const ViewPose& pose);

} // namespace vantrel
