#pragma once

#include "base/vec.h"

#include <array>

namespace vantrel::globe {

// How the ground is to be shaded.
struct GroundLook {
    u64 seed = 0;
    f64 grid_turn = 0, grid_texel_m = 1; // of the terrain
    f32 slope_level = 0;                 // of the slope map, beyond that of the colour map
    u8 level = 0;                        // 0 full, 1 light, 2 minimal
    f32 detail = 1;                      // the cheaper levels do without it far out
    bool relief = true, tones = true;
};

// As in ground.glsl.
struct GroundBlock {
    struct Octave {
        Vec4 turn_shift; // from the chart to its tile
        Vec4 look;
    };

    Vec4 cap_offset;
    std::array<Vec4, 3> chart_axes;
    Vec4 chart_eye_radius;
    Vec4 eye_place_grid;
    Vec4 switches;
    std::array<Vec4, 2> patches;
    std::array<Octave, 13> octaves;
};

// All planet-sized numbers are dealt with here: the shader adds small ones to where the eye is in each pattern.
GroundBlock ground_block(DVec3 eye, DVec3 cap_origin, const GroundLook& look);

inline constexpr f64 PATCH_TILE_M = 768;

} // namespace vantrel::globe
