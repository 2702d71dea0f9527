#pragma once

#include "app/window.h"
#include "scene/overlays/menu_renderer.h"
#include "scene/scene.h"

#include <filesystem>
#include <future>
#include <optional>

namespace vantrel {

// A screenshot that a thread is writing.
struct PictureInPassing {
    std::filesystem::path path;
    bool announced = true, in_game = true;
    std::future<Status> written;
};

// The window and all that lives on its GPU.
struct Display {
    Display(std::unique_ptr<Window> opened, f32 render_scale, const SceneSwitches& switches);

    std::unique_ptr<Window> window;
    gpu::GpuContext gpu;
    Scene scene;
    MenuRenderer menu;
    std::optional<PictureInPassing> picture_in_passing;
};

} // namespace vantrel
