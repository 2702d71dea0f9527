#pragma once

#include "app/window_event.h"
#include "base/result.h"
#include "gpu/context.h"

#include <functional>
#include <memory>

struct SDL_Window;

namespace vantrel {

// The game's window with its OpenGL context. It must outlive every object of the GPU.
class Window {
public:
    static Result<std::unique_ptr<Window>> open(WindowMode mode);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    PixelSize size() const;
    // The system reports the pointer in units of its own.
    f32 pixels_per_unit() const;
    // The next of the events that have happened; never waits longer than it is told.
    std::optional<WindowEvent> next_event(u32 wait_ms = 0);
    // Hears what the system waits for while it happens, which is told here alone: event::SessionEnds.
    void hear_at_once(std::function<void(const WindowEvent&)> hear);
    bool has_focus() const;
    // Between two pictures of the screen that it is on.
    f64 screen_period_s() const;
    void set_vsync(bool on);
    // A grabbed pointer is hidden and reports only its motion. Other windows get it back while they have the focus.
    void set_cursor_grab(bool on);
    void present(const gpu::GpuContext& context);

private:
    Window() = default;

    SDL_Window* window_ = nullptr;
    std::function<void(const WindowEvent&)> hear_at_once_;
    void* context_ = nullptr;
    std::optional<bool> vsync_;
    bool grabbed_ = false;
};

} // namespace vantrel
