#pragma once

#include "app/window_event.h"
#include "scene/camera/camera_drag.h"

namespace vantrel {

// What the player looks at, and through how large a window.
struct ViewState {
    f32 aspect() const { return f32(viewport.width) / f32(viewport.height); }
    f32 ui_scale() const {
        return forced_ui_scale ? *forced_ui_scale
                               : (1 + 0.25f * (clamp(scale_factor, 1.0f, 3.0f) - 1)) * (touch_ui ? 1.4f : 1);
    }

    ViewMode mode = ViewMode::Orbit;
    OrbitCamera camera;
    CameraDrag pan;
    PixelSize viewport{1280, 800}; // neither side is ever 0
    f32 scale_factor = 1;
    std::optional<f32> forced_ui_scale; // for a capture
    bool touch_ui = false;
};

} // namespace vantrel
