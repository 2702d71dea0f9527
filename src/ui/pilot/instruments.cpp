#include "ui/pilot/instruments.h"

#include <cmath>

namespace vantrel::menu {

void draw_rails(Canvas& canvas, const Rect& rect, f32 thickness, const Rgba& colour) {
    canvas.fill({rect.x, rect.y, rect.w, thickness}, colour);
    canvas.fill({rect.x, rect.bottom() - thickness, rect.w, thickness}, colour);
}

void draw_centred(Canvas& canvas, const Text& text, f32 centre_x, f32 y, f32 px, const Rgba& colour) {
    const Label label = canvas.label(text);
    draw_text(canvas, label, centre_x - label.width(px) / 2, y, px, colour);
}

void draw_inside(Canvas& canvas, const Text& text, const Rect& box, f32 px, const Rgba& colour) {
    px = canvas.fitting_px(text, px, box.w - max(0.06f * box.w, 6.0f));
    draw_centred(canvas, text, box.centre_x(), box.centre_y() - 3.5f * px, px, colour);
}

// Drawn in small squares along the axis and across it, so that it keeps its outline at every angle.
void draw_ship_silhouette(Canvas& canvas, Vec2 centre, f32 half_length, f32 angle, const Rgba& colour) {
    constexpr Rgba REFERENCE{0.45f, 0.58f, 0.66f, 0.45f}, NOSE{1, 0.95f, 0.72f, 1}, GEAR{0.22f, 0.26f, 0.3f, 1};
    constexpr Rgba FLAME{1, 0.58f, 0.22f, 0.95f};
    constexpr int SLICES = 44, ACROSS = 4;
    const f32 r = half_length, girth = max(0.3f * r, 3.0f), dot = max(0.085f * r, 2.0f);
    const Vec2 axis{std::cos(angle), -std::sin(angle)}, side{-axis.y, axis.x};
    const auto square_at = [&](f32 along, f32 aside, f32 size, const Rgba& paint) {
        canvas.fill(centred_on(centre + axis * (along * r) + side * aside, size, size), paint);
    };

    canvas.fill(centred_on(centre, 2.6f * r, 2), REFERENCE);
    for (const f32 sign : {-1.0f, 1.0f}) {
        square_at(-0.62f, sign * 0.85f * girth, max(0.85f * girth, 2.0f), GEAR);
        square_at(0.52f, sign * 0.7f * girth, max(0.55f * girth, 2.0f), GEAR);
    }
    square_at(-1.1f, 0, max(0.9f * girth, 3.0f), FLAME);
    for (int slice = 0; slice <= SLICES; ++slice) {
        const f32 share = f32(slice) / SLICES;
        const f32 swell = share < 0.12f ? 1.18f : share < 0.7f ? 1 : max(1 - 0.86f * (share - 0.7f) / 0.3f, 0.14f);
        for (int k = 0; k <= ACROSS; ++k)
            square_at(2 * share - 1, (f32(k) / ACROSS - 0.5f) * max(swell * girth - dot, 0.0f), dot,
                      share > 0.72f ? NOSE : colour);
    }
}

void draw_bar_gauge(Canvas& canvas, const Rect& box, f32 value, const Rgba& colour) {
    constexpr Rgba TRACK{0.02f, 0.05f, 0.08f, 1};
    const f32 filled = clamp(value, 0.0f, 1.0f) * box.w;
    canvas.fill(box, TRACK);
    canvas.fill({box.x, box.y, filled, box.h}, colour);
    canvas.fill({box.x, box.y, filled, max(0.32f * box.h, 1.0f)}, {1, 1, 1, 0.14f});
    for (const f32 share : {0.2f, 0.4f, 0.6f, 0.8f})
        canvas.fill(centred_on({box.x + share * box.w, box.centre_y()}, max(0.12f * box.h, 1.0f), box.h),
                    faded(TRACK, 0.85f));
    draw_rails(canvas, box, max(0.1f * box.h, 1.0f), {0.3f, 0.6f, 0.7f, 0.7f});
}

void draw_readout_row(Canvas& canvas, f32 x, f32 y, f32 width, const Readout& row, f32 label_px, f32 value_px) {
    constexpr Rgba LABEL{0.5f, 0.66f, 0.74f, 1}, RISING{0.45f, 1, 0.65f, 1}, FALLING{1, 0.6f, 0.3f, 1};
    const Label label = canvas.label(row.label), value = canvas.label(row.value), unit = canvas.label(row.unit);
    const f32 unit_gap = row.unit.find_first_of("0123456789") == 0 ? 8 : 3; // two readings must not run together
    const auto unit_width = [&] { return row.unit.empty() ? 0 : unit_gap * label_px + unit.width(label_px); };
    const f32 wanted = label.width(label_px) + value.width(value_px) + unit_width() + (row.trend ? 7 : 3) * value_px;
    const f32 middle = y + 3.5f * value_px, shrink = min(width / wanted, 1.0f);
    label_px = max(shrink * label_px, 1.0f);
    value_px = max(shrink * value_px, 1.0f);

    const f32 value_x = x + width - value.width(value_px) - unit_width();
    draw_text(canvas, label, x, middle - 3.5f * label_px, label_px, LABEL);
    if (row.trend)
        draw_arrow(canvas, value_x - 3 * value_px, middle, 2.2f * value_px, *row.trend,
                   row.trend == Direction::Up ? RISING : FALLING);
    draw_text(canvas, value, value_x, middle - 3.5f * value_px, value_px, row.colour);
    if (!row.unit.empty())
        draw_text(canvas, unit, x + width - unit.width(label_px), middle - 3.5f * label_px, label_px, LABEL);
}

} // namespace vantrel::menu
