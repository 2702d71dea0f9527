#pragma once

#include "base/vec.h"

namespace vantrel {

// What the inspection stand draws over its subject, besides the solids.
struct StandLayers {
    bool bounds = false, ports = false, navigation = false, fixtures = false;
    DVec3 position; // of the subject, which faces along the first tangent
    f64 ground_m = 0;
    Vec3 low, high; // the corners of its box
};

} // namespace vantrel
