#include "ui/widgets.h"

#include "ui/characters.h"

#include <cmath>

namespace vantrel::menu {
namespace {

Rect square_at(f32 cx, f32 cy, f32 side) { return {cx - side / 2, cy - side / 2, side, side}; }

void draw_title(Canvas& canvas, const Page& page, const Text& text) {
    const Label title = canvas.label(text);
    const f32 px = canvas.fitting_px(title, page.title_px, page.content.w - 5 * page.title_px);
    const f32 h = canvas.height, middle = canvas.width / 2, width = title.width(px), left = middle - width / 2;
    const f32 top = page.underline_y - 9 * px;
    canvas.fill({left - 2.5f * px, top - px, width + 5 * px, 9 * px}, {0.01f, 0.05f, 0.09f, 0.55f});
    draw_label_centered(canvas, title, middle, top, px, palette::ACCENT, palette::SHADOW);
    canvas.fill({left, page.underline_y, width, max(0.004f * h, 2.0f)}, faded(palette::ACCENT, page.glow));
    canvas.fill({middle - 0.012f * h, page.underline_y - 0.005f * h, 0.024f * h, 0.014f * h}, palette::ACCENT);
}

} // namespace

void draw_border(Canvas& canvas, const Rect& r, f32 thickness, const Rgba& colour) {
    for (const f32 y : {r.y, r.bottom() - thickness}) canvas.fill({r.x, y, r.w, thickness}, colour);
    for (const f32 x : {r.x, r.right() - thickness})
        canvas.fill({x, r.y + thickness, thickness, r.h - 2 * thickness}, colour);
}

void draw_frame(Canvas& canvas, const Rect& r, f32 length, f32 thickness, const Rgba& colour) {
    for (const bool low : {false, true})
        for (const bool right : {false, true})
            for (const Vec2 arm : {Vec2{length, thickness}, Vec2{thickness, length}})
                canvas.fill({right ? r.right() - arm.x : r.x, low ? r.bottom() - arm.y : r.y, arm.x, arm.y}, colour);
}

void draw_panel(Canvas& canvas, const Rect& rect, const Rgba& colour, f32 glow) {
    const f32 border = max(0.05f * rect.h, 2.0f);
    canvas.fill(rect, palette::PANEL);
    draw_border(canvas, rect, std::round(border), faded(colour, glow));
    draw_frame(canvas, rect, 0.3f * rect.h, std::round(1.7f * border), colour);
}

f32 label_px(const Canvas& canvas, const Text& text, bool with_icon, f32 width, f32 height) {
    return canvas.fitting_px(text, max(0.4f * height / 7, 1.2f), 0.82f * (with_icon ? width - height : width));
}

void draw_menu_button(Canvas& canvas, const Rect& rect, const Text& text, UiButton button, const ButtonStyle& style,
                      f32 glow, std::optional<f32> px) {
    const Label label = canvas.label(text);
    const f32 size = px ? canvas.fitting_px(label, *px, 0.9f * rect.w) : label_px(canvas, label, false, rect.w, rect.h);
    draw_panel(canvas, rect, style.border, glow);
    draw_label_centered(canvas, label, rect.centre_x(), rect.centre_y() - 3.5f * size, size, style.label,
                        palette::SHADOW);
    canvas.add_button(rect, button);
}

Page begin_page(Canvas& canvas, const Text& title, f32 time_s) {
    const f32 w = canvas.width, h = canvas.height, unit = canvas.shorter_side * canvas.capped_scale;
    Page page;
    page.margin = 0.045f * h;
    page.padding = max(0.022f * unit, 6.0f);
    page.title_px = max(unit / 77, 3.0f);
    page.glow = 0.85f + 0.15f * std::sin(2.2f * time_s);
    const f32 edge = page.margin + page.padding;
    page.underline_y = edge + 9 * page.title_px;
    const f32 top = page.underline_y + page.padding;
    page.content = {edge, top, w - 2 * edge, max(h - edge - top, 0.2f * canvas.shorter_side)};

    canvas.clear();
    const Rect frame = Rect{0, 0, w, h}.inset(page.margin);
    const f32 rule = max(0.0035f * h, 1.0f);
    draw_frame(canvas, frame, 0.07f * h, max(0.006f * h, 2.0f), palette::FRAME);
    for (const f32 y : {frame.y, frame.bottom() - rule})
        canvas.fill({frame.x + 0.08f * h, y, frame.w - 0.16f * h, rule}, palette::FRAME);
    draw_title(canvas, page, title);
    return page;
}

f32 finger_size(const Canvas& canvas) {
    return max(0.128f * canvas.shorter_side * min(1.0f, max(0.62f, canvas.ui_scale / 1.4f)), 28.0f);
}

Rows lay_out_rows(const Canvas& canvas, const Page& page, usize count) {
    const f32 n = f32(max<usize>(count, 1)), room = page.content.h, unit = canvas.shorter_side * canvas.capped_scale;
    f32 height = max(max(0.085f * unit, 34.0f), canvas.touch_layout ? finger_size(canvas) : 0);
    f32 gap = max(0.16f * height, 6.0f);
    const auto total = [&] { return n * height + (n - 1) * gap; };
    if (total() > room) gap = max(0.08f * height, 4.0f);
    if (total() > room) {
        height = max((room - (n - 1) * gap) / n, 1.0f);
        gap = max(0.08f * height, 4.0f);
    }
    const f32 width = min(max(min(0.72f * unit, page.content.w), 3.2f * height), canvas.width - 2 * page.margin);
    return {{(canvas.width - width) / 2, page.content.y + max(room - total(), 0.0f) / 2, width, height}, gap};
}

void draw_arrow(Canvas& canvas, f32 cx, f32 cy, f32 size, Direction direction, const Rgba& colour) {
    const f32 step = size / 5, thickness = max(0.95f * step, 2.0f);
    const bool upright = direction == Direction::Up || direction == Direction::Down;
    const bool backward = direction == Direction::Up || direction == Direction::Left;
    for (f32 bar = 0; bar < 5; ++bar) {
        const f32 length = max(1.7f * (bar + 1) * step, thickness);
        const f32 along = backward ? bar * step - size : size - bar * step - thickness;
        canvas.fill(upright ? Rect{cx - length / 2, cy + along, length, thickness}
                            : Rect{cx + along, cy - length / 2, thickness, length},
                    colour);
    }
}

void draw_cross_icon(Canvas& canvas, const Rect& rect, const Rgba& colour) {
    const f32 side = 0.09f * rect.h;
    for (f32 k = -3; k <= 3; ++k)
        for (const f32 down : {k, -k})
            canvas.fill(square_at(rect.centre_x() + k * side, rect.centre_y() + down * side, side), colour);
}

void draw_eye_icon(Canvas& canvas, f32 x, f32 y, f32 side, const Rgba& colour) {
    const f32 cx = x + side / 2, cy = y + side / 2, dot = max(0.08f * side, 1.5f);
    for (f32 t = -1; t <= 1; t += 0.25f)
        for (const f32 lid : {-0.2f, 0.2f})
            canvas.fill(square_at(cx + 0.3f * side * t, cy + lid * side * (1 - t * t), dot), colour);
    canvas.fill(square_at(cx, cy, max(0.16f * side, 2.0f)), colour);
}

} // namespace vantrel::menu
