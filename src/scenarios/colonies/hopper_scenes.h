#pragma once

#include "base/sphere.h"

namespace vantrel::scenario {

// Where the scene "fly" has its second pad. The first stands on the world's start point.
inline DVec3 far_pad_of(DVec3 home_pad) { return point_beside(home_pad, 200'000, 0); }

} // namespace vantrel::scenario
