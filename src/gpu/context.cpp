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

void make_targets(GpuContext& context) {
    const f32 scale = context.render_scale < FULL_RENDER_SCALE ? context.render_scale : 1;
    const auto scaled = [scale](u32 side) { return max(saturate_cast<u32>(std::round(f32(side) * scale)), 1u); };
    const u32 width = scaled(context.width), height = scaled(context.height);
    context.world = make_render_target("msaa-color", width, height, context.sample_count, true);
    context.frame = make_render_target("frame", context.width, context.height, 1, false);
    context.scaled.reset();
    if (scale < 1) context.scaled = make_render_target("scene-color", width, height, 1, false);
}

} // namespace

GpuContext::GpuContext(u32 first_width, u32 first_height, f32 scale, u32 samples)
    : render_scale(clamp(scale, MIN_RENDER_SCALE, 1.0f)), sample_count(min(samples, max_samples())) {
    resize(*this, max(first_width, 1u), max(first_height, 1u));
}

void resize(GpuContext& context, u32 width, u32 height) {
    if (width == 0 || height == 0) return;
    context.width = min(width, max_texture_side());
    context.height = min(height, max_texture_side());
    make_targets(context);
}

void set_render_scale(GpuContext& context, f32 scale) {
    scale = clamp(scale, MIN_RENDER_SCALE, 1.0f);
    if (std::abs(scale - context.render_scale) < 0.001f) return;
    context.render_scale = scale;
    make_targets(context);
    log::info("qorv::gpu", "Масштаб рендера сцены: x{:.2f} ({}x{})", scale, context.world.target.width,
              context.world.target.height);
}

Pass begin_world_pass(const GpuContext& context, Vec4 clear_colour) {
    return begin_pass(context.world.target, clear_colour);
}

Pass begin_ui_pass(const GpuContext& context) {
    if (context.scaled) copy(context.world.target, context.scaled->target);
    copy(context.scaled ? context.scaled->target : context.world.target, context.frame.target);
    return begin_pass(context.frame.target);
}

} // namespace vantrel::gpu
