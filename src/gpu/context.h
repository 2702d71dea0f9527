#pragma once

#include "gpu/pass.h"

namespace vantrel::gpu {

struct RenderTarget {
    Texture colour, depth;
    Target target;
};

// The pictures that a frame is drawn into. The world is drawn at the render scale, at the full one with several samples
// per pixel, and ends up stretched over `frame`, where the interface is drawn on top at full resolution.
struct GpuContext {
    GpuContext(u32 width, u32 height, f32 render_scale = 1, u32 sample_count = 4);

    u32 width = 1, height = 1;
    f32 render_scale = 1;
    u32 sample_count = 1;
    RenderTarget world, frame;
};

// A side of zero, as a minimised window has, changes nothing. Neither does a size that the card refuses: that is
// logged.
void resize(GpuContext& context, u32 width, u32 height);
void set_render_scale(GpuContext& context, f32 scale);

Pass begin_world_pass(const GpuContext& context, Vec4 clear_colour);
// Brings the finished world into the frame and draws on from there.
Pass begin_ui_pass(const GpuContext& context);

} // namespace vantrel::gpu
