#pragma once

#include "base/vec.h"
#include "gpu/buffer.h"
#include "gpu/pipeline.h"
#include "gpu/texture.h"

#include <optional>

namespace vantrel::gpu {

// Where a pass draws. The textures must outlive it.
struct Target {
    Handle handle;
    u32 width = 0, height = 0;
};

// Either texture may be absent; the layer picks one of a depth array.
Target make_target(const Texture* colour, const Texture* depth, u32 layer = 0);

// Draws are carried out in the order of their calls, so a pass is no more than the proof that a target is set.
struct Pass {};

// Depth is cleared to 1; the colours stay unless a clear colour is given.
Pass begin_pass(const Target& target, std::optional<Vec4> clear_colour = {});

// What is bound stays until its slot is bound again.
void bind(Pass& pass, u32 slot, const Buffer& uniform_block);
void bind(Pass& pass, u32 slot, const Texture& texture, const Sampler& sampler);

struct Range {
    u32 first = 0, count = 0;
};

// An absent range means all that its buffer holds; without an instance buffer, one instance.
struct Draw {
    const Buffer* vertices = nullptr;
    const Buffer* indices = nullptr;
    const Buffer* instances = nullptr;
    std::optional<Range> elements; // of the indices, or of the vertices when there are none
    std::optional<Range> instance_range;
};

void draw(Pass& pass, const Pipeline& pipeline, const Draw& what);

// Six vertices per instance, which the shader places by gl_VertexID.
inline void draw_quads(Pass& pass, const Pipeline& pipeline, const Buffer& instances) {
    draw(pass, pipeline, {.instances = &instances, .elements = Range{0, 6}});
}

// Averages the samples of a target of the same size, or stretches one without samples.
void copy(const Target& from, const Target& to);
// The window counts its rows from the bottom. Afterwards OpenGL's own settings hold until the next pass: overlays and
// recorders draw while the buffers are swapped, and know no others.
void copy_to_window(const Target& from, u32 width, u32 height);

} // namespace vantrel::gpu
