#include "app/window.h"

#define SDL_MAIN_HANDLED
#include <SDL.h>

namespace vantrel {
namespace {

std::optional<WindowEvent> translate(const SDL_WindowEvent& change, const Window& window) {
    switch (change.event) {
    case SDL_WINDOWEVENT_MINIMIZED: return event::Minimised{};
    case SDL_WINDOWEVENT_MAXIMIZED:
    case SDL_WINDOWEVENT_RESTORED: return event::Restored{};
    case SDL_WINDOWEVENT_SIZE_CHANGED: return event::Resized{window.size(), window.pixels_per_unit()};
    default: return std::nullopt;
    }
}

std::optional<WindowEvent> translate(const SDL_Event& raw, const Window& window) {
    switch (raw.type) {
    case SDL_QUIT: return event::CloseRequested{};
    case SDL_WINDOWEVENT: return translate(raw.window, window);
    default: return std::nullopt;
    }
}

} // namespace

std::optional<WindowEvent> Window::next_event(u32 wait_ms) {
    if (wait_ms > 0) SDL_WaitEventTimeout(nullptr, int(wait_ms));
    for (SDL_Event raw; SDL_PollEvent(&raw);)
        if (auto known = translate(raw, *this)) return known;
    return std::nullopt;
}

} // namespace vantrel
