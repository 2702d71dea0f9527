#pragma once

#include "base/vec.h"

#include <string>
#include <variant>

namespace vantrel {

enum class WindowMode { FullScreen, Windowed, Hidden };

struct PixelSize {
    u32 width = 0, height = 0;
};

// Keys by their place on the keyboard, whatever the layout. Twins, such as the two Shift keys, have one code.
// `Paste` is V struck with Control.
// clang-format off
enum class KeyCode : u8 {
    PrintScreen, F2, F12, Escape, Enter, Backspace, Space, Shift, Control, Up, Down, Left, Right,
    Digit1, Digit2, Digit3, Digit4, Digit5, A, B, C, D, E, F, H, L, P, Q, R, S, T, W, Paste, Other
};
// clang-format on

// Places are pixels from the top left of the picture.
namespace event {

struct CloseRequested {};
struct SessionEnds {}; // unless the user thinks better of it; the program may be ended once this is handled
struct Minimised {};
struct Restored {};
struct FocusLost {};
struct Resized {
    PixelSize size;
    f32 scale_factor = 1;
};
struct Key {
    KeyCode code{};
    bool pressed = true;
    bool repeated = false;
};
struct Text {
    std::string typed; // by the layout and the input method
};
struct CursorMoved {
    Vec2 pixel;
    Vec2 delta; // as the mouse reports it, also while the pointer is grabbed
};
struct MouseButton {
    enum Which : u8 { Primary, Secondary };

    Which button = Primary;
    bool pressed = true;
    Vec2 pixel;
    f64 time_s = INF; // of steady_seconds(); by default it has just happened
};
struct Wheel {
    f32 lines = 0; // positive away from the player
};
struct Touch {
    enum Phase : u8 { Started, Moved, Ended };

    Phase phase = Started;
    u64 id = 0;
    Vec2 pixel;
    f64 time_s = INF; // as above
};

} // namespace event

// What the window reports, in the game's own terms.
using WindowEvent = std::variant<event::CloseRequested, event::SessionEnds, event::Minimised, event::Restored,
                                 event::FocusLost, event::Resized, event::Key, event::Text, event::CursorMoved,
                                 event::MouseButton, event::Wheel, event::Touch>;

} // namespace vantrel
