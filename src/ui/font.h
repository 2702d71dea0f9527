#pragma once

#include "base/types.h"

// The one font of the interface: capitals of 5 x 7 pixels.
namespace vantrel::menu {

inline constexpr u32 GLYPH_WIDTH = 5, GLYPH_HEIGHT = 7, GLYPH_ADVANCE = 6;

// One byte per row, the top row lowest. A character that the font lacks gets a box.
u64 glyph_5x7(char32_t character);

constexpr bool is_lit(u64 glyph, u32 column, u32 row) { return (glyph >> 8 * row & 0x10u >> column) != 0; }

} // namespace vantrel::menu
