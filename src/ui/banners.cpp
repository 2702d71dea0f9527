#include "ui/banners.h"

#include "ui/widgets.h"

#include <cmath>

namespace vantrel::menu {
namespace {

struct Colours {
    Rgba fill, border, text;
};

Colours colours_of(Tone tone) {
    if (tone == Tone::Positive) return {{0.04f, 0.16f, 0.07f, 0.82f}, palette::GOOD, {0.7f, 1, 0.78f, 1}};
    return {{0.2f, 0.04f, 0.04f, 0.88f}, {1, 0.35f, 0.3f, 1}, {1, 0.72f, 0.66f, 1}};
}

constexpr f32 LEAST_CARD_WIDTH = 56;                                 // holds every name and price
constexpr f32 MENU_FRAME_BOTTOM = 0.955f, ABOVE_INSTRUMENTS = 0.75f; // of the window's height

} // namespace

BuildPanelSize build_panel_size(const Canvas& canvas) {
    const f32 edge = 0.012f * canvas.shorter_side, card = max(finger_size(canvas), LEAST_CARD_WIDTH / 0.94f);
    const f32 gap = max(0.17f * card, 8.0f), full_width = 5 * gap + 6 * 0.94f * card;
    const f32 right = canvas.width - (0.574f * card + 1.5f * edge), room = max(right - edge, 1.0f);
    const f32 info_card = min(canvas.shorter_side * (canvas.ui_scale > 1.05f ? 0.46f : 0.4f), 0.46f * canvas.width);
    const f32 wanted = min(info_card + edge, room / 2);
    const f32 spared = full_width > room - wanted ? max(room - full_width, edge) : wanted;
    const f32 k = min(1.0f, max(right - spared, 1.0f) / full_width);
    return {0.94f * card * k, 0.88f * card * k, gap * k, canvas.height - 1.5f * edge - (2 * 0.88f * card + gap) * k};
}

void draw(Canvas& canvas, const BannerView& view) {
    const Colours colours = colours_of(view.tone);
    const f32 right = view.right.value_or(canvas.width);
    const f32 full_px = max(canvas.height / 210, 2.0f), room = 0.94f * right - 8 * full_px;
    const f32 px = canvas.fitting_px(view.text, full_px, room), padding = 4 * px;
    const Label label = clip_text(canvas, view.text, px, 0.96f * right - 2 * padding);
    const f32 width = 2 * padding + label.width(px), height = 1.2f * padding + 7 * px;
    Rect panel{min((canvas.width - width) / 2, 0.98f * right - width), 0.82f * canvas.height, width, height};
    if (view.build_panel_open) panel.y = min(panel.y, build_panel_size(canvas).top - height);
    if (view.in_cockpit) panel.y = ABOVE_INSTRUMENTS * canvas.height - height;
    if (view.in_menu) panel.y = MENU_FRAME_BOTTOM * canvas.height - height / 2;
    canvas.fill(panel, {0, 0, 0, 0.9f}); // bright sand would shine through the fill
    canvas.fill(panel, colours.fill);
    draw_border(canvas, panel, std::round(max(0.003f * canvas.height, 1.0f)), colours.border);
    draw_text(canvas, label, panel.x + padding, panel.y + 0.6f * padding, px, colours.text);
}

void draw(Canvas& canvas, const MessageView& view) {
    const Colours colours = colours_of(view.tone);
    const f32 unit = canvas.shorter_side, room = 0.9f * canvas.width;
    const f32 px = canvas.fitting_px(view.text, max(unit / 90, 3.0f), room);
    const f32 height = max(0.085f * unit, 36.0f), width = max(0.45f * unit, 3 * height);
    canvas.cover(palette::SHADE);
    const f32 top = 0.38f * canvas.height;
    canvas.fill({0, top - 4 * px, canvas.width, 15 * px}, palette::BAND);
    draw_label_centered(canvas, clip_text(canvas, view.text, px, room + 1), canvas.width / 2, top, px, colours.text,
                        {0, 0.05f, 0.08f, 0.9f});
    draw_menu_button(canvas, {(canvas.width - width) / 2, 0.55f * canvas.height, width, height}, "В ГЛАВНОЕ МЕНЮ",
                     UiButton::GameQuitYes, {colours.border, CHOSEN.label}, 0.9f, max(0.32f * height / 7, 1.5f));
}

Tone tone_of_verdict(std::string_view verdict) {
    const bool good = verdict.starts_with("ПОБЕДА") || verdict.starts_with("СОПЕРНИК") || verdict.starts_with("НИЧЬЯ");
    return good ? Tone::Positive : Tone::Alert;
}

} // namespace vantrel::menu
