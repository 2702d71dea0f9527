#pragma once

#include "scene/sky/sky_params.h"
#include "scene/sprites.h"

namespace vantrel::sky {

// As in stars.glsl.
struct Star {
    Vec4 direction, light;
};

// As in moons.glsl.
struct Moon {
    Vec4 body;
};

// The air and the sun, and the stars and moons that show through the air. Fills what nothing solid has been drawn on.
struct SkyRenderer {
    SkyRenderer();

    void update(const SkyParams& params, const OrbitCamera& camera, f64 mean_radius_m = PLANET_RADIUS_M);
    void draw(gpu::Pass& pass) const;

    gpu::Buffer block = gpu::make_buffer("sky-u");
    gpu::Pipeline backdrop = gpu::make_pipeline({.shader = "scene/sky/backdrop.glsl", .depth = gpu::Depth::Test});
    Sprites<Star> stars{"scene/sky/stars.glsl"};
    Sprites<Moon> moons{"scene/sky/moons.glsl"};
    bool starry = false; // by day the air outshines them
};

} // namespace vantrel::sky
