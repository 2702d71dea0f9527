#pragma once

#include "base/vec.h"

#include <vector>

// Areas of interest: the cells of a cube-sphere grid at levels 0 to 24, each named by one key.
namespace vantrel::aoi {

u64 cell_id(DVec3 position, u8 level);
DVec3 cell_centre(u64 key);

// At most eight, fewer at the corners of the cube.
std::vector<u64> neighbors(u64 key);

// Breadth first from the centre's own cell, which is always there; at most 4096.
std::vector<u64> cells_in_radius(DVec3 centre, f64 radius_m, u8 level);

} // namespace vantrel::aoi
