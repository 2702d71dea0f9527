#pragma once

#include "bus/bus_queue.h"
#include "scene/picking/pointer_click.h"

namespace vantrel {

// The mouse over the world: the primary button pans and the secondary one draws a box. Either clicks when it is let go
// where it went down.
class PointerGesture {
public:
    void press_primary(Vec2 ndc, BusQueue& bus);
    void press_secondary(Vec2 ndc);
    void move(Vec2 ndc, BusQueue& bus);

    // A button whose press went elsewhere gives nothing.
    std::optional<PointerClick> release_primary(BusQueue& bus);
    std::optional<PointerClick> release_secondary();

    std::optional<DragBox> drag_box() const;

private:
    struct Press {
        void move(Vec2 ndc);
        bool is_drag() const;

        Vec2 start, current;
        f32 travelled = 0;
    };

    std::optional<Press> primary_, secondary_;
};

} // namespace vantrel
