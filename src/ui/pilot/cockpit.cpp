// A dark frame around a hull camera's picture: keys along the top, the attitude at the left and in the middle, thrust
// at the right, and three panels below.
#include "ui/pilot/displays.h"
#include "ui/pilot/instruments.h"

#include <array>
#include <cmath>
#include <fmt/core.h>

namespace vantrel::menu {
namespace {

using enum UiButton::Code;

constexpr Rgba DARK{0.012f, 0.026f, 0.043f, 0.985f}, LINE{0.28f, 0.68f, 0.78f, 0.62f}, CYAN{0.42f, 0.9f, 1, 0.94f};
constexpr Rgba WHITE{0.84f, 0.97f, 1, 1}, GREEN{0.5f, 1, 0.7f, 1}, ORANGE{1, 0.66f, 0.4f, 1};
constexpr Rgba NORMAL{0.48f, 1, 0.7f, 1}, THRUST{1, 0.62f, 0.25f, 1};
constexpr f32 LOW_FUEL = 0.15f;

// Many measures stop growing in a window about so high, and the others must stop with them.
constexpr f32 GROWS_UP_TO = 1333;

// The measures that all parts share.
struct Frame {
    Canvas& canvas;
    const CockpitView& view;
    const f32 width = canvas.width, height = canvas.height, m = min(canvas.shorter_side, GROWS_UP_TO);
    const f32 top = clamp(0.072f * m, 48.0f, 96.0f), side = clamp(0.035f * m, 22.0f, 56.0f);
    const f32 bottom = max(height - clamp(0.225f * m, 150.0f, 270.0f), 0.36f * m + top);
    const f32 line = max(0.006f * m, 3.0f), margin = 0.012f * m, gap = max(0.018f * m, 10.0f);
    const f32 small_px = clamp(0.0026f * m, 1.8f, 3.4f);
    const f32 thrust_w = clamp(0.07f * m, 52.0f, 86.0f), thrust_x = width - side - thrust_w - 0.55f * margin;
    const f32 keys_w = 0.6f * (width - 2 * side), keys_x = (width - keys_w) / 2;
    const f32 keys_y = top + 2 * line, keys_h = clamp(0.045f * m, 24.0f, 60.0f);
    const usize camera = min<usize>(view.camera, 4);
};

// These take no press flash.
void add_key(Canvas& canvas, const Rect& box, UiButton button) {
    canvas.batch.layout.rects.push_back({box.x, box.y, box.right(), box.bottom(), button});
}

void draw_bezel(const Frame& f) {
    for (const Rect& part :
         {between(0, 0, f.width, f.top), between(0, f.top, f.side, f.bottom),
          between(f.width - f.side, f.top, f.width, f.bottom), between(0, f.bottom, f.width, f.height)})
        f.canvas.fill(part, DARK);
    draw_border(f.canvas, between(f.side - f.line, f.top, f.width - f.side + f.line, f.bottom), f.line, LINE);
}

void draw_title_bar(const Frame& f) {
    Canvas& canvas = f.canvas;
    const f32 title_px = clamp(0.0034f * f.m, 2.1f, 4.4f), exit_w = clamp(0.22f * f.m, 150.0f, 270.0f);
    const Rect exit{f.width - f.margin - exit_w, f.margin, exit_w, max(f.top - 2 * f.margin, 36.0f)};
    const Label title = canvas.label("СТРИЖ-01 // ВНЕШНИЕ КАМЕРЫ"), link = canvas.label("КАНАЛ 1  СВЯЗЬ НОРМА");
    const f32 left = f.side + f.gap, right = exit.x - f.gap;
    const f32 px = clamp((right - left - f.gap) / (title.width(1) + link.width(1)), 1.0f, title_px);
    draw_text(canvas, title, left, (f.top - 8 * px) / 2, px, WHITE);
    draw_text(canvas, link, right - link.width(px), (f.top - 8 * px) / 2, px, NORMAL);

    canvas.fill(exit, {0.14f, 0.055f, 0.08f, 0.96f});
    draw_rails(canvas, exit, f.line, {1, 0.5f, 0.58f, 1});
    draw_inside(canvas, canvas.touch_layout ? "ВЫЙТИ" : "ВЫЙТИ  [ESC]", exit, title_px, {1, 0.78f, 0.82f, 1});
    add_key(canvas, exit, FpExit);
}

void draw_camera_keys(const Frame& f) {
    Canvas& canvas = f.canvas;
    const f32 key_w = (f.keys_w - 4 * f.line) / 5;
    for (usize i = 0; i < 5; ++i) {
        const Rect key{f.keys_x + f32(i) * (key_w + f.line), f.keys_y, key_w, f.keys_h};
        const bool shown = i == f.camera;
        canvas.fill(key, shown ? Rgba{0.12f, 0.42f, 0.52f, 0.96f} : Rgba{0.03f, 0.13f, 0.19f, 0.86f});
        if (shown)
            canvas.fill({key.x, key.y, key.w, 1.4f * f.line}, {0.5f, 1, 0.95f, 1});
        else
            canvas.fill({key.x, key.bottom() - f.line, key.w, f.line}, LINE);
        const std::string_view name = HULL_CAMERA_NAMES[i];
        draw_inside(canvas, canvas.touch_layout ? std::string(name) : fmt::format("{} {}", i + 1, name), key,
                    clamp(0.06f * f.keys_h, 2.0f, 5.0f), shown ? Rgba{0.85f, 1, 1, 1} : Rgba{0.55f, 0.72f, 0.8f, 1});
        add_key(canvas, key, UiButton::Code(HopperCamNose + i));
    }

    const Label caption = canvas.label(fmt::format("CAM {}  {}  LIVE", f.camera + 1, HULL_CAMERA_NAMES[f.camera]));
    const f32 x = f.side + f.line, y = f.top + f.line,
              px = canvas.fitting_px(caption, f.small_px, f.keys_x - x - f.gap);
    canvas.fill({x, y, f.gap + caption.width(px), 11 * f.small_px}, {0.01f, 0.04f, 0.06f, 0.72f});
    draw_text(canvas, caption, x + f.gap / 2, y + 5 * f.small_px - 3.5f * px, px, CYAN);
}

void draw_pitch_panel(const Frame& f) {
    Canvas& canvas = f.canvas;
    const f32 width = clamp(0.21f * f.m, 140.0f, 300.0f);
    Rect box{f.side + f.line + f.gap / 2, f.top + f.line + 11 * f.small_px + 0.6f * f.gap, width, 1.12f * width};
    if (box.right() > f.keys_x) box.y = max(box.y, f.keys_y + f.keys_h + f.line);
    canvas.fill(box, {0.01f, 0.05f, 0.08f, 0.82f});
    draw_border(canvas, box, f.line, LINE);

    const f32 label_px = clamp(box.h * 0.085f / 7, 1.8f, 4.5f), value_px = clamp(box.h * 0.17f / 7, 3.0f, 8.0f);
    const f32 hint_px = clamp(box.h * 0.085f / 7, 2.0f, 3.6f);
    const f32 head = 7 * label_px + 2 * f.line, foot = 4 * f.line + 7 * (value_px + hint_px);
    const f32 room = max(box.h - head - foot, 0.35f * box.h), angle = degrees(f.view.pitch), size = std::abs(angle);
    const Rgba colour = size < 25 ? GREEN : size < 60 ? Rgba{0.7f, 0.95f, 1, 1} : Rgba{1, 0.7f, 0.3f, 1};
    draw_text(canvas, "ТАНГАЖ", box.x + 2 * f.line, box.y + 1.5f * f.line, label_px, CYAN);
    draw_ship_silhouette(canvas, {box.centre_x(), box.y + head + room / 2}, min(0.4f * room, 0.34f * width),
                         f.view.pitch, colour);
    draw_centred(canvas, fmt::format("{:.0f}°", size), box.centre_x(), box.bottom() - foot + f.line, value_px, colour);
    draw_inside(canvas,
                size < 3    ? "ГОРИЗОНТ"
                : angle > 0 ? "НОС ВВЕРХ"
                            : "НОС ВНИЗ",
                {box.x, box.bottom() - 7 * hint_px - 2 * f.line, box.w, 7 * hint_px}, hint_px, WHITE);
}

void draw_horizon(const Frame& f) {
    const Vec2 centre{f.width / 2, f.height / 2};
    const f32 half = 0.29f * (f.width - 2 * f.side), dot = max(0.006f * f.m, 4.0f);
    const f32 y = max(min(centre.y + 0.34f * f.height * f.view.pitch / 1.25f, f.bottom - 5 * f.line),
                      f.top + 3 * f.line + 11 * f.small_px);
    for (const f32 sign : {-1.0f, 1.0f}) {
        f.canvas.fill(centred_on({centre.x + sign * 0.64f * half, y}, 0.72f * half, 0.55f * f.line), LINE);
        for (const f32 tick : {0.1f, 0.2f})
            f.canvas.fill(centred_on({centre.x + sign * tick * half, y}, 0.55f * f.line, 2.4f * f.line), LINE);
        f.canvas.fill(centred_on(centre + Vec2{sign * 2.9f * dot, 0}, 2.4f * dot, 0.7f * f.line), CYAN);
    }
    f.canvas.fill(centred_on(centre, dot, dot), WHITE);
}

void draw_thrust_gauge(const Frame& f) {
    Canvas& canvas = f.canvas;
    const f32 height = clamp(0.46f * (f.bottom - f.top), 180.0f, 430.0f);
    const Rect box{f.thrust_x, (f.top + f.bottom - height) / 2, f.thrust_w, height};
    const Rect track{box.x + 0.34f * box.w, box.y + 0.17f * height, 0.32f * box.w, 0.7f * height};
    const f32 level = track.bottom() - clamp(f.view.throttle, 0.0f, 1.0f) * track.h;
    canvas.fill(box, {0.01f, 0.04f, 0.06f, 0.82f});
    draw_border(canvas, box, f.line, LINE);
    const f32 px = clamp(0.0025f * f.m, 1.7f, 3.1f);
    draw_inside(canvas, "ТЯГА", {box.x + f.line / 2, box.y + 2 * f.line, box.w - f.line, 7 * px}, px, CYAN);
    canvas.fill(track, {0.012f, 0.035f, 0.055f, 0.98f});
    canvas.fill(between(track.x, level, track.right(), track.bottom()), THRUST);
    for (const f32 share : {0.0f, 0.25f, 0.5f, 0.75f, 1.0f})
        for (const f32 across : {0.25f, 0.75f})
            canvas.fill(centred_on({box.x + across * box.w, track.y + share * track.h}, 0.14f * box.w, 0.45f * f.line),
                        LINE);
    canvas.fill(centred_on({box.centre_x(), level}, 0.64f * box.w, clamp(0.012f * f.m, 8.0f, 16.0f)),
                {1, 0.78f, 0.42f, 1});
    add_key(canvas, box, HopperThrottle);
}

struct Panel {
    Rect content; // below the title
    f32 height, padding, px;
};

Panel begin_panel(const Frame& f, const Rect& box, const Text& title) {
    const f32 padding = clamp(0.014f * f.m, 8.0f, 14.0f), px = clamp(0.0032f * f.m, 2.0f, 4.2f);
    const Rect inner = box.inset(padding);
    f.canvas.fill(box, {0.024f, 0.065f, 0.092f, 0.96f});
    draw_rails(f.canvas, box, f.line, LINE);
    draw_text_fit(f.canvas, title, inner.x, inner.y, inner.w, px, CYAN);
    f.canvas.fill({inner.x, inner.y + 7.6f * px, inner.w, 0.55f * f.line}, LINE);
    return {between(inner.x, inner.y + 7.6f * px + padding / 2, inner.right(), inner.bottom()), box.h, padding, px};
}

std::string whole(f32 value) { return fmt::format("{:.0f}", value); }
std::string compass(f32 degrees) { return whole(wrap(std::round(degrees) + 360, 360.0f)); }

Readout pad_readout(const CockpitView& view) {
    if (!view.pad) return {"ПАД", "—", "НЕТ", LINE};
    const f32 off = wrap(view.pad->degrees - view.heading_deg + 180, 360.0f) - 180;
    const char arrow = std::abs(off) <= 22.5f ? '^' : std::abs(off) >= 157.5f ? 'V' : off > 0 ? '>' : '<';
    const f64 metres = view.pad->distance_m;
    return {"ПАД",
            fmt::format("{} {}ГР", arrow, compass(view.pad->degrees)),
            metres < 1000 ? fmt::format("{:.0f}М", metres)
                          : fmt::format("{:.{}f}КМ", metres / 1000, metres < 100'000 ? 1 : 0),
            {0.6f, 0.92f, 1, 1}};
}

void draw_flight_panel(const Frame& f, const Rect& box) {
    const Panel panel = begin_panel(f, box, "ПОЛЁТ");
    const CockpitView& view = f.view;
    // Adding zero turns a negative zero into a plain one.
    Readout climb{"ВЕРТ.", fmt::format("{:+.0f}", std::round(view.vspeed_mps) + 0.0f), "М/С", WHITE};
    if (std::abs(view.vspeed_mps) > 0.3f) {
        climb.colour = view.vspeed_mps > 0 ? GREEN : ORANGE;
        climb.trend = view.vspeed_mps > 0 ? Direction::Up : Direction::Down;
    }
    const Readout rows[] = {{"ВЫСОТА", whole(max(view.alt_m, 0.0f)), "М", WHITE},
                            {"СКОРОСТЬ", whole(view.speed_mps), "М/С", {0.72f, 0.95f, 1, 1}},
                            climb,
                            {"КУРС", compass(view.heading_deg), "ГР", WHITE},
                            pad_readout(view)};
    const f32 pitch = panel.content.h / 5, px = clamp(0.62f * pitch / 7, 2.4f, 1.35f * panel.px);
    for (f32 y = panel.content.y; const Readout& row : rows) {
        draw_readout_row(f.canvas, panel.content.x, y, panel.content.w, row, max(0.8f * px, 2.0f), px);
        y += pitch;
    }
}

std::array<std::string_view, 3> hints(const CockpitView& view, bool touch) {
    constexpr std::string_view SKIP = "ЛЮБОЕ ДЕЙСТВИЕ - ПРОПУСТИТЬ ВСТУПЛЕНИЕ";
    if (view.intro && view.alt_m > 12'000)
        return {"СПУСК С ОРБИТЫ - ВРЕМЯ УСКОРЕНО", "ПРОГРАММА ВЕДЁТ КОРАБЛЬ К ПЛОЩАДКЕ", SKIP};
    if (view.intro) return {"ТОРМОЖЕНИЕ ДВИГАТЕЛЕМ - ЗАХОД НА ПОСАДКУ", "ЭКИПАЖ ВЫЙДЕТ ПОСЛЕ КАСАНИЯ", SKIP};
    if (touch)
        return {"НАКЛОНИ НОС К ГОРИЗОНТУ + ГАЗ = ВПЕРЁД", "ВЫСОТА ДЕРЖИТСЯ САМА   RCS: ВВЕРХ/ВНИЗ",
                "ДЖОЙСТИК: НОС/РЫСКАНИЕ   СВАЙП: КАМЕРА"};
    return {"R/F: НОС  W/S: ГАЗ  A/D: РЫСК.  Q/E: КРЕН", "SPACE/CTRL: ВЫСОТА ВЫШЕ/НИЖЕ (ИНАЧЕ САМА)",
            "1-5: КАМЕРЫ  МЫШЬ: ОБЗОР  T: ТРИМ  H: СПРАВКА"};
}

void draw_mode_panel(const Frame& f, const Rect& box) {
    Canvas& canvas = f.canvas;
    const bool touch = canvas.touch_layout;
    const Panel panel = begin_panel(f, box, f.view.intro || f.view.autopilot ? "АВТОПИЛОТ" : "РУЧНОЕ УПРАВЛЕНИЕ");
    const Rect& content = panel.content;
    const f32 key_h = clamp(0.19f * panel.height, 28.0f, 46.0f), key_w = (content.w - 0.6f * panel.padding) / 2;
    const auto lines = hints(f.view, touch);
    f32 px = panel.px;
    for (const std::string_view line : lines) px = canvas.fitting_px(line, px, content.w);
    const f32 pitch = clamp((content.h - key_h - panel.padding / 2) / 3, 8 * px, 10.5f * px);
    for (usize i = 0; i < lines.size(); ++i)
        draw_text(canvas, lines[i], content.x, content.y + 2 + f32(i) * pitch, px, WHITE);
    if (f.view.intro) return;

    const auto key = [&](f32 x, const Text& label, UiButton button, const Rgba& fill, const Rgba& colour) {
        const Rect rect{x, content.bottom() - key_h, key_w, key_h};
        canvas.fill(rect, fill);
        draw_rails(canvas, rect, 0.55f * f.line, colour);
        draw_inside(canvas, label, rect, px, colour);
        add_key(canvas, rect, button);
    };
    if (f.view.auto_trim)
        key(content.x, "ГОРИЗОНТ ВКЛ", HopperAutoTrim, {0.05f, 0.2f, 0.13f, 0.96f}, NORMAL);
    else
        key(content.x, touch ? "АВТОГОРИЗОНТ" : "ГОРИЗОНТ [T]", HopperAutoTrim, {0.035f, 0.1f, 0.14f, 0.96f}, CYAN);
    key(content.right() - key_w, touch ? "АВТОПОСАДКА" : "ПОСАДКА [L]", HopperAutoLand, {0.17f, 0.09f, 0.04f, 0.96f},
        {1, 0.62f, 0.3f, 1});
}

void draw_engine_panel(const Frame& f, const Rect& box) {
    Canvas& canvas = f.canvas;
    const Panel panel = begin_panel(f, box, "ДВИГАТЕЛЬ");
    const Rect& content = panel.content;
    const f32 label_px = max(0.85f * panel.px, 2.0f), value_px = max(panel.px, 2.2f);
    const f32 bar_h = clamp(0.013f * f.m, 7.0f, 16.0f);
    const bool low = f.view.fuel_frac < LOW_FUEL;
    f32 y = content.y;
    const auto gauge = [&](std::string_view label, f32 share, const Rgba& colour) {
        draw_readout_row(canvas, content.x, y, content.w, {label, whole(100 * share), "%", colour}, label_px, value_px);
        y += 0.35f * panel.padding + 7 * value_px;
        draw_bar_gauge(canvas, {content.x, y, content.w, bar_h}, share, colour);
        y += bar_h + 0.7f * panel.padding;
    };
    gauge("ТОПЛИВО", max(f.view.fuel_frac, 0.0f), low ? Rgba{1, 0.36f, 0.3f, 1} : Rgba{0.42f, 0.95f, 0.72f, 1});
    gauge("ТЯГА", clamp(f.view.throttle, 0.0f, 1.0f), THRUST);

    const bool up = f.view.rcs > 0.05f, down = f.view.rcs < -0.05f;
    const Label rcs = canvas.label(up ? "RCS ВВЕРХ" : down ? "RCS ВНИЗ" : "RCS ДЕРЖИТ");
    const Label fuel = canvas.label(low ? "! МАЛО ТОПЛИВА" : "НОРМА");
    const f32 px = clamp(content.w / (rcs.width(1) + fuel.width(1) + 12), 1.0f, label_px);
    const Rgba colour = up ? GREEN : down ? ORANGE : Rgba{0.6f, 0.85f, 0.95f, 1};
    if (up || down)
        draw_arrow(canvas, content.x + 2 * px, y + 3.5f * px, 2.4f * px, up ? Direction::Up : Direction::Down, colour);
    draw_text(canvas, rcs, content.x + (up || down ? 6 * px : 0), y, px, colour);
    draw_text(canvas, fuel, content.right() - fuel.width(px), y, px, low ? THRUST : NORMAL);
}

void draw_panels(const Frame& f) {
    const f32 gap = clamp(0.012f * f.m, 8.0f, 14.0f), width = f.width - 2 * f.margin - 2 * gap;
    const f32 y = f.bottom + gap, height = max(f.height - f.margin - y, 80.0f);
    draw_flight_panel(f, {f.margin, y, 0.29f * width, height});
    draw_mode_panel(f, {f.margin + 0.29f * width + gap, y, 0.4f * width, height});
    draw_engine_panel(f, {f.margin + 0.69f * width + 2 * gap, y, 0.31f * width, height});
}

struct KeyLook {
    Rgba bands[3], border, label;
};
constexpr KeyLook RESTING{{{0.08f, 0.22f, 0.3f, 0.96f}, {0.06f, 0.16f, 0.23f, 0.96f}, {0.04f, 0.11f, 0.17f, 0.96f}},
                          {0.42f, 0.85f, 0.98f, 0.92f},
                          {0.85f, 0.97f, 1, 1}};
constexpr KeyLook HELD{{{0.12f, 0.46f, 0.56f, 0.98f}, {0.09f, 0.36f, 0.47f, 0.98f}, {0.06f, 0.26f, 0.36f, 0.98f}},
                       {0.65f, 1, 0.95f, 1},
                       {0.96f, 1, 1, 1}};
constexpr KeyLook HELP{{{0.11f, 0.19f, 0.27f, 0.96f}, {0.08f, 0.15f, 0.22f, 0.96f}, {0.05f, 0.11f, 0.17f, 0.96f}},
                       {1, 0.82f, 0.35f, 1},
                       {1, 0.9f, 0.55f, 1}};

// Gives the face within its border. A held key sinks toward its shadow.
Rect draw_touch_key(Canvas& canvas, const Rect& box, UiButton button, const KeyLook& look, bool held) {
    const f32 depth = max(0.05f * box.w, 2.0f), border = held ? 1.5f * depth : depth;
    const Rect face{box.x, held ? box.y + depth : box.y, box.w, box.h}, inner = face.inset(border);
    canvas.fill({box.x + depth, box.y + depth, box.w, box.h}, {0, 0, 0, 0.35f});
    for (int band = 0; band < 3; ++band)
        canvas.fill({face.x, face.y + f32(band) * face.h / 3, face.w, face.h / 3 + 0.5f}, look.bands[band]);
    draw_border(canvas, face, border, look.border);
    canvas.fill({inner.x, inner.y, inner.w, max(0.16f * box.w, 2.0f)}, {1, 1, 1, 0.06f});
    if (held) canvas.fill(face, {0.4f, 1, 0.9f, 0.1f});
    add_key(canvas, box, button);
    return inner;
}

void draw_touch_controls(const Frame& f) {
    Canvas& canvas = f.canvas;
    const f32 reach = 0.11f * f.m, bar = max(0.06f * reach, 2.0f);
    const Vec2 rest{f.side + 1.35f * reach, f.bottom - 1.35f * reach};
    const TouchStick stick = f.view.stick.value_or(TouchStick{rest, rest});
    canvas.fill(centred_on(stick.origin, 2 * reach, bar), {0.6f, 0.9f, 1, 0.35f});
    canvas.fill(centred_on(stick.origin, bar, 2 * reach), {0.6f, 0.9f, 1, 0.35f});
    canvas.fill(centred_on(stick.knob(reach), 0.64f * reach, 0.64f * reach), {0.75f, 0.95f, 1, 0.55f});

    const f32 side = clamp(0.095f * f.m, 44.0f, 96.0f), gap = max(0.03f * f.m, 12.0f);
    const Vec2 cross{f.thrust_x - gap - 1.62f * side, f.bottom - gap - 1.62f * side};
    const auto key = [&](Vec2 way, Direction arrow, const Text& label, UiButton button, bool held) {
        const KeyLook& look = held ? HELD : RESTING;
        const Rect face =
            draw_touch_key(canvas, centred_on(cross + way * (1.12f * side), side, side), button, look, held);
        const f32 px = clamp(0.62f * side / canvas.text_width(label, 1), 1.0f, 4.6f);
        draw_centred(canvas, label, face.centre_x(), face.y + 0.06f * side, px, look.label);
        draw_arrow(canvas, face.centre_x(), face.centre_y() + 0.17f * side, 0.22f * side, arrow, look.label);
    };
    const auto [rcs, roll] = f.view.touch_keys;
    key({0, -1}, Direction::Up, "RCS", HopperRcsUp, rcs > 0);
    key({0, 1}, Direction::Down, "RCS", HopperRcsDown, rcs < 0);
    key({-1, 0}, Direction::Left, "КРЕН", HopperRollLeft, roll < 0);
    key({1, 0}, Direction::Right, "КРЕН", HopperRollRight, roll > 0);

    const f32 help = clamp(0.06f * f.m, 30.0f, 64.0f);
    Rect box{f.thrust_x - help - gap, f.top + gap, help, help};
    if (box.x < f.keys_x + f.keys_w) box.x = f.thrust_x; // in a narrow window the camera keys reach that far
    draw_inside(canvas, "?", draw_touch_key(canvas, box, HopperHelp, HELP, false), clamp(help / 14, 3.0f, 9.0f),
                HELP.label);
}

} // namespace

void draw(Canvas& canvas, const CockpitView& view) {
    const Frame frame{canvas, view};
    canvas.clear();
    for (const auto part :
         {draw_bezel, draw_title_bar, draw_camera_keys, draw_pitch_panel, draw_horizon, draw_thrust_gauge, draw_panels})
        part(frame);
    if (canvas.touch_layout) draw_touch_controls(frame);
}

void draw(Canvas& canvas, const AutopilotNoticeView& view) {
    const f32 alpha = 1 - clamp((view.intro_clock_s - 4) / 2, 0.0f, 1.0f);
    if (alpha <= 0) return;
    const Label text = canvas.label("УПРАВЛЕНИЕ ЗАБЛОКИРОВАНО - КОРАБЛЬ ЛЕТИТ НА АВТОПИЛОТЕ");
    const f32 px = canvas.fitting_px(text, max(0.003f * canvas.shorter_side, 2.0f), 0.7f * canvas.width);
    const Rect box = centred_on({canvas.width / 2, 0.62f * canvas.height}, text.width(px) + 14 * px, 17 * px);
    canvas.fill(box, faded(DARK, 0.85f * alpha));
    draw_rails(canvas, box, max(0.8f * px, 1.0f), faded(ORANGE, alpha));
    draw_centred(canvas, text, box.centre_x(), box.centre_y() - 3.5f * px, px, faded(palette::CAUTION, alpha));
}

} // namespace vantrel::menu
