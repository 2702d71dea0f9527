#pragma once

#include "base/vec.h"

namespace vantrel {

// What a gesture of the mouse or a finger came to, in normalised screen points.
struct PointerClick {
    enum Kind : u8 { DragEnd, Click, SecondaryClick, Tap, UiPoint };

    Kind kind = Click;
    Vec2 point;
    Vec2 drag_end; // the box's other corner
};

// Corners in normalised screen coordinates.
struct DragBox {
    static DragBox between(Vec2 a, Vec2 b) { return {{min(a.x, b.x), min(a.y, b.y)}, {max(a.x, b.x), max(a.y, b.y)}}; }

    Vec2 low, high;
};

} // namespace vantrel
