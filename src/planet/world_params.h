#pragma once

#include "base/vec.h"

namespace vantrel {

// How measured elevations become the heights that are played on.
struct TerrainShaping {
    f64 ve = 5.638053097345132;      // vertical exaggeration of local relief
    f64 ve_low = 1.8793510324483775; // vertical exaggeration of the trend
    f64 trend_km = 300.0;            // radius of the filter that separates the two
    f64 slope_max = 89.0;            // degrees; 89 or more is no limit
    f64 mola_lon = 0.5;              // longitude offset of the elevation image, in turns

    bool operator==(const TerrainShaping&) const = default;
};

// Everything that decides which world is built.
struct WorldParams {
    u64 seed = 42;
    DVec3 focus{0.3299265994965099, 0.25894239172604866, 0.907798037402518}; // 15 N, 20 E
    u64 per_side = 0; // robots per side; 0 is the ordinary start with one robot
    TerrainShaping shaping;
    bool pack = false; // take the relief from the planet map pack
};

} // namespace vantrel
