#pragma once

#include "gpu/pass.h"
#include "ui/menu_batch.h"

namespace vantrel {

// The whole interface in one draw, the last of a frame.
struct MenuRenderer {
    void upload(const MenuBatch& batch) {
        gpu::write(instances, std::span(batch.instances).first(min(batch.instances.size(), MenuBatch::CAPACITY)));
    }
    void draw(gpu::Pass& pass) const { gpu::draw_quads(pass, pipeline, instances); }

    gpu::Buffer instances = gpu::make_buffer("menu-inst");
    gpu::Pipeline pipeline = gpu::make_pipeline({.shader = "scene/overlays/rect.glsl",
                                                 .instance = {4, 4},
                                                 .blend = gpu::Blend::Alpha,
                                                 .depth = gpu::Depth::Ignore});
};

} // namespace vantrel
