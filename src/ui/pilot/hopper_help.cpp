#include "ui/pilot/displays.h"
#include "ui/pilot/instruments.h"

#include <initializer_list>
#include <span>

namespace vantrel::menu {
namespace {

constexpr Rgba BRIGHT{0.55f, 0.95f, 1, 1}, BODY{0.87f, 0.96f, 1, 1}, STEP{1, 0.86f, 0.42f, 1};

struct Control {
    std::optional<Direction> mark; // a dot without one
    std::string_view text;
};

constexpr Control KEYBOARD[] = {
    {Direction::Up, "R - нос вверх     F - нос вниз (тангаж)"},
    {{}, "A / D - рыскание (поворот курса)"},
    {{}, "W / S - больше / меньше тяги"},
    {Direction::Up, "SPACE - набрать высоту   CTRL - снизиться"},
    {Direction::Left, "Q - крен влево     E - крен вправо"},
    {{}, "МЫШЬ - поворот камеры обзора (не корабля)"},
    {{}, "1-5 - выбор камеры   H - эта справка"},
    {{}, "T - автогоризонт     ESC - выход/посадка"},
};

constexpr Control TOUCH[] = {
    {{}, "ДЖОЙСТИК СЛЕВА - наклон носа и рыскание"},
    {{}, "СЛАЙДЕР СПРАВА - тяга главного двигателя"},
    {Direction::Up, "RCS ВВЕРХ - набрать высоту (иначе держится сама)"},
    {Direction::Down, "RCS ВНИЗ - снизиться / сесть"},
    {Direction::Left, "КРЕН ВЛЕВО - наклон корпуса влево"},
    {Direction::Right, "КРЕН ВПРАВО - наклон корпуса вправо"},
    {{}, "СВАЙП СПРАВА - поворот камеры обзора"},
    {{}, "ВКЛАДКИ ВВЕРХУ - выбор камеры (нос/бок/низ)"},
};

// The page's measures, and a pen that goes down its body. What would cross the window's edge is left out whole.
struct Sheet {
    bool shows(f32 top, f32 height) const { return top >= window.y && top + height <= window.bottom(); }

    Canvas& canvas;
    const f32 m = canvas.shorter_side;
    const Rect page =
        centred_on({canvas.width / 2, canvas.height / 2}, min(0.86f * canvas.width, 2.7f * m), 0.92f * canvas.height);
    const f32 line = max(2.0f, 0.004f * m), pad = max(12.0f, 0.028f * m), chip = clamp(0.052f * m, 16.0f, 40.0f);
    const f32 left = page.x + pad, width = page.w - 2 * pad;
    const f32 px = max(0.5f, min(clamp(0.02f * m, 0.5f, 5.6f), (width - chip - 0.8f * pad) / 408)); // 68 characters
    const f32 title_px = min(clamp(0.03f * m, 3.5f, 9.0f), 1.7f * px),
              heading_px = min(clamp(0.026f * m, 3.0f, 6.6f), 1.28f * px);
    const f32 pitch = 9.2f * px, band = 1.4f * pad + 7 * title_px;
    const Rect window =
        between(left, page.y + band + 0.6f * pad, left + width, page.bottom() - pad - clamp(0.085f * m, 44.0f, 96.0f));
    f32 y = 0;
};

void heading(Sheet& s, const Text& text) {
    s.y += 0.7f * s.pitch;
    if (s.shows(s.y, 7 * s.heading_px)) draw_text(s.canvas, text, s.left, s.y, s.heading_px, BRIGHT);
    if (s.shows(s.y, 7.6f * s.heading_px + s.line))
        s.canvas.fill({s.left, s.y + 7.6f * s.heading_px, s.width, max(1.5f, 0.7f * s.line)}, {0.3f, 0.6f, 0.7f, 0.7f});
    s.y += 9.2f * s.heading_px;
}

void lines(Sheet& s, const Rgba& colour, std::initializer_list<std::string_view> texts) {
    for (const std::string_view text : texts) {
        if (s.shows(s.y, 7 * s.px)) draw_text(s.canvas, text, s.left, s.y, s.px, colour);
        s.y += s.pitch;
    }
}

void diagram(Sheet& s) {
    constexpr Rgba ORANGE{1, 0.63f, 0.28f, 1}, GREEN{0.5f, 1, 0.66f, 1};
    Canvas& canvas = s.canvas;
    const Rect box{s.left, s.y + 0.35f * s.pitch, s.width, clamp(0.24f * s.width, 0.13f * s.m, 0.22f * s.m)};
    s.y = box.bottom() + 0.5f * s.pitch;
    if (!s.shows(box.y, box.h)) return;
    const f32 ground = box.y + 0.72f * box.h, size = 0.24f * box.h;
    const Vec2 ship{box.x + 0.17f * box.w, ground - 1.15f * size};
    canvas.fill(box, {0.02f, 0.05f, 0.09f, 1});
    draw_rails(canvas, box, s.line, {0.25f, 0.55f, 0.65f, 0.8f});
    canvas.fill({box.x + 2 * s.line, ground, box.w - 4 * s.line, max(2.0f, 0.018f * box.h)},
                {0.72f, 0.46f, 0.32f, 0.95f});
    draw_ship_silhouette(canvas, ship, size, 0.35f, {0.7f, 0.95f, 1, 1});
    draw_centred(canvas, "НОС 20°", ship.x, ground + 3 * s.px, 0.9f * s.px, {0.8f, 0.9f, 1, 1});
    draw_arrow(canvas, box.x + 0.66f * box.w, ship.y, 0.15f * box.h, Direction::Right, ORANGE);
    draw_text(canvas, "ЛЕТИШЬ ВПЕРЁД", box.x + 0.42f * box.w, ship.y - 3.5f * s.px, s.px, ORANGE);
    draw_arrow(canvas, ship.x + 1.5f * size, ship.y - 0.3f * size, 0.1f * box.h, Direction::Up, GREEN);
    draw_text(canvas, "ВЫСОТА ДЕРЖИТСЯ САМА", box.x + 3 * s.line, box.y + s.line + 2 * s.px, s.px, GREEN);
}

void controls(Sheet& s, std::span<const Control> rows) {
    constexpr Rgba MARK{0.9f, 0.98f, 1, 1};
    const f32 height = max(s.chip, 7 * s.px);
    for (const Control& row : rows) {
        const Rect chip{s.left, s.y, s.chip, s.chip};
        s.y += height + 0.28f * s.pitch;
        if (!s.shows(chip.y, height)) continue;
        s.canvas.fill(chip, {0.06f, 0.17f, 0.24f, 1});
        draw_border(s.canvas, chip, max(1.5f, 0.06f * chip.w), {0.5f, 0.9f, 1, 1});
        if (row.mark)
            draw_arrow(s.canvas, chip.centre_x(), chip.centre_y(), 0.28f * chip.w, *row.mark, MARK);
        else
            s.canvas.fill(chip.inset(0.42f * chip.w), MARK);
        draw_text(s.canvas, row.text, chip.right() + 0.5f * s.pad, chip.centre_y() - 3.5f * s.px, s.px, BODY);
    }
}

void camera_tabs(Sheet& s) {
    const f32 gap = 0.4f * s.pad;
    Rect tab{s.left, s.y + 0.2f * s.pitch, (s.width - 4 * gap) / 5, 0.05f * s.m};
    s.y = tab.bottom() + 0.4f * s.pitch;
    if (!s.shows(tab.y, tab.h)) return;
    for (const std::string_view name : HULL_CAMERA_NAMES) {
        const bool first = name == HULL_CAMERA_NAMES[0];
        s.canvas.fill(tab, first ? Rgba{0.12f, 0.42f, 0.52f, 1} : Rgba{0.04f, 0.14f, 0.2f, 1});
        if (first) s.canvas.fill({tab.x, tab.y, tab.w, 1.4f * s.line}, {0.5f, 1, 0.95f, 1});
        draw_inside(s.canvas, name, tab, clamp(0.4f * tab.h / 7, 2.0f, 4.5f),
                    first ? Rgba{0.9f, 1, 1, 1} : Rgba{0.6f, 0.75f, 0.82f, 1});
        tab.x += tab.w + gap;
    }
}

void body(Sheet& s) {
    const bool touch = s.canvas.touch_layout;
    heading(s, "ГЛАВНОЕ - ПОЛЁТ ГОРИЗОНТАЛЬНО");
    lines(s, BODY,
          {"Высоту дюзы RCS держат САМИ - корабль не падает.", "Чтобы лететь вперёд к далёкой точке: наклони НОС",
           "к горизонту (0-30 гр) и дай ТЯГУ - разгонишься", "горизонтально. RCS вверх/вниз меняют высоту."});
    diagram(s);
    heading(s, "ПОШАГОВО");
    lines(s, STEP,
          {"1. Взлёт: задери НОС и дай ТЯГУ (или RCS ВВЕРХ).", "2. В воздухе высота держится сама — не упадёшь.",
           "3. Опусти НОС почти к горизонту (индикатор слева).", "4. Дай полную ТЯГУ — разгон вперёд к цели.",
           "5. Над целью: убери ТЯГУ.", "6. Нажми ВЫЙТИ — корабль сядет автоматически."});
    heading(s, touch ? "ОРГАНЫ - СЕНСОР" : "ОРГАНЫ - КЛАВИАТУРА");
    controls(s, touch ? TOUCH : KEYBOARD);
    heading(s, "КАМЕРЫ ОБЗОРА");
    lines(s, BODY,
          {"Вкладки вверху экрана переключают камеру: НОС,", "ПРАВ, КОРМА, ЛЕВ и НИЗ (обзор пыли при взлёте).",
           touch ? "Свайп справа поворачивает взгляд камеры." : "Мышь поворачивает взгляд камеры."});
    camera_tabs(s);
    heading(s, "ПРИБОРЫ - НИЖНЯЯ КОНСОЛЬ");
    lines(s, BODY,
          {"ВЫСОТА / СКОРОСТЬ / ВЕРТИКАЛЬ / КУРС - слева.", "ПАД - азимут и дистанция до своей площадки.",
           "ДВИГАТЕЛЬ - топливо и тяга; следи за топливом.", "АВТОГОРИЗОНТ - плавно выравнивает нос к горизонту."});
}

void add_close_key(Canvas& canvas, const Rect& box) {
    canvas.batch.layout.rects.push_back({box.x, box.y, box.right(), box.bottom(), UiButton::HopperHelp});
}

void title_band(const Sheet& s) {
    const f32 side = clamp(0.055f * s.m, 28.0f, 60.0f);
    const Rect close{s.left + s.width - side, s.page.y + (s.band - side) / 2, side, side};
    draw_text(s.canvas, "КАК УПРАВЛЯТЬ КОРАБЛЁМ", s.left, s.page.y + s.pad, s.title_px, BRIGHT);
    s.canvas.fill(close, {0.16f, 0.05f, 0.07f, 1});
    draw_border(s.canvas, close, max(2.0f, 0.06f * side), {1, 0.5f, 0.55f, 1});
    draw_cross_icon(s.canvas, close, {1, 0.82f, 0.85f, 1});
    add_close_key(s.canvas, close);
    s.canvas.fill({s.left, s.page.y + s.band, s.width, s.line}, {0.3f, 0.7f, 0.8f, 0.7f});
}

void close_button(const Sheet& s) {
    const f32 width = min(0.34f * s.page.w, 1.2f * s.m), height = clamp(0.075f * s.m, 38.0f, 88.0f);
    const Rect box{s.page.centre_x() - width / 2, s.page.bottom() - s.pad - height, width, height};
    s.canvas.fill(box, {0.1f, 0.3f, 0.38f, 1});
    draw_border(s.canvas, box, s.line, BRIGHT);
    draw_inside(s.canvas, s.canvas.touch_layout ? "ЗАКРЫТЬ" : "ЗАКРЫТЬ [H]", box.inset(2 * s.line), height / 14,
                BRIGHT);
    add_close_key(s.canvas, box);
}

} // namespace

f32 draw(Canvas& canvas, const HopperHelpView& view) {
    Sheet s{canvas};
    canvas.cover({0, 0, 0, 0.66f});
    canvas.fill(s.page, {0.045f, 0.075f, 0.115f, 1});
    draw_border(canvas, s.page, s.line, BRIGHT);
    title_band(s);

    const f32 first = s.y = s.window.y - view.scroll + 0.3f * s.pad;
    body(s);
    const f32 content = s.y + 0.5f * s.pitch - first, hidden = max(content - s.window.h, 0.0f);
    if (hidden > 1) {
        const Rect track{s.page.right() - 3 * s.line, s.window.y, 1.6f * s.line, s.window.h};
        const f32 thumb = clamp(track.h / content, 0.08f, 1.0f) * track.h;
        canvas.fill(track, {0.15f, 0.3f, 0.36f, 0.6f});
        canvas.fill({track.x, track.y + (track.h - thumb) * clamp(view.scroll / hidden, 0.0f, 1.0f), track.w, thumb},
                    {0.5f, 0.9f, 1, 0.9f});
    }
    close_button(s);
    return hidden;
}

} // namespace vantrel::menu
