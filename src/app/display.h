#pragma once

#include "app/window.h"
#include "scene/overlays/menu_renderer.h"
#include "scene/scene.h"

#include <future>

namespace vantrel {

// The window and all that lives on its GPU.
struct Display {
    Display(std::unique_ptr<Window> opened, f32 render_scale, const SceneSwitches& switches);

    std::unique_ptr<Window> window;
    gpu::GpuContext gpu;
    Scene scene;
    MenuRenderer menu;
    std::future<void> picture_in_passing; // being written
};

} // namespace vantrel
