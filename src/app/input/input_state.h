#pragma once

#include "app/input/pointer_gesture.h"
#include "app/input/touch_gesture.h"

namespace vantrel {

// What the player's hands are in the middle of.
struct InputState {
    std::optional<DragBox> drag_box() const { return pointer.drag_box() ? pointer.drag_box() : touch.drag_box(); }

    PointerGesture pointer;
    TouchGesture touch;
    PlacementTouch placement_touch;
    f64 long_press_s = 0.35;
};

} // namespace vantrel
