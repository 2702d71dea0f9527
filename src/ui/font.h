#pragma once

#include "base/types.h"

#include <span>

// The one font of the interface: capitals of 5 x 7 pixels.
namespace vantrel::menu {

inline constexpr u32 GLYPH_WIDTH = 5, GLYPH_HEIGHT = 7, GLYPH_ADVANCE = 6;

// One byte per row, the top row lowest. A character that the font lacks gets a box.
u64 glyph_5x7(char32_t character);
bool has_glyph(char32_t character);

// The lit pixels of a glyph, joined into a third as many rectangles.
struct Stroke {
    u8 left = 0, top = 0, right = 0, bottom = 0;
};
std::span<const Stroke> strokes_of(char32_t character);

constexpr bool is_lit(u64 glyph, u32 column, u32 row) { return (glyph >> 8 * row & 0x10u >> column) != 0; }

} // namespace vantrel::menu
