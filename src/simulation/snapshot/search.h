#pragma once

#include "simulation/snapshot/snapshot.h"

namespace vantrel {

// The first of the nearest that are closer than the reach; without a side, of either.
BuildingIndex nearest_building(const SimSnapshot& snapshot, DVec3 place, f64 reach_m, std::optional<Side> side);

} // namespace vantrel
