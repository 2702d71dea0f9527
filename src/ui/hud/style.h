#pragma once

#include "ui/widgets.h"

#include <cmath>

// What the pieces of the game overlay share.
namespace vantrel::menu {

namespace palette {
inline constexpr Rgba PLATE{0.002f, 0.009f, 0.022f, 0.975f};
inline constexpr Rgba OWN = ACCENT, ENEMY{1, 0.45f, 0.38f, 1};
inline constexpr Rgba METAL{0.85f, 0.87f, 0.95f, 1}, REGOLITH{1, 0.62f, 0.32f, 1}, WATER{0.45f, 0.75f, 1, 1};
inline constexpr Rgba ENERGY{1, 0.82f, 0.45f, 1}, WORKING{0.5f, 1, 0.65f, 1}, SHORT{1, 0.2f, 0.16f, 1};
} // namespace palette

// The texts' colours are pale, to be read. Lines and areas take the same hue at its full strength.
constexpr Rgba deep(Rgba c) { return {c.r * c.r, c.g * c.g, c.b * c.b, c.a}; }

// The next smaller size at which the strokes of a letter are equally thick. Small text also takes a half step.
inline f32 crisp(f32 px) { return px >= 1.45f && px < 1.95f ? 1.5f : max(std::floor(px + 0.05f), 1.0f); }

// On whole pixels, so that a thin border is equally thick all round.
inline Rect snapped(const Rect& r) { return {std::round(r.x), std::round(r.y), std::round(r.w), std::round(r.h)}; }

// From the window's edges to the overlay.
inline f32 edge_margin(const Canvas& canvas) { return 0.012f * canvas.shorter_side; }

inline f32 top_bar_height(const Canvas& canvas) {
    return max(0.06f * canvas.shorter_side * canvas.capped_scale, 38 * canvas.ui_scale);
}

// The dark ground of everything that must be read over bright sand. A click on it does not reach the world.
inline void draw_plate(Canvas& canvas, const Rect& rect, const Rgba& edge, const Rgba& corners) {
    const f32 line = max(std::round(canvas.shorter_side / 900), 1.0f);
    canvas.fill(rect, palette::PLATE);
    draw_border(canvas, rect, line, deep(edge));
    draw_frame(canvas, rect, 7 * line, 2 * line, deep(corners));
    canvas.add_shield(rect);
}

} // namespace vantrel::menu
