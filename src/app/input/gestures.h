#pragma once

#include "bus/bus_queue.h"
#include "scene/picking/pointer_click.h"

#include <optional>
#include <vector>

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
    std::optional<Vec2> held() const; // where the primary button holds the map

private:
    struct Press {
        void move(Vec2 ndc);
        bool is_drag() const;

        Vec2 start, current;
        f32 travelled = 0;
    };

    std::optional<Press> primary_, secondary_;
};

struct Finger {
    u64 id = 0;
    Vec2 ndc;
};

// Fingers on the world: one pans or taps, or draws a box after a long press; two pinch. A finger that did not start
// here is ignored. `slop` is how far a finger may stray and still count as resting.
class TouchGesture {
public:
    void start(Finger finger, f64 now_s, BusQueue& bus);
    void move(Finger finger, BusQueue& bus);
    std::optional<PointerClick> end(u64 id, f64 now_s, f32 slop, BusQueue& bus);

    // A resting finger sends no events, so this is asked in every frame.
    void check_long_press(f64 now_s, f64 long_press_s, f32 slop, BusQueue& bus);

    std::optional<DragBox> drag_box() const;

private:
    f32 spread() const { return length(fingers_[0].ndc - fingers_[1].ndc); }

    std::vector<Finger> fingers_;
    f64 start_s_ = 0;
    Vec2 start_;
    f32 farthest_ = 0;
    std::optional<PointerClick> box_; // from the long press on
};

// While a building is being placed, a single finger that stays where it came down puts it there.
class PlacementTouch {
public:
    void start(Finger finger);
    void move(Finger finger, f32 slop);
    std::optional<Vec2> end(u64 id);

private:
    std::optional<Finger> finger_;
    Vec2 start_;
    bool armed_ = false;
};

// What the player's hands are in the middle of. All of it is forgotten when the window loses the focus.
struct InputState {
    std::optional<DragBox> drag_box() const { return pointer.drag_box() ? pointer.drag_box() : touch.drag_box(); }

    PointerGesture pointer;
    TouchGesture touch;
    PlacementTouch placement_touch;
    f64 long_press_s = 0.35;
};

} // namespace vantrel
