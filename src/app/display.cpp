#include "app/display.h"

namespace vantrel {
namespace {

// Shown at once, since the first shaders take a moment to build.
gpu::GpuContext black_picture(Window& window, f32 render_scale) {
    gpu::GpuContext context(window.size().width, window.size().height, render_scale);
    gpu::begin_pass(context.frame.target, Vec4{0, 0, 0, 1});
    window.present(context);
    return context;
}

} // namespace

Display::Display(std::unique_ptr<Window> opened, f32 render_scale, const SceneSwitches& switches)
    : window(std::move(opened)), gpu(black_picture(*window, render_scale)), scene(switches) {}

} // namespace vantrel
