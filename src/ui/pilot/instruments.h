#pragma once

#include "ui/widgets.h"

#include <optional>

// The pieces that the cockpit, its help page and the first-person display share.
namespace vantrel::menu {

inline constexpr std::string_view HULL_CAMERA_NAMES[] = {"НОС", "ПРАВ", "КОРМА", "ЛЕВ", "НИЗ"};

inline Rect between(f32 left, f32 top, f32 right, f32 bottom) { return {left, top, right - left, bottom - top}; }
inline Rect centred_on(Vec2 centre, f32 w, f32 h) { return {centre.x - w / 2, centre.y - h / 2, w, h}; }

void draw_rails(Canvas& canvas, const Rect& rect, f32 thickness, const Rgba& colour); // along its top and bottom
void draw_centred(Canvas& canvas, const Text& text, f32 centre_x, f32 y, f32 px, const Rgba& colour);
// In the middle of the box, and shrunk to fit it.
void draw_inside(Canvas& canvas, const Text& text, const Rect& box, f32 px, const Rgba& colour);

// From the side; a positive angle raises its nose.
void draw_ship_silhouette(Canvas& canvas, Vec2 centre, f32 half_length, f32 angle, const Rgba& colour);
void draw_bar_gauge(Canvas& canvas, const Rect& box, f32 value, const Rgba& colour);

struct Readout {
    std::string_view label;
    std::string value, unit;
    Rgba colour;
    std::optional<Direction> trend;
};
// The label at the left, the value and its unit at the right.
void draw_readout_row(Canvas& canvas, f32 x, f32 y, f32 width, const Readout& row, f32 label_px, f32 value_px);

} // namespace vantrel::menu
