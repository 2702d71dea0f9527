#pragma once

#include "gpu/pass.h"

namespace vantrel {

// Records made of Vec4 alone, each of which a shader turns into one or more translucent quads.
template <class Record>
struct Sprites : gpu::List<Record> {
    explicit Sprites(std::string_view shader, gpu::Depth depth = gpu::Depth::Test)
        : gpu::List<Record>(shader),
          pipeline(gpu::make_pipeline({.shader = shader,
                                       .instance = std::vector<u8>(sizeof(Record) / sizeof(Vec4), 4),
                                       .blend = gpu::Blend::Premultiplied,
                                       .depth = depth})) {}

    void draw(gpu::Pass& pass, gpu::Range quads = {0, 1}, std::optional<gpu::Range> records = {}) const {
        const gpu::Range vertices{6 * quads.first, 6 * quads.count};
        gpu::draw(pass, pipeline, {.instances = &this->buffer, .elements = vertices, .instance_range = records});
    }

    gpu::Pipeline pipeline;
};

} // namespace vantrel
