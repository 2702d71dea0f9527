#pragma once

#include "ui/widgets.h"

#include <span>

// The layout that the menus with more than a column of buttons have in common.
namespace vantrel::menu {

struct Choice {
    const char* text;
    UiButton button;
    ButtonStyle style = SECONDARY;
    bool lit = false; // the one that is in force, or the one that most players want
};

inline constexpr Choice NO_CHOICE{"", UiButton::None}; // leaves a gap

inline bool is_upright(const Canvas& canvas) { return canvas.width < canvas.height; }

// Whole pixels, which keep small letters crisp.
f32 body_px(const Canvas& canvas);

// The middle of a page's content, never so wide that the eye loses the line.
Rect sheet_of(const Canvas& canvas, const Page& page);

// A calm ground for text over the stars. Gives the room inside.
Rect draw_pane(Canvas& canvas, const Rect& rect, f32 padding);

// Both cut a strip off the room, and a gap with it.
Rect take_top(Rect& room, f32 height, f32 gap);
Rect take_bottom(Rect& room, f32 height, f32 gap);

// One of the equal cells of a grid.
Rect cell_of(const Rect& grid, usize column, usize columns, usize row, usize rows, f32 gap);

// The size at which the longest of the labels fits a button like this one.
f32 common_label_px(const Canvas& canvas, std::span<const Choice> choices, const Rect& button);

void draw_choice(Canvas& canvas, const Rect& rect, const Choice& choice, f32 glow, f32 px);
// Equal buttons side by side.
void draw_choices(Canvas& canvas, const Rect& strip, std::span<const Choice> choices, f32 gap, f32 glow);

} // namespace vantrel::menu
