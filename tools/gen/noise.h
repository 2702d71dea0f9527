#pragma once

#include "base/vec.h"
#include "lanes.h"

namespace vantrel::gen {

// Four unrelated gradient noises with features one unit wide, each about 0.3 in root mean square.
Lanes noise(Vec3 point);

} // namespace vantrel::gen
