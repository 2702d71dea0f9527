#include "gpu/context.h"

#include "base/log.h"

namespace vantrel::gpu {
namespace {

constexpr f32 MIN_RENDER_SCALE = 0.3f;
constexpr f32 FULL_RENDER_SCALE = 0.999f;

RenderTarget make_render_target(std::string_view label, u32 width, u32 height, u32 samples, bool with_depth) {
    RenderTarget result{make_texture(
        {.label = label, .format = Format::Rgba8Srgb, .width = width, .height = height, .samples = samples})};
    if (with_depth)
        result.depth = make_texture(
            {.label = "depth", .format = Format::Depth32, .width = width, .height = height, .samples = samples});
    result.target = make_target(&result.colour, with_depth ? &result.depth : nullptr);
    return result;
}

// Whoever lowers the render scale wants speed, and the stretching blurs the edges anyway.
void make_targets(GpuContext& context) {
    const bool full = context.render_scale >= FULL_RENDER_SCALE;
    const auto scaled = [&](u32 side) {
        return full ? side : max(saturate_cast<u32>(std::round(f32(side) * context.render_scale)), 1u);
    };
    context.world = make_render_target("world", scaled(context.width), scaled(context.height),
                                       full ? context.sample_count : 1, true);
    context.frame = make_render_target("frame", context.width, context.height, 1, false);
}

// The old targets stay unless the new ones work.
void remake(GpuContext& context, u32 width, u32 height, f32 scale) {
    GpuContext wanted(width, height, scale, context.sample_count);
    if (const Status made = check_device(); !made)
        return log::error("qorv::gpu", "no picture of {}x{}: {}", width, height, to_string(made.error()));
    context = std::move(wanted);
}

} // namespace

GpuContext::GpuContext(u32 wanted_width, u32 wanted_height, f32 scale, u32 samples)
    : width(clamp(wanted_width, 1u, max_texture_side())), height(clamp(wanted_height, 1u, max_texture_side())),
      render_scale(clamp(scale, MIN_RENDER_SCALE, 1.0f)), sample_count(min(samples, max_samples())) {
    make_targets(*this);
}

void resize(GpuContext& context, u32 width, u32 height) {
    if (width != 0 && height != 0) remake(context, width, height, context.render_scale);
}

void set_render_scale(GpuContext& context, f32 scale) {
    if (std::abs(clamp(scale, MIN_RENDER_SCALE, 1.0f) - context.render_scale) < 0.001f) return;
    remake(context, context.width, context.height, scale);
    log::info("qorv::gpu", "Масштаб рендера сцены: x{:.2f} ({}x{})", context.render_scale, context.world.target.width,
              context.world.target.height);
}

Pass begin_world_pass(const GpuContext& context, Vec4 clear_colour) {
    return begin_pass(context.world.target, clear_colour);
}

Pass begin_ui_pass(const GpuContext& context) {
    copy(context.world.target, context.frame.target);
    return begin_pass(context.frame.target);
}

} // namespace vantrel::gpu
