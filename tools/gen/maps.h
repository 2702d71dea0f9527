#pragma once

#include "landscape.h"

namespace vantrel::gen {

// Works the relief into the colours: crests pale, hollows and cliffs dark, and a soft light from the north-west.
void shade_colours(Landscape& land);

// Both start at longitude 0.
Grey16Image elevation_map(const Landscape& land);
RgbImage ramp_map(const Landscape& land);

// Raw texels, since they hardly compress and every start wants them at once.
std::vector<u8> relief_tiles();
std::vector<u8> relief_heights();

} // namespace vantrel::gen
