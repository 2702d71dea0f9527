#include "scene/globe/globe_renderer.h"

#include "scene/frame.h"
#include "scene/globe/planet_maps.h"

namespace vantrel {

GlobeRenderer::GlobeRenderer()
    : colour_map_(globe::load_colour_map()), map_sampler_(gpu::make_sampler({.repeat_u = true})),
      pipeline_(gpu::make_pipeline({.shader = "scene/globe/globe.glsl", .vertex = {3, 3, 2}})) {}

void GlobeRenderer::update(const Frame& frame) {
    cap_.update(frame.snapshot.terrain, globe::cap_view(frame.camera, frame.viewport.x / frame.viewport.y));
    gpu::write_block(block_, with_w(to_f32(cap_.mesh->origin - frame.view.eye), 0));
}

void GlobeRenderer::draw(gpu::Pass& pass) const {
    gpu::bind(pass, 3, block_);
    gpu::bind(pass, 1, colour_map_, map_sampler_);
    gpu::draw(pass, pipeline_, {.vertices = &cap_.vertices, .indices = &cap_.indices});
}

std::optional<f64> GlobeRenderer::visible_surface_height(DVec3 direction) const {
    return cap_.mesh ? globe::surface_height(*cap_.mesh, direction) : std::nullopt;
}

} // namespace vantrel
