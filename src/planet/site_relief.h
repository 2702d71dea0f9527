#pragma once

#include "base/vec.h"

namespace vantrel {

struct Terrain;

struct SiteRelief {
    f64 relief_m = 0.0;    // highest minus lowest sample
    f64 slope = 0.0;       // steepest rise over run
    f64 tolerance_m = 0.0; // the relief that a site of this size can bear
};

struct HeightSpan {
    f64 lowest = 0.0;
    f64 highest = 0.0;
};

namespace terrain {

// How uneven the ground is at the centre and sixteen points around it.
SiteRelief site_relief(DVec3 centre, f64 radius_m, const Terrain& terrain);

// The ground heights met at the centre and eight points around it.
HeightSpan ring_height_span(DVec3 centre, f64 radius_m, f64 planet_radius_m, const Terrain& terrain);

} // namespace terrain
} // namespace vantrel
