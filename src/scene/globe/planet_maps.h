#pragma once

#include "gpu/texture.h"
#include "planet/image.h"

namespace vantrel {
struct TerrainGrid;
}

// Equirectangular maps of the whole planet.
namespace vantrel::globe {

// The built-in colours, which take a while to decode. Without "mars_color.jpg" the program ends.
RgbaImage read_colours();
// Evens out the picture's poles.
gpu::Texture make_colour_map(std::string_view label, RgbaImage picture);

// How the ground rises eastwards and northwards, texel for texel.
gpu::Texture make_slope_map(const TerrainGrid& grid);

} // namespace vantrel::globe
