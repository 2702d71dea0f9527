#include "app/frame/frame_clock.h"
#include "app/window.h"

#define SDL_MAIN_HANDLED
#include <SDL.h>
#ifdef _WIN32
#include <SDL_syswm.h>
#endif

namespace vantrel {
namespace {

std::optional<WindowEvent> translate(const SDL_WindowEvent& change, const Window& window) {
    switch (change.event) {
    case SDL_WINDOWEVENT_MINIMIZED: return event::Minimised{};
    case SDL_WINDOWEVENT_MAXIMIZED:
    case SDL_WINDOWEVENT_RESTORED: return event::Restored{};
    case SDL_WINDOWEVENT_FOCUS_LOST: return event::FocusLost{};
    case SDL_WINDOWEVENT_SIZE_CHANGED: return event::Resized{window.size(), window.pixels_per_unit()};
    default: return std::nullopt;
    }
}

std::optional<WindowEvent> translate(const SDL_KeyboardEvent& key) {
    using enum KeyCode;
    // clang-format off
    constexpr std::pair<SDL_Scancode, KeyCode> KEYS[] = {
        {SDL_SCANCODE_PRINTSCREEN, PrintScreen}, {SDL_SCANCODE_F2, F2}, {SDL_SCANCODE_F12, F12},
        {SDL_SCANCODE_ESCAPE, Escape}, {SDL_SCANCODE_RETURN, Enter}, {SDL_SCANCODE_KP_ENTER, Enter},
        {SDL_SCANCODE_BACKSPACE, Backspace}, {SDL_SCANCODE_SPACE, Space}, {SDL_SCANCODE_LSHIFT, Shift},
        {SDL_SCANCODE_RSHIFT, Shift}, {SDL_SCANCODE_LCTRL, Control}, {SDL_SCANCODE_RCTRL, Control},
        {SDL_SCANCODE_UP, Up}, {SDL_SCANCODE_DOWN, Down}, {SDL_SCANCODE_LEFT, Left},
        {SDL_SCANCODE_RIGHT, Right}, {SDL_SCANCODE_1, Digit1}, {SDL_SCANCODE_KP_1, Digit1},
        {SDL_SCANCODE_2, Digit2}, {SDL_SCANCODE_KP_2, Digit2}, {SDL_SCANCODE_3, Digit3},
        {SDL_SCANCODE_KP_3, Digit3}, {SDL_SCANCODE_4, Digit4}, {SDL_SCANCODE_KP_4, Digit4},
        {SDL_SCANCODE_5, Digit5}, {SDL_SCANCODE_KP_5, Digit5}, {SDL_SCANCODE_A, A},
        {SDL_SCANCODE_B, B}, {SDL_SCANCODE_C, C}, {SDL_SCANCODE_D, D},
        {SDL_SCANCODE_E, E}, {SDL_SCANCODE_F, F}, {SDL_SCANCODE_H, H},
        {SDL_SCANCODE_L, L}, {SDL_SCANCODE_P, P}, {SDL_SCANCODE_Q, Q},
        {SDL_SCANCODE_R, R}, {SDL_SCANCODE_S, S}, {SDL_SCANCODE_T, T},
        {SDL_SCANCODE_W, W},
    };
    // clang-format on
    // AltGr counts as Control and Alt on Windows.
    if (key.keysym.scancode == SDL_SCANCODE_V && (key.keysym.mod & KMOD_CTRL) && !(key.keysym.mod & KMOD_ALT))
        return event::Key{Paste, key.state == SDL_PRESSED, key.repeat != 0};
    for (const auto& [scancode, code] : KEYS)
        if (scancode == key.keysym.scancode) return event::Key{code, key.state == SDL_PRESSED, key.repeat != 0};
    // With Alt or the system key, the player speaks to the desktop.
    if (key.keysym.mod & (KMOD_ALT | KMOD_GUI)) return std::nullopt;
    return event::Key{Other, key.state == SDL_PRESSED, key.repeat != 0};
}

// SDL counts whole milliseconds. What is given is never later than the event, so it cannot seem to follow a picture
// that the player had not seen.
f64 time_of(u32 sdl_ms) {
    const f64 now_s = steady_seconds();
    return now_s - f64(SDL_GetTicks() - sdl_ms + 1) / 1000;
}

Vec2 pixel_of(const auto& mouse, const Window& window) {
    return Vec2{f32(mouse.x), f32(mouse.y)} * window.pixels_per_unit();
}

std::optional<WindowEvent> translate(const SDL_MouseButtonEvent& mouse, const Window& window) {
    if (mouse.button != SDL_BUTTON_LEFT && mouse.button != SDL_BUTTON_RIGHT) return std::nullopt;
    const auto which = mouse.button == SDL_BUTTON_LEFT ? event::MouseButton::Primary : event::MouseButton::Secondary;
    return event::MouseButton{which, mouse.state == SDL_PRESSED, pixel_of(mouse, window), time_of(mouse.timestamp)};
}

// The fingers on a touchpad are no places on the screen.
std::optional<WindowEvent> translate(const SDL_TouchFingerEvent& finger, event::Touch::Phase phase, PixelSize size) {
    if (SDL_GetTouchDeviceType(finger.touchId) != SDL_TOUCH_DEVICE_DIRECT) return std::nullopt;
    const Vec2 pixel{finger.x * f32(size.width), finger.y * f32(size.height)};
    return event::Touch{phase, u64(finger.fingerId), pixel, time_of(finger.timestamp)};
}

std::optional<WindowEvent> translate(const SDL_Event& raw, const Window& window) {
    switch (raw.type) {
    case SDL_QUIT: return event::CloseRequested{};
    case SDL_WINDOWEVENT: return translate(raw.window, window);
    case SDL_KEYDOWN:
    case SDL_KEYUP: return translate(raw.key);
    case SDL_TEXTINPUT: return event::Text{raw.text.text};
    case SDL_MOUSEMOTION:
        return event::CursorMoved{pixel_of(raw.motion, window), {f32(raw.motion.xrel), f32(raw.motion.yrel)}};
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: return translate(raw.button, window);
    case SDL_MOUSEWHEEL: return event::Wheel{raw.wheel.preciseY};
    case SDL_FINGERDOWN: return translate(raw.tfinger, event::Touch::Started, window.size());
    case SDL_FINGERMOTION: return translate(raw.tfinger, event::Touch::Moved, window.size());
    case SDL_FINGERUP: return translate(raw.tfinger, event::Touch::Ended, window.size());
    default: return std::nullopt;
    }
}

#ifdef _WIN32
// SDL passes the question whether the session may end to nobody else.
int SDLCALL hear_system_message(void* hear, SDL_Event* raw) {
    if (raw->type != SDL_SYSWMEVENT) return 1;
    if (raw->syswm.msg->msg.win.msg == WM_QUERYENDSESSION)
        (*static_cast<std::function<void(const WindowEvent&)>*>(hear))(event::SessionEnds{});
    return 0;
}
#endif

} // namespace

void Window::hear_at_once(std::function<void(const WindowEvent&)> hear) {
    hear_at_once_ = std::move(hear);
#ifdef _WIN32
    SDL_SetEventFilter(hear_system_message, &hear_at_once_);
    SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
#endif
}

std::optional<WindowEvent> Window::next_event(u32 wait_ms) {
    if (wait_ms > 0) SDL_WaitEventTimeout(nullptr, int(wait_ms));
    for (SDL_Event raw; SDL_PollEvent(&raw);)
        if (auto known = translate(raw, *this)) return known;
    return std::nullopt;
}

} // namespace vantrel
