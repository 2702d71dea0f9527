#include "ui/menus/sheet.h"

#include <cmath>

namespace vantrel::menu {

f32 body_px(const Canvas& canvas) { return max(std::round(canvas.shorter_side * canvas.capped_scale / 400), 1.0f); }

Rect sheet_of(const Canvas& canvas, const Page& page) {
    const Rect& all = page.content;
    const f32 width = min(all.w - 2 * page.padding, 1.36f * canvas.shorter_side * canvas.capped_scale);
    return {all.centre_x() - width / 2, all.y + page.padding / 2, width, all.h - page.padding};
}

Rect draw_pane(Canvas& canvas, const Rect& rect, f32 padding) {
    canvas.fill(rect, {0.004f, 0.014f, 0.028f, 0.88f});
    draw_border(canvas, rect, max(std::round(canvas.shorter_side / 800), 1.0f), faded(palette::FRAME, 0.5f));
    return rect.inset(padding);
}

Rect take_top(Rect& room, f32 height, f32 gap) {
    const Rect strip{room.x, room.y, room.w, height};
    room.y += height + gap;
    room.h -= height + gap;
    return strip;
}

Rect take_bottom(Rect& room, f32 height, f32 gap) {
    const Rect strip{room.x, room.bottom() - height, room.w, height};
    room.h -= height + gap;
    return strip;
}

Rect cell_of(const Rect& grid, usize column, usize columns, usize row, usize rows, f32 gap) {
    const f32 step_x = (grid.w + gap) / f32(columns), step_y = (grid.h + gap) / f32(rows);
    return {grid.x + f32(column) * step_x, grid.y + f32(row) * step_y, step_x - gap, step_y - gap};
}

f32 common_label_px(const Canvas& canvas, std::span<const Choice> choices, const Rect& button) {
    f32 px = button.h;
    for (const Choice& choice : choices) px = min(px, label_px(canvas, choice.text, false, button.w, button.h));
    return px >= 2 ? std::floor(px + 0.3f) : px;
}

void draw_choice(Canvas& canvas, const Rect& rect, const Choice& choice, f32 glow, f32 px) {
    if (choice.lit) canvas.fill(rect, {0.01f, 0.22f, 0.08f, 0.9f});
    draw_menu_button(canvas, rect, choice.text, choice.button, choice.lit ? CHOSEN : choice.style, glow, px);
}

void draw_choices(Canvas& canvas, const Rect& strip, std::span<const Choice> choices, f32 gap, f32 glow) {
    const auto place = [&](usize i) { return cell_of(strip, i, choices.size(), 0, 1, gap); };
    const f32 px = common_label_px(canvas, choices, place(0));
    for (usize i = 0; i < choices.size(); ++i)
        if (choices[i].button != UiButton::None) draw_choice(canvas, place(i), choices[i], glow, px);
}

} // namespace vantrel::menu
