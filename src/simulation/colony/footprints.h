#pragma once

#include "base/vec.h"

#include <span>

// What buildings and landed hoppers are to a walking robot.
namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

// Makes the building obstacles and the hoppers' leg obstacles anew.
void rebuild_footprints(Simulation& sim);

// Joins the start and building obstacles into the list that movement reads. Robots refill their
// caches: those near one of the `changed` places or, when none is given, all.
void join_obstacles(Simulation& sim, std::span<const DVec3> changed = {});

} // namespace vantrel::simulation
