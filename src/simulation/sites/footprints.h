#pragma once

#include "base/vec.h"

#include <span>

// What buildings and landed hoppers are to a walking robot.
namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

// Makes their obstacles anew. Robots then refill their caches: those near one of the `changed` places or, when none is
// given, all.
void rebuild_footprints(Simulation& sim, std::span<const DVec3> changed);

} // namespace vantrel::simulation
