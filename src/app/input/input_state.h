#pragma once

#include "app/input/pointer_gesture.h"
#include "app/input/touch_gesture.h"
#include "ui/ui_layout.h"

namespace vantrel {

// The element that was pressed last stays lit for a moment.
struct PressFlash {
    void light(UiButton pressed) { *this = {pressed, 0.14f}; }
    void age(f32 dt) {
        if ((left_s -= dt) <= 0) *this = {};
    }

    UiButton button;
    f32 left_s = 0;
};

// What the player's hands are in the middle of, and what they can press.
struct InputState {
    std::optional<DragBox> drag_box() const { return pointer.drag_box() ? pointer.drag_box() : touch.drag_box(); }

    PointerGesture pointer;
    TouchGesture touch;
    PlacementTouch placement_touch;
    UiLayout layout;
    PressFlash flash;
    f64 long_press_s = 0.35;
};

} // namespace vantrel
