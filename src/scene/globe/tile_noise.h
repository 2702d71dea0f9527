#pragma once

#include "base/vec.h"

// Noise over a square that repeats without a seam. Places are fractions of its side.
namespace vantrel::globe {

inline constexpr u32 TILE_TEXELS = 1024;

// About -1 to 1, with `cells` hills and dips along the side.
f32 tile_noise(Vec2 place, i32 cells, u32 salt);

// The sum of octaves, each twice as fine as the one before and `gain` times as high.
f32 rough_noise(Vec2 place, i32 cells, i32 octaves, f32 gain, u32 salt);

// A place pushed aside by up to about `reach`, which bends what is straight and hides the noise's grid.
Vec2 warped(Vec2 place, i32 cells, f32 reach, u32 salt);

// The square broken into `cells` x `cells` uneven plates.
struct Plate {
    Vec2 offset; // from its middle, in cells
    f32 to_edge = 0;
    u32 chance = 0; // the same all over it
};
Plate plate_at(Vec2 place, i32 cells, u32 salt);

// The byte for a value from -1 to 1.
inline u8 signed_byte(f32 value) { return u8(128 + 127.49f * clamp(value, -1.0f, 1.0f)); }

} // namespace vantrel::globe
