#include "app/window.h"
#include "base/log.h"
#include "gpu/gl.h"

#include <gtest/gtest.h>

namespace vantrel {
namespace {

TEST(Gpu, TheWorldReachesTheFrameAsSrgbAtAnyRenderScale) {
    const auto window = Window::open(WindowMode::Hidden);
    ASSERT_TRUE(window) << to_string(window.error());
    gpu::GpuContext context(64, 40);
    for (const f32 scale : {1.0f, 0.5f, 0.0f}) {
        gpu::set_render_scale(context, scale);
        gpu::resize(context, 0, 600);
        gpu::begin_world_pass(context, {0.2158f, 0, 1, 1});
        gpu::begin_ui_pass(context);
        const std::vector<u8> texels = gpu::read_back(context.frame.colour);
        ASSERT_EQ(texels.size(), 64u * 40 * 4);
        EXPECT_NEAR(texels[texels.size() - 4], 128, 1) << scale;
        (*window)->present(context);
    }
}

TEST(Gpu, OverlaysFindTheSettingsThatOpenGlBeginsWith) {
    const auto window = Window::open(WindowMode::Hidden);
    ASSERT_TRUE(window) << to_string(window.error());
    constexpr GLenum NAMES[] = {GL_CLIP_ORIGIN, GL_CLIP_DEPTH_MODE, GL_FRAMEBUFFER_SRGB, GL_READ_FRAMEBUFFER_BINDING,
                                GL_DRAW_FRAMEBUFFER_BINDING};
    const auto settings = [&] {
        std::vector<GLint> values;
        for (const GLenum name : NAMES) gpu::gl.GetIntegerv(name, &values.emplace_back());
        return values;
    };
    const std::vector<GLint> first = settings();
    const gpu::GpuContext context(64, 40);
    gpu::begin_world_pass(context, {});
    gpu::begin_ui_pass(context);
    EXPECT_NE(settings(), first);
    gpu::copy_to_window(context.frame.target, 64, 40);
    EXPECT_EQ(settings(), first);
}

TEST(Gpu, TargetsThatTheCardRefusesLeaveTheOldOnesInPlace) {
    const auto window = Window::open(WindowMode::Hidden);
    ASSERT_TRUE(window) << to_string(window.error());
    gpu::GpuContext context(64, 40);
    ASSERT_TRUE(gpu::check_device());
    gpu::gl.CheckFramebufferStatus = [](GLenum) -> GLenum { return GL_FRAMEBUFFER_UNSUPPORTED; };
    const log::Capture lines;
    gpu::resize(context, 128, 80);
    EXPECT_TRUE(lines.contains("refuses a render target"));
    EXPECT_EQ(gpu::read_back(context.frame.colour).size(), 64u * 40 * 4);

    const gpu::GpuContext first(64, 40);
    EXPECT_FALSE(gpu::check_device());
}

} // namespace
} // namespace vantrel
