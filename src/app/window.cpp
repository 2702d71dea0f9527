#include "app/window.h"

#include "base/env.h"
#include "base/log.h"
#include "planet/image.h"
#include "planet/texture.h"

#define SDL_MAIN_HANDLED
#include <SDL.h>

namespace vantrel {
namespace {

void ask_for_context() {
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 4);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 5);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    for (const SDL_GLattr channel : {SDL_GL_RED_SIZE, SDL_GL_GREEN_SIZE, SDL_GL_BLUE_SIZE})
        SDL_GL_SetAttribute(channel, 8);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
#ifndef NDEBUG
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_FLAGS, SDL_GL_CONTEXT_DEBUG_FLAG);
#endif
}

u32 flags_of(WindowMode mode) {
    const u32 hidden = mode == WindowMode::Hidden ? SDL_WINDOW_HIDDEN : 0;
    const u32 full = mode == WindowMode::FullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0;
    return SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI | hidden | full;
}

#ifdef _WIN32
constexpr bool PROGRAM_HAS_ICON = true;  // with a picture for each size, of which SDL gives the window the right ones
constexpr bool PLACED_BY_PICTURE = true; // under its title bar; elsewhere a window's place is that of its frame
#else
constexpr bool PROGRAM_HAS_ICON = false;
constexpr bool PLACED_BY_PICTURE = false;
#endif

struct Opening {
    SDL_Rect place;
    u32 flags;
};

// Where the screen has no room for the window and its title bar, it opens maximised. Restored, it then takes the room
// that there is.
Opening opening_of(WindowMode mode) {
    constexpr int WIDTH = 1280, HEIGHT = 800, TITLE_BAR = 40;
    const Opening usual{{SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, WIDTH, HEIGHT}, flags_of(mode)};
    SDL_Rect room{}; // beside the task bar
    if (mode != WindowMode::Windowed || SDL_GetDisplayUsableBounds(0, &room) != 0) return usual;
    if (room.w >= WIDTH && room.h >= HEIGHT + TITLE_BAR) return usual;
    if (PLACED_BY_PICTURE) room = {room.x, room.y + TITLE_BAR, room.w, room.h - TITLE_BAR};
    return {{room.x, room.y, min(room.w, WIDTH), min(room.h, HEIGHT)}, usual.flags | SDL_WINDOW_MAXIMIZED};
}

void set_icon(SDL_Window* window) {
    auto icon = image::decode_rgba(texture::embedded_asset("window_icon_64.png").value_or(std::span<const u8>{}));
    if (!icon) return log::warn("qorv", "иконка окна не читается: {}", to_string(icon.error()));
    const int width = int(icon->width), height = int(icon->height);
    SDL_Surface* const surface =
        SDL_CreateRGBSurfaceWithFormatFrom(icon->samples.data(), width, height, 32, 4 * width, SDL_PIXELFORMAT_RGBA32);
    if (!surface) return log::warn("qorv", "иконка окна не принята: {}", SDL_GetError());
    SDL_SetWindowIcon(window, surface);
    SDL_FreeSurface(surface);
}

// Left to itself, SDL falls back to a screen that nobody sees, and Wayland complains where it has no folder.
void name_video_drivers() {
    SDL_SetHint(SDL_HINT_VIDEODRIVER, env::is_set("XDG_RUNTIME_DIR") ? "windows,x11,wayland" : "windows,x11");
}

} // namespace

Result<std::unique_ptr<Window>> Window::open(WindowMode mode) {
    std::unique_ptr<Window> result(new Window);
    SDL_SetMainReady();
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_WINDOWS_DPI_SCALING, "1");
    name_video_drivers();
    if (SDL_Init(SDL_INIT_VIDEO) != 0) return Error{"there is no display", SDL_GetError()};

    ask_for_context();
    const auto [place, flags] = opening_of(mode);
    result->window_ = SDL_CreateWindow("Vantrel", place.x, place.y, place.w, place.h, flags);
    if (!result->window_) return Error{"the window cannot be opened", SDL_GetError()};
    result->context_ = SDL_GL_CreateContext(result->window_);
    if (!result->context_) return Error{"the graphics driver does not offer OpenGL 4.5", SDL_GetError()};
    if (const Status device = gpu::open_device(SDL_GL_GetProcAddress); !device) return device.error();
    if (!PROGRAM_HAS_ICON) set_icon(result->window_);
    return result;
}

Window::~Window() {
    if (context_) SDL_GL_DeleteContext(context_);
    if (window_) SDL_DestroyWindow(window_);
    SDL_Quit();
}

PixelSize Window::size() const {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(window_, &width, &height);
    return {u32(max(width, 1)), u32(max(height, 1))};
}

f32 Window::pixels_per_unit() const {
    int units = 0;
    SDL_GetWindowSize(window_, &units, nullptr);
    return f32(size().width) / f32(max(units, 1));
}

bool Window::has_focus() const { return SDL_GetWindowFlags(window_) & SDL_WINDOW_INPUT_FOCUS; }

f64 Window::screen_period_s() const {
    constexpr int USUAL_RATE = 60;
    SDL_DisplayMode mode{};
    const bool told =
        SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(window_), &mode) == 0 && mode.refresh_rate > 0;
    return 1.0 / (told ? mode.refresh_rate : USUAL_RATE);
}

void Window::set_vsync(bool on) {
    const std::optional<bool> before = std::exchange(vsync_, on);
    if (before == on) return;
    SDL_GL_SetSwapInterval(on ? 1 : 0);
    if (before) log::info("qorv::gpu", "Vsync переключён на лету: {}", on ? "ВКЛ (FIFO)" : "ВЫКЛ");
}

void Window::set_cursor_grab(bool on) {
    if (std::exchange(grabbed_, on) != on) SDL_SetRelativeMouseMode(on ? SDL_TRUE : SDL_FALSE);
}

void Window::present(const gpu::GpuContext& context) {
    const auto [width, height] = size();
    gpu::copy_to_window(context.frame.target, width, height);
    SDL_GL_SwapWindow(window_);
    SDL_PumpEvents(); // events bear the time of their pumping, and those from before this picture must be told apart
}

} // namespace vantrel
