#pragma once

#include "gpu/pass.h"
#include "scene/sky/sky_params.h"

namespace vantrel::sky {

// Stars, sun, moons and the air before them. Fills what nothing solid has been drawn on.
struct SkyRenderer {
    void update(const SkyParams& params, const OrbitCamera& camera);
    void draw(gpu::Pass& pass) const;

    gpu::Buffer block = gpu::make_buffer("sky-u");
    gpu::Pipeline pipeline = gpu::make_pipeline({.shader = "scene/sky/sky.glsl", .depth = gpu::Depth::Test});
};

} // namespace vantrel::sky
