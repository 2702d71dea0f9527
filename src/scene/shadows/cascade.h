#pragma once

#include "scene/camera/view.h"

namespace vantrel {

inline constexpr u32 SHADOW_MAP_SIDE = 2048;

// The box of the world that one layer of the shadow map sees, looking along the sunlight.
struct Cascade {
    DVec3 centre; // metres from the planet's centre
    DVec3 sun{0, 0, 1};
    f32 extent_m = 1, depth_m = 1;

    f32 texel_m() const { return extent_m / SHADOW_MAP_SIDE; }
};

// The wanted box, moved by less than a texel onto the grid of the one before, so that shadow edges do not crawl.
Cascade snapped(Cascade wanted, const Cascade& before);

// From positions relative to the eye to x and y in -1..1 and depth in 0..1.
Mat4 light_matrix(const Cascade& cascade, DVec3 eye);

} // namespace vantrel
