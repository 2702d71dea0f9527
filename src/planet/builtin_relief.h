#pragma once

#include "base/result.h"
#include "planet/terrain.h"
#include "planet/world_params.h"

#include <memory>

namespace vantrel::terrain {

// The elevations of "mars_dem.png" in metres, before any shaping.
Result<TerrainGrid> load_elevation();

// The ground of a world that starts at `params.focus`: from "mars_dem.png", or else from "mars_mola.png".
Result<std::shared_ptr<const Terrain>> builtin_relief(const WorldParams& params);
// The same before it is shared.
Result<Terrain> build_builtin_relief(const WorldParams& params);

} // namespace vantrel::terrain
