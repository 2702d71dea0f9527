#pragma once

#include "base/types.h"

#include <bit>

namespace vantrel {

struct Pcg {
    u64 state = 0;
};

constexpr u32 next_u32(Pcg& rng) {
    rng.state = rng.state * 0x5851f42d4c957f2d + 0x14057b7ef767814f;
    return std::rotr(static_cast<u32>((rng.state ^ rng.state >> 18) >> 27), static_cast<int>(rng.state >> 59));
}

// In [0, 1).
constexpr f32 next_fraction(Pcg& rng) { return static_cast<f32>(next_u32(rng) >> 8) * 0x1p-24f; }

constexpr Pcg world_rng(u64 seed) { return {seed ^ 0xc19cb9676d7ee262}; }

} // namespace vantrel
