#pragma once

#include "planet/scatter.h"
#include "scene/ground/stones.h"

namespace vantrel {

struct Terrain;

struct RockShadowCaster {
    DVec3 dir;
    f64 ground_m = 0;
    f32 radius_m = 0;
    f32 height_m = 0;
};

// The boulders to draw: what is asked of `collect_rocks`, and the lists that it fills.
struct RockScan {
    DVec3 origin; // subtracted from every position
    usize capacity = 0;
    std::vector<Clearing> clearings;
    DVec3 shadow_reference;
    f64 shadow_distance_m = 0;
    std::vector<Rock> rocks;
    std::vector<RockInstance> instances;
    std::vector<RockShadowCaster> casters;
};

namespace scatter {

void collect_rocks(u64 seed, DVec3 centre, f64 radius_rad, const Terrain& terrain, RockScan& scan);

} // namespace scatter
} // namespace vantrel
