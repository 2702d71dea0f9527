#pragma once

#include "base/vec.h"
#include "vocabulary/indices.h"

namespace vantrel {
struct Simulation;
}

// Walls and fittings, which only a driven robot meets. Both give the place it is pushed to.
namespace vantrel::simulation {

DVec3 keep_in_cabin(const Simulation& sim, DVec3 place);
DVec3 keep_in_halls(const Simulation& sim, DVec3 place);

// The nearest building with a door in line with the place. A driven robot may enter that building's footprint.
BuildingIndex doorway_at(const Simulation& sim, DVec3 place);

} // namespace vantrel::simulation
