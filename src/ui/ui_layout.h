#pragma once

#include "base/vec.h"
#include "bus/ui_button.h"

#include <vector>

namespace vantrel {

// In pixels from the top left.
struct UiHitRect {
    f32 x0 = 0, y0 = 0, x1 = 0, y1 = 0;
    UiButton button;
};

// Stands over the ground and names a place there.
struct UiFlag : UiHitRect {
    Vec2 place;
    bool hostile = false;
};

// What can be pressed in the frame that is on screen. Points are normalised screen points.
struct UiLayout {
    // The first element that holds the point, edges included; UiButton::None where there is none.
    UiButton hit_test(Vec2 ndc) const;
    bool is_shielded(Vec2 ndc) const;
    // What a press means to the world: on a flag the place that it names, elsewhere the point itself. An order heeds
    // only the enemy's flags.
    Vec2 meant_point(Vec2 ndc, bool is_order) const;
    // Whether any of it lies over this part of the picture, in pixels.
    bool covers(Vec2 low, Vec2 high) const;
    // Null for an element that is not on screen.
    const UiHitRect* find(UiButton button) const;

    Vec2 centre_of(const UiHitRect& rect) const;
    // For a slider: 0 at its bottom edge, 1 at its top.
    f32 share_below(const UiHitRect& rect, Vec2 ndc) const;

    std::vector<UiHitRect> rects;
    Vec2 viewport{1, 1};
    std::vector<UiHitRect> shields; // panels: no buttons, but a press on them does not reach the world
    std::vector<UiFlag> flags;
};

// Normalised screen points run from -1 to 1, y upwards.
inline Vec2 to_ndc(Vec2 pixel, Vec2 viewport) { return {2 * pixel.x / viewport.x - 1, 1 - 2 * pixel.y / viewport.y}; }
inline Vec2 to_pixel(Vec2 ndc, Vec2 viewport) { return {(ndc.x + 1) * viewport.x / 2, (1 - ndc.y) * viewport.y / 2}; }

std::string to_json(const UiLayout& layout);

} // namespace vantrel
