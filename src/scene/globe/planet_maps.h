#pragma once

#include "gpu/texture.h"

namespace vantrel {
struct Terrain;
}

// Equirectangular maps of the whole planet.
namespace vantrel::globe {

// Without "mars_color.jpg" the program ends.
gpu::Texture load_colour_map();

// How the terrain's grid rises eastwards and northwards, texel for texel.
gpu::Texture make_slope_map(const Terrain& terrain);

} // namespace vantrel::globe
