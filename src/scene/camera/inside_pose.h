#pragma once

#include "models/solids/placed_body.h"
#include "scene/camera/view_pose.h"

namespace vantrel {

// From a clear spot at the back of a building's hall toward its equipment. The turn picks one of the doors to face;
// without a step back, the viewer stands three quarters of the way to the rear wall, or where the view is
// less blocked.
ViewPose pose_inside_building(const SpecTable& specs, const StandingBuilding& building, const Terrain& terrain,
                              f64 turn_degrees = 0, f64 step_back_m = 0, bool print = false);

} // namespace vantrel
