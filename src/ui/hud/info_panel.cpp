#include "ui/hud/info_panel.h"

#include "base/scalar.h"
#include "ui/hud/style.h"

#include <algorithm>
#include <fmt/core.h>

namespace vantrel::menu {
namespace {

constexpr Rgba TITLE{0.92f, 0.98f, 1, 1}, DESCRIPTION{0.3f, 0.43f, 0.58f, 1};
constexpr Rgba ROW_LABEL{0.58f, 0.7f, 0.84f, 1}, STEPPER_LABEL{0.78f, 0.88f, 0.98f, 1}, WHITE{1, 1, 1, 1};
constexpr Rgba TROUGH{0.012f, 0.02f, 0.04f, 1}, SIGN{0.95f, 1, 1, 1};

// In text pixels.
constexpr f32 ROW_PITCH = 9.6f, HEADING_HEIGHT = 0.72f * ROW_PITCH + 3, SECTION_GAP = 4.5f, GAUGE_HEIGHT = 15.5f;
constexpr f32 HEADER_HEIGHT = 12.5f, ROW_INDENT = 10, STEPPER_LABEL_HEIGHT = 10;

f32 bounded(f32 value, f32 low, f32 high) { return min(max(value, low), high); }
Rgba with_alpha(Rgba colour, f32 alpha) { return {colour.r, colour.g, colour.b, alpha}; }
bool is_large(const Canvas& canvas) { return canvas.ui_scale > 1.05f; }

// The sizes that are settled before anything is drawn.
struct Fit {
    f32 description_px() const { return max(min(2.0f, px), 0.8f * px); }

    f32 padding = 0, inner_width = 0, px = 0, button_height = 0, gap = 0;
    f32 row_px = 0; // one size for all rows
    std::vector<Label> description;
    f32 bottom_height = 0, height = 0;
};

f32 top_height(const InfoPanel& panel, const Fit& fit) {
    f32 units = HEADER_HEIGHT + SECTION_GAP;
    for (const InfoSection& section : panel.sections)
        units += HEADING_HEIGHT + f32(section.rows.size()) * ROW_PITCH + SECTION_GAP;
    if (!panel.gauges.empty()) units += HEADING_HEIGHT + f32(panel.gauges.size()) * GAUGE_HEIGHT;
    return 2 * fit.padding + units * fit.px + f32(fit.description.size()) * 9 * fit.description_px();
}

f32 bottom_height(const InfoPanel& panel, const Fit& fit) {
    const f32 steppers = f32(panel.steppers.size()), rows = steppers + f32((panel.buttons.size() + 1) / 2);
    return rows == 0 ? 0 : steppers * STEPPER_LABEL_HEIGHT * fit.px + rows * (fit.button_height + fit.gap) + fit.gap;
}

void cut_description(const Canvas& canvas, Fit& fit, usize lines) {
    if (fit.description.size() <= lines) return;
    fit.description.resize(lines);
    Label& last = fit.description.back();
    if (!last.text.ends_with("...")) last = canvas.label(verbatim(last.text) + "...");
}

void wrap_description(const Canvas& canvas, const InfoPanel& panel, Fit& fit) {
    fit.description = wrap_lines(canvas, panel.description, crisp(fit.description_px()), fit.inner_width);
    if (is_large(canvas)) cut_description(canvas, fit, 2);
}

// In text pixels. What a robot is doing stands alone in its row, and changes too often to count.
f32 longest_row(const Canvas& canvas, const InfoPanel& panel) {
    f32 longest = 1;
    for (const InfoSection& section : panel.sections)
        for (const InfoRow& row : section.rows)
            if (!row.label.empty())
                longest = max(longest, (row.icon ? ROW_INDENT : 0) + canvas.text_width(row.label, 1) + 8 +
                                           canvas.text_width(row.value, 1));
    return longest;
}

Fit fit_into(const Canvas& canvas, const InfoPanel& panel, const Rect& room) {
    const f32 unit = canvas.shorter_side;
    Fit fit;
    fit.padding = max(10.0f, 0.06f * room.w);
    fit.inner_width = room.w - 2 * fit.padding;
    fit.px = is_large(canvas) ? min(max(2.0f, fit.inner_width / 78), room.w / 26)
                              : 0.78f * min(max(2.0f, fit.inner_width / 102), room.w / 32);
    const f32 row_px = fit.inner_width / longest_row(canvas, panel);
    fit.px = min(fit.px, max(2.0f, row_px));
    fit.gap = max(6.0f, 0.18f * finger_size(canvas));
    fit.button_height = 0.7f * finger_size(canvas);
    wrap_description(canvas, panel, fit);

    const auto is_too_tall = [&] { return top_height(panel, fit) + bottom_height(panel, fit) > room.h; };
    for (const f32 least_px = 0.35f * fit.px; is_too_tall() && fit.px > least_px;) {
        fit.px = max(0.96f * fit.px, least_px);
        wrap_description(canvas, panel, fit);
    }
    while (is_too_tall() && fit.description.size() > 1) cut_description(canvas, fit, fit.description.size() - 1);
    if (const f32 bottom = bottom_height(panel, fit); is_too_tall() && bottom > 0) {
        const f32 factor = bounded(max(room.h - top_height(panel, fit), fit.button_height) / bottom, 0.7f, 1);
        fit.button_height *= factor;
        fit.gap *= factor;
    }
    fit.row_px = min(fit.px, row_px);
    fit.bottom_height = bottom_height(panel, fit);
    const f32 top = min(top_height(panel, fit), max(room.h - fit.bottom_height, 0.08f * unit));
    fit.height = min(top + fit.bottom_height, room.h);
    return fit;
}

// Writes the card from the top down.
struct Pen {
    bool has_room(f32 units) const { return y + units * fit.px <= clip; }
    f32 right() const { return left + fit.inner_width; }
    f32 fitted(const Text& text, f32 px, f32 room) const { return crisp(canvas.fitting_px(text, px, room)); }

    // About as high as the text beside it.
    void pictogram(f32 top, f32 px, Pictogram kind) {
        const f32 side = 9 * crisp(0.8f * px);
        draw_pictogram(canvas, left, top + 3.5f * px - side / 2, side, kind);
    }

    void header(const InfoPanel& panel) {
        const f32 p = fit.px, px = fitted(panel.title, p, fit.inner_width - 12 * p);
        const f32 middle = y + 4 * p - fit.padding / 2; // of the tinted band
        draw_pictogram(canvas, left, middle - 4.5f * crisp(p), 9 * crisp(p), panel.icon);
        draw_text(canvas, panel.title, left + 12 * p, middle - 3.5f * px, px, TITLE);
        y += HEADER_HEIGHT * p;
        for (const Label& line : fit.description) {
            draw_text_fit(canvas, line, left, y, fit.inner_width, crisp(fit.description_px()), DESCRIPTION);
            y += 9 * fit.description_px();
        }
        y += SECTION_GAP * p;
    }

    void heading(std::string_view title, const Rgba& accent) {
        draw_text(canvas, title, left, y - fit.px, fitted(title, fit.px, fit.inner_width), with_alpha(deep(accent), 1));
        const Rect rule{left, y + 0.72f * ROW_PITCH * fit.px, fit.inner_width, max(1.0f, 0.3f * fit.px)};
        canvas.fill(snapped(rule), with_alpha(deep(accent), 0.3f));
        y += HEADING_HEIGHT * fit.px;
    }

    void row(const InfoRow& row) {
        const Label label = canvas.label(row.label), value = canvas.label(row.value);
        const f32 p = fit.px, px = fitted(value, fit.row_px, fit.inner_width);
        const f32 top = y + 3.5f * (p - px);
        if (row.icon) pictogram(top, px, *row.icon);
        draw_text(canvas, label, left + (row.icon ? ROW_INDENT * px : 0), top, px, ROW_LABEL);
        draw_text(canvas, value, right() - value.width(px), top, px, row.colour);
        y += ROW_PITCH * p;
    }

    void gauge(const InfoGauge& gauge) {
        const auto whole = saturate_cast<u32, f32>;
        const f32 q = max(min(2.0f, fit.px), 0.75f * fit.px), px = crisp(q), label_x = left + 9 * fit.px;
        const Label count = canvas.label(fmt::format("{}/{}", whole(gauge.current), whole(gauge.total)));
        const f32 count_x = right() - count.width(px);
        const f32 label_px = fitted(gauge.label, q, max(count_x - 5 * q - label_x, 4 * q));
        pictogram(y, px, gauge_pictogram(gauge.label));
        draw_text(canvas, count, count_x, y, px, WHITE);
        draw_text(canvas, gauge.label, label_x, y + 3.5f * (px - label_px), label_px, with_alpha(gauge.colour, 1));

        const Rect bar = snapped({left, y + 8.5f * q, fit.inner_width, 3.6f * fit.px});
        const f32 share = gauge.current > 0 ? min(gauge.current / max(gauge.total, 1.0f), 1.0f) : 0;
        canvas.fill(bar, TROUGH);
        canvas.fill({bar.x, bar.y, share * bar.w, bar.h}, deep(gauge.colour));
        draw_border(canvas, bar, 1, with_alpha(deep(gauge.colour), 0.4f));
        y += GAUGE_HEIGHT * fit.px;
    }

    void draw_key(const Rect& rect, const Rgba& colour) {
        canvas.fill(rect, faded(deep(colour), 0.06f));
        draw_border(canvas, rect, max(std::round(rect.h / 40), 1.0f), deep(colour));
    }

    // On two lines where one would be too wide.
    void action_button(const Rect& rect, const InfoButton& button) {
        const f32 room = 0.9f * rect.w;
        f32 px = crisp(min(fit.px, rect.h / 20));
        const std::vector<Label> lines = wrap_lines(canvas, button.label, px, room);
        for (const Label& line : lines) px = fitted(line, px, room);
        px = crisp(min(px, rect.h / (9 * f32(lines.size()) + 2)));
        draw_key(rect, button.colour);
        for (f32 top = rect.centre_y() - (4.5f * f32(lines.size()) - 1) * px; const Label& line : lines) {
            draw_text(canvas, line, rect.centre_x() - line.width(px) / 2, top, px, button.colour);
            top += 9 * px;
        }
        canvas.add_button(rect, button.button);
    }

    void step_button(const Rect& rect, const char* sign, UiButton button, const Rgba& colour) {
        const f32 px = crisp(max(2.0f, 0.06f * rect.w));
        draw_key(rect, colour);
        draw_label_centered(canvas, sign, rect.centre_x(), rect.centre_y() - 3.5f * px, px, SIGN, palette::SHADOW);
        canvas.add_button(rect, button);
    }

    void stepper(const InfoStepper& stepper) {
        draw_text(canvas, stepper.label, left, y, fitted(stepper.label, fit.px, fit.inner_width), STEPPER_LABEL);
        y += STEPPER_LABEL_HEIGHT * fit.px;
        const f32 side = min(fit.button_height, 0.34f * fit.inner_width);
        const bool less = stepper.dec_button != UiButton::None;
        if (less) step_button(snapped({left, y, side, side}), "-", stepper.dec_button, stepper.colour);
        if ((less || stepper.only_more) && stepper.inc_button != UiButton::None)
            step_button(snapped({right() - side, y, side, side}), "+", stepper.inc_button, stepper.colour);
        const f32 px = fitted(stepper.value, max(2.0f, fit.button_height / 14), fit.inner_width - 2.3f * side);
        draw_label_centered(canvas, stepper.value, left + fit.inner_width / 2, y + side / 2 - 3.5f * px, px,
                            stepper.colour, palette::SHADOW);
        y += side + fit.gap;
    }

    void buttons(std::span<const InfoButton> list) {
        const f32 half = (fit.inner_width - fit.gap) / 2;
        for (usize i = 0; i < list.size(); ++i) {
            const bool second = i % 2 == 1, alone = !second && i + 1 == list.size();
            const Rect rect{second ? right() - half : left, y, alone ? fit.inner_width : half, fit.button_height};
            action_button(snapped(rect), list[i]);
            if (second) y += fit.button_height + fit.gap;
        }
    }

    Canvas& canvas;
    const Fit& fit;
    f32 left, y, clip;
};

} // namespace

Pictogram gauge_pictogram(std::string_view label) {
    const auto begins = [&](std::initializer_list<std::string_view> words) {
        return std::ranges::any_of(words, [&](std::string_view word) { return label.starts_with(word); });
    };
    if (begins({"РЕГОЛИТ", "КОНТЕЙНЕР"})) return Pictogram::Regolith;
    if (begins({"ВОДА", "ВОДОРОД", "КИСЛОРОД", "УГЛЕКИСЛ", "МЕТАН", "СЫРЬЕ", "БАКИ"})) return Pictogram::Fluid;
    return Pictogram::Metal;
}

Rect info_panel_room(const Canvas& canvas) {
    const f32 unit = canvas.shorter_side;
    const f32 width = bounded(unit * (is_large(canvas) ? 0.46f : 0.4f), 190, 0.46f * canvas.width);
    const f32 top = 1.5f * edge_margin(canvas) + 1.45f * top_bar_height(canvas);
    return {canvas.width - width - 0.02f * unit, top, width, max(0.98f * canvas.height - top, 0.15f * unit)};
}

Rect draw_info_panel(Canvas& canvas, const InfoPanel& panel, std::optional<f32> floor_y) {
    Rect room = info_panel_room(canvas);
    if (floor_y) room.h = max(*floor_y - room.y, 0.15f * canvas.shorter_side);
    const Fit fit = fit_into(canvas, panel, room);
    const f32 top = min(max((canvas.height - fit.height) / 2, room.y), room.bottom() - fit.height);
    const Rect card = snapped({room.x, top, room.w, fit.height});
    canvas.fill(card, palette::PLATE);
    canvas.fill({card.x, card.y, card.w, std::round(fit.padding + 8 * fit.px)}, faded(deep(panel.accent), 0.09f));
    draw_border(canvas, card, std::floor(max(2.0f, 0.008f * card.w)), deep(panel.accent));
    canvas.add_shield(card);

    Pen pen{canvas, fit, card.x + fit.padding, card.y + fit.padding, card.bottom() - fit.bottom_height};
    pen.header(panel);
    for (const InfoSection& section : panel.sections) {
        if (!pen.has_room(2 * ROW_PITCH)) break;
        pen.heading(section.title, panel.accent);
        for (const InfoRow& row : section.rows)
            if (pen.has_room(ROW_PITCH)) pen.row(row);
        pen.y += SECTION_GAP * fit.px;
    }
    if (!panel.gauges.empty() && pen.has_room(HEADING_HEIGHT + GAUGE_HEIGHT)) {
        pen.heading(panel.gauges_title, panel.accent);
        for (const InfoGauge& gauge : panel.gauges)
            if (pen.has_room(GAUGE_HEIGHT)) pen.gauge(gauge);
    }
    // As far from the card's lower edge as from its sides.
    pen.y = pen.clip + 2 * fit.gap - fit.padding;
    for (const InfoStepper& stepper : panel.steppers) pen.stepper(stepper);
    pen.buttons(panel.buttons);
    return card;
}

} // namespace vantrel::menu
