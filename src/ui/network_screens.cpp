#include "ui/network_screens.h"

#include "ui/widgets.h"

#include <cmath>
#include <fmt/core.h>

namespace vantrel::menu {
namespace {

constexpr usize GAME_ROWS = 5;
constexpr Rgba OPEN_GAME{0.55f, 1, 0.65f, 1}, ADVICE{0.7f, 0.9f, 0.8f, 0.95f}, STATUS{0.95f, 0.85f, 0.55f, 0.95f};
constexpr ButtonStyle JOINING{OPEN_GAME, {0.85f, 1, 0.9f, 1}};

// Centred, and shrunk to the room. What a server says may be too long even so.
void draw_line(Canvas& canvas, const Text& text, f32 top, f32 px, f32 room, const Rgba& colour) {
    px = canvas.fitting_px(text, px, room);
    draw_label_centered(canvas, clip_text(canvas, text, px, room + 1), canvas.width / 2, top, px, colour,
                        palette::SHADOW);
}

struct LobbyMeasures {
    f32 unit, glow, room, status_px, top, button_height;

    f32 label_px(f32 share) const { return max(share * button_height / 7, 1.5f); }
};

void draw_games(Canvas& canvas, const LobbyView& view, const LobbyMeasures& m, f32 bottom) {
    const f32 top = m.top + m.button_height + 0.03f * canvas.shorter_side, gap = 0.012f * canvas.shorter_side;
    if (view.games.empty() && view.waiting) return; // the status says it all
    if (view.games.empty())
        return draw_line(canvas, "ОТКРЫТЫХ ИГР НЕТ: СОЗДАЙ СВОЮ ИЛИ ОБНОВИ СПИСОК", top, 0.9f * m.status_px, m.room,
                         ADVICE);
    const f32 height = min(max(0.85f * m.button_height, 30.0f), (bottom - top) / GAME_ROWS - gap);
    const f32 width = min(0.8f * m.unit, 0.85f * canvas.width);
    const Rows rows{{(canvas.width - width) / 2, top, width, height}, gap};
    for (usize row = 0; row < min(view.games.size(), GAME_ROWS); ++row) {
        const std::string text = fmt::format("ИГРА {}: {} — ИГРАТЬ", view.games[row].id, view.games[row].name);
        const f32 px = canvas.fitting_px(text, 0.3f * height / 7, width - height);
        draw_menu_button(canvas, rows[row], clip_text(canvas, text, px, width - height + 1),
                         UiButton::Code(UiButton::NetJoin0 + row), JOINING, 0.85f, px);
    }
}

void draw_host_and_refresh(Canvas& canvas, const LobbyView& view, const LobbyMeasures& m) {
    const f32 width = min(0.4f * m.unit, 0.42f * canvas.width), apart = 0.01f * canvas.shorter_side;
    const char* const host = view.waiting ? "ОЖИДАНИЕ СОПЕРНИКА" : "СОЗДАТЬ ИГРУ";
    const char* const refresh = "ОБНОВИТЬ СПИСОК";
    const f32 px = canvas.fitting_px(host, canvas.fitting_px(refresh, m.label_px(0.3f), 0.86f * width), 0.86f * width);
    draw_menu_button(canvas, {canvas.width / 2 - width - apart, m.top, width, m.button_height}, host, UiButton::NetHost,
                     view.waiting ? JOINING : PRIMARY, m.glow, px);
    draw_menu_button(canvas, {canvas.width / 2 + apart, m.top, width, m.button_height}, refresh, UiButton::NetRefresh,
                     SECONDARY, m.glow, px);
}

} // namespace

void draw(Canvas& canvas, const LobbyView& view) {
    const f32 unit = canvas.shorter_side * canvas.capped_scale, h = canvas.height;
    const f32 title_px = max(unit / 110, 3.0f), status_px = max(unit / 150, 2.0f),
              status_top = 0.09f * h + 10 * title_px;
    const Rect frame = Rect{0, 0, canvas.width, h}.inset(0.045f * h);
    const LobbyMeasures m{.unit = unit,
                          .glow = 0.85f + 0.15f * std::sin(2.2f * view.time_s),
                          .room = frame.w - 0.06f * canvas.shorter_side,
                          .status_px = status_px,
                          .top = status_top + 10 * status_px,
                          .button_height = max(0.085f * unit, 34.0f)};
    const auto centred = [&](f32 top, f32 width) {
        return Rect{(canvas.width - width) / 2, top, width, m.button_height};
    };
    const Rect back = centred(frame.bottom() - 0.02f * canvas.shorter_side - m.button_height,
                              max(0.34f * unit, 2.5f * m.button_height));

    canvas.clear();
    draw_frame(canvas, frame, 0.07f * h, max(0.006f * h, 2.0f), palette::FRAME);
    draw_line(canvas, "СЕТЕВАЯ ИГРА", 0.09f * h, title_px, m.room, palette::ACCENT);
    draw_line(canvas, view.status, status_top, status_px, m.room, STATUS);
    if (view.world_loaded) {
        draw_line(canvas, "ЗАВЕРШИ ТЕКУЩУЮ ИГРУ: МЕНЮ - ВЫЙТИ В ГЛАВНОЕ МЕНЮ", m.top, status_px, m.room, ADVICE);
    } else if (view.connected) {
        draw_host_and_refresh(canvas, view, m);
        draw_games(canvas, view, m, back.y);
    } else {
        draw_menu_button(canvas, centred(m.top, min(0.6f * unit, 0.8f * canvas.width)), "ТЕСТОВЫЙ СЕРВЕР VANTREL",
                         UiButton::NetServer0, PRIMARY, m.glow, m.label_px(0.32f));
    }
    draw_menu_button(canvas, back, "НАЗАД", UiButton::NetBack, LEAVING, m.glow, m.label_px(0.4f));
}

void draw(Canvas& canvas, const ConnectionLostView& view) {
    constexpr std::string_view TITLE = "СВЯЗЬ ПОТЕРЯНА";
    const f32 unit = canvas.shorter_side, room = 0.9f * canvas.width;
    canvas.cover({0.05f, 0.02f, 0, 0.55f});
    canvas.fill({0, 0.3f * canvas.height, canvas.width, 0.22f * canvas.height}, palette::BAND);
    draw_line(canvas, TITLE, 0.34f * canvas.height, max(unit / 90, 3.0f), room, palette::CAUTION);
    if (view.detail != TITLE)
        draw_line(canvas, view.detail, 0.45f * canvas.height, max(unit / 150, 2.0f), room, {0.85f, 0.92f, 1, 1});

    const f32 height = max(0.085f * unit, 36.0f), width = max(0.3f * unit, 2.6f * height), apart = 0.02f * unit;
    const f32 top = 0.56f * canvas.height, px = max(0.32f * height / 7, 1.5f);
    draw_menu_button(canvas, {canvas.width / 2 - apart - width, top, width, height}, "ЖДАТЬ", UiButton::ReconnectWait,
                     CHOSEN, 0.9f, px);
    draw_menu_button(canvas, {canvas.width / 2 + apart, top, width, height}, "ВЫЙТИ", UiButton::GameQuitYes,
                     {{1, 0.72f, 0.3f, 1}, {1, 0.95f, 0.85f, 1}}, 0.9f, px);
}

} // namespace vantrel::menu
