#pragma once

#include "landscape.h"

namespace vantrel::gen {

// The planet in sunlight behind a white V.
RgbaImage draw_icon(const Landscape& land, usize size);

// A Windows icon file with the usual sizes.
Result<std::vector<u8>> icon_file(const Landscape& land);

} // namespace vantrel::gen
