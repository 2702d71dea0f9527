#pragma once

#include "models/collision_part.h"

#include <vector>

// Lengths here are in robot-part units: the robot mesh scaled so that its largest extent is 2.
namespace vantrel::mesh {

struct RobotSize {
    f64 scale = 0; // from robot mesh units to metres
    f64 reach = 0; // how far the legs stand out sideways
};

std::vector<CollisionPart> robot_parts();
RobotSize robot_scale_and_reach();
f32 robot_height();
// The size at which a robot is drawn, so that it is as large as its parts.
f32 robot_metres_per_unit();

} // namespace vantrel::mesh
