#pragma once

#include "base/sphere.h"
#include "ui/canvas.h"

#include <optional>

// What lies over the picture while the player looks out of a robot or a hopper.
namespace vantrel::menu {

// In pixels: where the finger came down, and where it is.
struct TouchStick {
    Vec2 origin, finger;

    Vec2 knob(f32 reach) const {
        const f32 pushed = length(finger - origin);
        return pushed > reach ? origin + (finger - origin) * (reach / pushed) : finger;
    }
};

struct FirstPersonView {
    f32 health = 1; // share of the whole
    std::optional<TouchStick> stick;
};
void draw(Canvas& canvas, const FirstPersonView& view);

// Each is -1, 0 or 1: up and right are positive.
struct CockpitTouchState {
    i8 rcs = 0, roll = 0;
};

struct CockpitView {
    f32 alt_m = 0, speed_mps = 0, vspeed_mps = 0, heading_deg = 0;
    f32 fuel_frac = 1, throttle = 0, rcs = 0;
    f32 pitch = 0;              // radians, nose up
    std::optional<Bearing> pad; // the nearest own one
    bool auto_trim = false;
    std::optional<TouchStick> stick;
    CockpitTouchState touch_keys;
    usize camera = 0;
    bool intro = false;
    bool autopilot = false; // lands the hopper
};
void draw(Canvas& canvas, const CockpitView& view);

// The line that says the intro flies by itself.
struct AutopilotNoticeView {
    f32 intro_clock_s = 0;
};
void draw(Canvas& canvas, const AutopilotNoticeView& view);

// Over the cockpit. Gives the greatest offset that still shows something new.
struct HopperHelpView {
    f32 scroll = 0;
};
f32 draw(Canvas& canvas, const HopperHelpView& view);

} // namespace vantrel::menu
