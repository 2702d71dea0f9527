#pragma once

#include "base/vec.h"

namespace vantrel {

// An explicit camera, in metres from the planet's centre.
struct ViewPose {
    DVec3 eye, target, up;
    f32 fov_y = 0;

    // A viewer on the ground; a positive pitch looks up.
    static ViewPose standing(DVec3 n, DVec3 toward, f64 ground_m, f64 extra_m, f32 pitch);
    // One of a carrier's five cameras: ahead, left, back, right, down.
    static ViewPose first_person(DVec3 n, DVec3 forward, f64 ground_m, f64 mount_m, u8 camera, f32 yaw, f32 pitch);
};

} // namespace vantrel
