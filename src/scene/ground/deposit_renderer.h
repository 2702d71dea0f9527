#pragma once

#include "scene/ground/stones.h"

namespace vantrel::deposits_render {

// As in deposits.glsl. The heights are those of a 3 x 3 grid over the square, above its middle, row by row.
struct Patch {
    Vec3 middle; // relative to the eye
    f32 half_side_m = 0;
    Vec3 first;
    f32 kind = 0;
    Vec3 second;
    f32 share = 0; // of the deposit that is left
    std::array<f32, 9> heights_m{};
    f32 seed = 0;
};

// The ground that a building takes up.
struct Plot {
    DVec3 centre;
    f64 radius_m = 0;
};

// Each deposit as a patch of other ground, strewn with what it yields. Both dwindle as it is worked.
struct DepositRenderer {
    void update(const Frame& frame);
    // Straight after the globe: the patches cover whatever is drawn before them.
    void draw(gpu::Pass& pass, const GlobeRenderer& globe) const;

    gpu::List<Patch> patches{"deposits"};
    Stones stones;
    std::vector<Plot> plots; // on the deposit being strewn
    gpu::Pipeline pipeline = gpu::make_pipeline({.shader = "scene/ground/deposits.glsl",
                                                 .instance = {4, 4, 4, 3, 3, 3, 1},
                                                 .blend = gpu::Blend::Alpha,
                                                 .depth = gpu::Depth::Test});
};

} // namespace vantrel::deposits_render
