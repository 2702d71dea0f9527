#pragma once

#include "gpu/pass.h"
#include "models/mesh/mesh.h"

namespace vantrel {

// Meshes on the GPU, one after the other.
struct Model {
    Model(std::string_view label, const Mesh& mesh)
        : vertices(gpu::make_buffer(label, mesh.vertices)), indices(gpu::make_buffer(label, mesh.indices)) {}

    void draw(gpu::Pass& pass, const gpu::Pipeline& pipeline, const gpu::Buffer& instances,
              std::optional<gpu::Range> part = {}, std::optional<gpu::Range> which = {}) const {
        gpu::draw(pass, pipeline, {&vertices, &indices, &instances, part, which});
    }

    gpu::Buffer vertices, indices;
};

// Gives where the part's indices lie in the whole.
gpu::Range join(Mesh& whole, const Mesh& part);

// For a Model whose instances are made of Vec4 alone.
template <class Instance>
gpu::PipelineDesc model_pipeline(std::string_view shader, gpu::Blend blend = gpu::Blend::Replace,
                                 std::string_view defines = {}) {
    return {.shader = shader,
            .defines = std::string(defines),
            .vertex = {3, 3, 3, 4},
            .instance = std::vector<u8>(sizeof(Instance) / sizeof(Vec4), 4),
            .blend = blend,
            .depth = blend == gpu::Blend::Replace ? gpu::Depth::Write : gpu::Depth::Test};
}

// For gpu::draw_quads with the same instances.
template <class Instance>
gpu::PipelineDesc decal_pipeline(std::string_view shader) {
    gpu::PipelineDesc desc = model_pipeline<Instance>(shader, gpu::Blend::Premultiplied);
    desc.vertex.clear();
    return desc;
}

} // namespace vantrel
