#pragma once

#include "planet/image.h"
#include "planet/terrain.h"
#include "planet/world_params.h"

namespace vantrel {

namespace terrain {

// Exaggerates raw elevations and puts the datum at `spawn_dir`. The grid must not be empty.
Terrain from_grid(DVec3 spawn_dir, TerrainGrid grid, u64 seed, const TerrainShaping& shaping);

// The same from an image that shows elevation in the colours of the relief ramp.
Terrain from_color_relief(DVec3 spawn_dir, const RgbImage& image, u64 seed, const TerrainShaping& shaping);

// All that tells two worlds on the same grid apart.
void set_start(Terrain& terrain, DVec3 spawn_dir, u64 seed);

// The mean of every 3 x 3 neighbourhood.
TerrainGrid smooth_grid(const TerrainGrid& grid);

} // namespace terrain
} // namespace vantrel
