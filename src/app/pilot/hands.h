#pragma once

#include "app/input/gestures.h"
#include "app/window_event.h"
#include "bus/ui_button.h"

#include <bitset>

namespace vantrel {

// A finger on the left half of the screen. It pushes from where it came down.
struct Stick {
    u64 finger = 0;
    Vec2 origin, current; // normalised screen points
};

// What the player holds down and has moved while steering a robot or a hopper.
struct Hands {
    struct TouchKey {
        u64 finger = 0;
        UiButton under; // the finger may slide from one key to another
    };

    // Each is -1, 0 or 1.
    i8 forward() const {
        return axis(is_down(KeyCode::W) || is_down(KeyCode::Up), is_down(KeyCode::S) || is_down(KeyCode::Down));
    }
    i8 rightward() const {
        return axis(is_down(KeyCode::D) || is_down(KeyCode::Right), is_down(KeyCode::A) || is_down(KeyCode::Left));
    }
    i8 keys(KeyCode more, KeyCode less) const { return axis(is_down(more), is_down(less)); }
    i8 stick_x() const { return stick ? deflection(stick->current.x - stick->origin.x) : 0; }
    i8 stick_y() const { return stick ? deflection(stick->current.y - stick->origin.y) : 0; }
    // The last finger on either key decides.
    i8 touch_keys(UiButton more, UiButton less) const {
        i8 held = 0;
        for (const TouchKey& key : on_keys)
            if (key.under == more || key.under == less) held = key.under == more ? 1 : -1;
        return held;
    }

    bool is_down(KeyCode key) const { return down[usize(key)]; }
    CommandOrigin origin() const {
        return {stick || looking || !on_keys.empty() ? CommandOrigin::Mobile : CommandOrigin::Pc};
    }

    std::bitset<256> down;
    Vec2 look; // radians to the left and upward, since the last frame
    std::optional<Stick> stick;
    std::optional<Finger> looking;
    std::optional<u64> on_throttle;
    std::vector<TouchKey> on_keys;
    std::optional<Stick> on_help;

private:
    static i8 axis(bool more, bool less) { return i8(more - less); }
    static i8 deflection(f32 ndc) { return axis(ndc > 0.03f, ndc < -0.03f); }
};

} // namespace vantrel
