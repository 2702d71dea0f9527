#include "scene/sky/sky_renderer.h"

namespace vantrel::sky {
namespace {

// As in sky.glsl.
struct SkyBlock {
    Vec4 sun, phobos, deimos, dip_ground;
};

Vec4 packed(const SkyBody& body) { return with_w(body.direction, body.angular_radius); }

} // namespace

void SkyRenderer::update(const SkyParams& params, const OrbitCamera& camera) {
    const Vec4 dip_ground{params.horizon_dip, f32(PLANET_RADIUS_M + camera.ground_m)};
    gpu::write_block(block, SkyBlock{packed(params.sun), packed(params.phobos), packed(params.deimos), dip_ground});
}

void SkyRenderer::draw(gpu::Pass& pass) const {
    gpu::bind(pass, 3, block);
    gpu::draw(pass, pipeline, {.elements = gpu::Range{0, 6}});
}

} // namespace vantrel::sky
