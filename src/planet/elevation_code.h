#pragma once

#include "base/scalar.h"

// How the 16-bit samples of "mars_dem.png" stand for -9,000 to +22,000 metres.
namespace vantrel::elevation_code {

inline constexpr f32 LOWEST_M = -9000.0f;
inline constexpr f32 STEP_M = 31000.0f / 65535.0f;

constexpr f32 metres_of(u16 sample) { return static_cast<f32>(sample) * STEP_M + LOWEST_M; }
constexpr u16 sample_of(f32 metres) { return saturate_cast<u16>((metres - LOWEST_M) / STEP_M + 0.5f); }

} // namespace vantrel::elevation_code
