#pragma once

#include "base/types.h"

#include <string_view>
#include <vector>

namespace vantrel {

struct Terrain;

struct TerrainProbe {
    f64 lon_deg = 0.0;
    f64 lat_deg = 0.0;
    f64 value = 0.0; // metres, or a slope as rise over run
    std::string_view label;
};

namespace terrain {

// The highest, the deepest and the steepest place between 70 N and 70 S; none on flat terrain.
std::vector<TerrainProbe> extreme_probes(const Terrain& terrain);

// Writes the extreme probes to standard error.
void print_probes(const Terrain& terrain);

} // namespace terrain
} // namespace vantrel
