// The subject has the middle of the picture. Its figures and their editor stand on the left, the switches on the
// right, and the keys are told below.
#include "ui/viewer_panel.h"

#include "ui/hud/style.h"

#include <fmt/core.h>

namespace vantrel::menu {
namespace {

using enum UiButton::Code;

constexpr std::string_view PHASE_LABELS[] = {"СТВОРКИ", "РАМПА", "ОПОРЫ", "СТРОЙКА"};
constexpr std::string_view TAB_LABELS[] = {"ФОРМА И ЦЕНА", "РАБОТА"};
constexpr Rgba TRACK{0.03f, 0.07f, 0.11f, 1};

// The layout is made for a window 800 units high, and shrinks to keep 640 x 720 of them in a smaller one.
struct Measures {
    explicit Measures(const Canvas& canvas)
        : unit(min(canvas.shorter_side / 800 * canvas.ui_scale, min(canvas.width / 640, canvas.height / 720))) {}

    f32 unit;
    f32 margin = std::round(10 * unit), padding = std::round(12 * unit), gap = std::round(6 * unit);
    f32 px = crisp(1.5f * unit), line = std::round(20 * unit), button = std::round(36 * unit);
    f32 left_width = max(std::round(392 * unit), 264.0f); // letters do not shrink below one pixel
    f32 right_width = std::round(180 * unit);
};

void draw_line(Canvas& canvas, const Measures& m, const Rect& row, const Text& text, const Rgba& colour) {
    draw_text_fit(canvas, text, row.x, row.centre_y() - 3.5f * m.px, row.w, m.px, colour);
}

void draw_key(Canvas& canvas, const Measures& m, const Rect& rect, const Text& text, UiButton button,
              const Rgba& colour) {
    canvas.fill(rect, palette::PLATE);
    draw_border(canvas, rect, max(std::round(m.unit), 1.0f), deep(colour));
    const f32 px = crisp(canvas.fitting_px(text, rect.h / 21, 0.9f * rect.w));
    draw_text(canvas, text, rect.centre_x() - canvas.text_width(text, px) / 2, rect.centre_y() - 3.5f * px, px, colour);
    canvas.add_button(rect, button);
}

Rgba lit_if(bool on) { return on ? palette::GOOD : palette::HINT; }

Rect half_of(const Rect& row, usize half, f32 gap) {
    const f32 width = std::floor((row.w - gap) / 2);
    return {half == 0 ? row.x : row.right() - width, row.y, width, row.h};
}

// Hands out the rows of a plate from the top.
struct Column {
    Rect take(f32 height, f32 gap = 0) {
        y += height + gap;
        return {x, y - height - gap, width, height};
    }

    f32 x, y, width;
};

Column draw_left_plate(Canvas& canvas, const Measures& m, f32 top, f32 content_height) {
    draw_plate(canvas, {m.margin, top, m.left_width, content_height + 2 * m.padding}, palette::FRAME, palette::ACCENT);
    return {m.margin + m.padding, top + m.padding, m.left_width - 2 * m.padding};
}

void draw_phase(Canvas& canvas, const Measures& m, const Rect& row, std::string_view label, f32 value, bool selected) {
    const Rgba colour = selected ? palette::CAUTION : palette::HINT;
    if (selected) draw_arrow(canvas, row.x + 4 * m.unit, row.centre_y(), 4 * m.unit, Direction::Right, colour);
    draw_line(canvas, m, {row.x + 16 * m.unit, row.y, 0.36f * row.w, row.h}, label, colour);
    const Rect track = snapped({row.x + 0.43f * row.w, row.centre_y() - 3 * m.unit, 0.42f * row.w, 6 * m.unit});
    canvas.fill(track, TRACK);
    canvas.fill({track.x, track.y, track.w * value, track.h}, deep(colour));
    draw_line(canvas, m, {row.x + 0.88f * row.w, row.y, 0.12f * row.w, row.h}, fmt::format("{:.2f}", value), colour);
}

// Gives the plate's lower edge.
f32 draw_figures(Canvas& canvas, const Measures& m, const ViewerPanelView& view) {
    Column column = draw_left_plate(canvas, m, m.margin, 9 * m.line + m.button + m.gap);
    draw_line(canvas, m, column.take(m.line), "ОСМОТР:", palette::HINT);
    const Rect title = column.take(m.button);
    const f32 title_px = crisp(canvas.fitting_px(view.name, 3 * m.unit, title.w));
    draw_text(canvas, view.name, title.x, title.centre_y() - 4.5f * title_px, title_px, palette::ACCENT);
    draw_line(canvas, m, column.take(m.line),
              fmt::format("ДЛИНА {:.1f}  ШИРИНА {:.1f}  ВЫСОТА {:.1f} М", view.length_m, view.width_m, view.height_m),
              palette::TEXT);
    draw_line(canvas, m, column.take(m.line), fmt::format("ВЕРШИН {}", view.vertex_count), palette::TEXT);
    draw_line(canvas, m, column.take(m.line, m.gap),
              fmt::format("КАМЕРА {:.0f} М   АЗИМУТ {:.0f}   ПОДЪЁМ {:.0f}", view.distance_m, view.azimuth_deg,
                          view.elevation_deg),
              palette::TEXT);
    draw_line(canvas, m, column.take(m.line), "ФАЗЫ:", palette::HINT);
    for (usize i = 0; i < view.phases.size(); ++i)
        draw_phase(canvas, m, column.take(m.line), PHASE_LABELS[i], view.phases[i], i == view.selected_phase);
    return column.y + m.padding;
}

void draw_param(Canvas& canvas, const Measures& m, const Rect& row, const ViewerParamRow& param) {
    const ViewerParamSpec& spec = param.spec();
    const Rgba colour = param.changed() ? palette::CAUTION : palette::TEXT;
    const f32 key = row.h + m.gap, value_width = std::round(0.27f * row.w);
    const Rect minus{row.right() - 2 * key - value_width, row.y, key, row.h},
        plus{row.right() - key, row.y, key, row.h};
    if (param.changed()) canvas.fill({row.x - m.gap - m.unit, row.y, std::ceil(2 * m.unit), row.h}, deep(colour));
    // Alone, the Russian word is translated as the altitude of a flight.
    const std::string_view label = spec.key == "height" ? "HEIGHT" : spec.label;
    draw_line(canvas, m, {row.x, row.y, minus.x - row.x - m.gap, row.h}, label, colour);

    const std::string number = spec.step >= 1 ? fmt::format("{}", param.value) : fmt::format("{:.1f}", param.value);
    const std::string value = spec.unit.empty() ? number : fmt::format("{} {}", number, canvas.label(spec.unit).text);
    const f32 px = canvas.fitting_px(value, m.px, value_width);
    draw_text(canvas, value, minus.right() + (value_width - canvas.text_width(value, px)) / 2,
              row.centre_y() - 3.5f * px, px, colour);
    draw_key(canvas, m, minus, "-", {ViewerParamDec, param.index}, palette::ACCENT);
    draw_key(canvas, m, plus, "+", {ViewerParamInc, param.index}, palette::ACCENT);
}

void draw_editor(Canvas& canvas, const Measures& m, const ViewerPanelView& view, f32 top) {
    if (view.rows.empty()) {
        Column column = draw_left_plate(canvas, m, top, m.line);
        return draw_line(canvas, m, column.take(m.line), "У ЭТОГО ОБЪЕКТА ПАРАМЕТРОВ НЕТ", palette::HINT);
    }
    const u8 tab = min<u8>(view.tab, 1);
    std::vector<ViewerParamRow> rows = view.rows;
    std::erase_if(rows, [tab](const ViewerParamRow& row) { return row.spec().group != tab; });

    const f32 height = std::round(32 * m.unit);
    Column column = draw_left_plate(canvas, m, top, m.line + f32(rows.size() + 2) * (height + m.gap));
    draw_line(canvas, m, column.take(m.line, m.gap), fmt::format("ПАРАМЕТРЫ: {}", view.name), palette::ACCENT);
    const Rect tabs = column.take(height, m.gap);
    for (u8 i = 0; i < 2; ++i)
        draw_key(canvas, m, half_of(tabs, i, m.gap), TAB_LABELS[i], {ViewerParamsTab, i}, lit_if(i == tab));
    for (const ViewerParamRow& row : rows) draw_param(canvas, m, column.take(height, m.gap), row);
    draw_key(canvas, m, column.take(height), "СБРОС", ViewerParamsReset,
             view.edited ? palette::CAUTION : palette::HINT);
}

void draw_switches(Canvas& canvas, const Measures& m, const ViewerPanelView& view) {
    Column column{canvas.width - m.margin - m.right_width, m.margin, m.right_width};
    const f32 height = std::round(44 * m.unit);
    const Rect arrows = column.take(height, 3 * m.gap);
    for (const bool next : {false, true}) {
        const Rect key = half_of(arrows, next, m.gap);
        draw_key(canvas, m, key, "", next ? ViewerNext : ViewerPrev, palette::ACCENT);
        draw_arrow(canvas, key.centre_x(), key.centre_y(), 10 * m.unit, next ? Direction::Right : Direction::Left,
                   palette::ACCENT);
    }
    for (usize i = 0; i < view.layers.size(); ++i)
        draw_key(canvas, m, column.take(height, m.gap), VIEWER_LAYER_LABELS[i], UiButton::Code(ViewerLayerShapes + i),
                 lit_if(view.layers[i]));
    column.take(2 * m.gap);
    draw_key(canvas, m, column.take(height, 3 * m.gap), "ПАРАМЕТРЫ", ViewerParams,
             view.editor_shown ? palette::GOOD : palette::ACCENT);
    draw_key(canvas, m, column.take(height), "ВЫХОД", ViewerExit, palette::LEAVE);
}

void draw_hints(Canvas& canvas, const Measures& m) {
    constexpr std::string_view HINTS[2][2] = {
        {"ЛКМ - ПОВОРОТ   КОЛЕСО - ЗУМ   ВЛЕВО ВПРАВО - ОБЪЕКТ   ESC - ВЫХОД",
         "1-4 - ВЫБОР ФАЗЫ   ВВЕРХ ВНИЗ - ЗНАЧЕНИЕ   C - КАРКАС ФОРМ"},
        {"ПРОТЯЖКА - ПОВОРОТ   ЩИПОК - ЗУМ   КНОПКИ СПРАВА - ОБЪЕКТ И СЛОИ", "СЛОИ И ВЫХОД - КНОПКАМИ ПАНЕЛИ"}};
    f32 y = canvas.height - m.margin - 2 * m.line;
    canvas.fill({0, y - m.gap, canvas.width, canvas.height - y + m.gap}, faded(palette::PLATE, 0.9f));
    for (const std::string_view hint : HINTS[canvas.touch_layout]) {
        const f32 px = crisp(canvas.fitting_px(hint, m.px, canvas.width - 2 * m.margin));
        draw_label_centered(canvas, hint, canvas.width / 2, y + m.gap, px, palette::HINT, palette::SHADOW);
        y += m.line;
    }
}

} // namespace

void draw_viewer_panel(Canvas& canvas, const ViewerPanelView& view) {
    const Measures m(canvas);
    draw_hints(canvas, m);
    const f32 bottom = draw_figures(canvas, m, view);
    if (view.editor_shown) draw_editor(canvas, m, view, bottom + m.margin);
    draw_switches(canvas, m, view);
}

} // namespace vantrel::menu
