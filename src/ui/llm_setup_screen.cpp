#include "ui/llm_setup_screen.h"

#include "ui/widgets.h"

#include <fmt/core.h>
#include <utility>

namespace vantrel::menu {
namespace {

using namespace palette;

constexpr Rgba FIELD{0.02f, 0.08f, 0.12f, 0.85f}, FIELD_TEXT{0.8f, 0.95f, 1, 1}, CHOSEN_ROW{0.1f, 0.3f, 0.2f, 0.95f};

// The screen is one column, filled from the top.
struct Column {
    Canvas& canvas;
    Rect line; // the next one
    f32 px, glow;

    Rect take(f32 gap_px = 3) { return std::exchange(line, {line.x, line.bottom() + gap_px * px, line.w, line.h}); }
    f32 text_top(const Rect& rect) const { return rect.centre_y() - 3.5f * px; }
    void button(const Rect& rect, const Text& text, UiButton id, const ButtonStyle& style, f32 scale = 1) {
        draw_menu_button(canvas, rect, text, id, style, glow, scale * px);
    }
};

Rect left_of(const Rect& rect, f32 width) { return {rect.x, rect.y, width, rect.h}; }
Rect right_of(const Rect& rect, f32 width) { return {rect.right() - width, rect.y, width, rect.h}; }

const char* title_of(const LlmSetupView& view) {
    if (view.mode == GameMode::LlmVsAi) return "OPENAI-МОДЕЛЬ ПРОТИВ КОМАНДИРА";
    if (view.mode != GameMode::LlmVsLlm) return "ИГРОК ПРОТИВ OPENAI-МОДЕЛИ";
    return view.second_side ? "БЕНЧ: МОДЕЛЬ СТОРОНЫ 2 ИЗ 2" : "БЕНЧ: МОДЕЛЬ СТОРОНЫ 1 ИЗ 2";
}

Column begin_column(Canvas& canvas, const LlmSetupView& view) {
    const f32 w = canvas.width, h = canvas.height, unit = canvas.shorter_side * canvas.capped_scale,
              margin = 0.045f * h;
    canvas.clear();
    draw_frame(canvas, Rect{0, 0, w, h}.inset(margin), 0.07f * h, max(0.006f * h, 2.0f), FRAME);
    const f32 width = min(1.4f * unit, w - 2 * margin - 0.04f * canvas.shorter_side);
    const f32 title_px = canvas.fitting_px(title_of(view), unit / 110, width);
    draw_label_centered(canvas, title_of(view), w / 2, 0.075f * h, title_px, ACCENT, SHADOW);

    const f32 top = 0.075f * h + 12 * title_px;
    const f32 px = min(min(width / 288, (h - 1.3f * margin - top) / 173.8f), unit / 90);
    return {canvas, {(w - width) / 2, top, width, 11 * px}, px, 0.85f + 0.15f * std::sin(2.2f * view.time_s)};
}

// A long value shows its end, where the typing is.
void draw_field(Column& column, const Rect& rect, UiButton id, bool focused, const char* name, std::string_view value,
                const char* when_empty) {
    Canvas& canvas = column.canvas;
    const f32 px = column.px, left = rect.x + 2 * px, y = column.text_top(rect), room = rect.w - 4 * px;
    canvas.fill(rect, FIELD);
    if (focused) draw_border(canvas, rect, 2, faded(GOOD, 0.9f));
    canvas.add_button(rect, id);
    if (value.empty()) return draw_text_fit(canvas, when_empty, left, y, room, px, FIELD_TEXT);
    const f32 indent = canvas.text_width(name, px) + 7 * px;
    draw_text(canvas, name, left, y, px, FIELD_TEXT);
    draw_text(canvas, clip_text(canvas, verbatim(value), px, room - indent, Keep::End), left + indent, y, px,
              FIELD_TEXT);
}

void draw_fields(Column& column, const LlmSetupView& view) {
    const f32 gap = 3 * column.px;
    const Rect key = column.take(), url = column.take(), search = column.take();
    const Rect paste = right_of(key, 0.34f * key.w), free = right_of(search, 0.2f * search.w);
    draw_field(column, left_of(key, key.w - paste.w - gap), UiButton::LlmFocusKey, view.focus == LlmField::Key,
               "КЛЮЧ:", view.key_display, "КЛЮЧ: НАЖМИ И ВВЕДИ / ВСТАВЬ");
    const bool roomy = column.canvas.text_width("ВСТАВИТЬ ИЗ БУФЕРА", 0.85f * column.px) <= 0.92f * paste.w;
    column.button(paste, roomy ? "ВСТАВИТЬ ИЗ БУФЕРА" : "ВСТАВИТЬ", UiButton::LlmPaste, PRIMARY, 0.85f);
    draw_field(column, url, UiButton::LlmFocusUrl, view.focus == LlmField::Url, "URL:", view.base_url, "URL:");
    draw_field(column, left_of(search, search.w - free.w - gap), UiButton::LlmFocusSearch,
               view.focus == LlmField::Search, "ПОИСК:", view.search, "ПОИСК: НАЖМИ И НАБЕРИ");
    column.button(free, "FREE", UiButton::LlmFree, view.free_only ? CHOSEN : SECONDARY);
}

void draw_row(Column& column, const LlmSetupView::Row& row, UiButton id) {
    Canvas& canvas = column.canvas;
    const Rect rect = column.take(1.5f);
    const f32 px = column.px, y = column.text_top(rect);
    canvas.fill(rect, row.selected ? CHOSEN_ROW : FIELD);
    if (row.selected) draw_frame(canvas, rect, 0.35f * rect.h, 2, GOOD);
    const Label size = canvas.label(fmt::format("{}{}K", row.free ? "FREE " : "", row.context_length / 1000));
    draw_text(canvas, size, rect.right() - 2 * px - size.width(px), y, px,
              row.selected ? TEXT
              : row.free   ? GOOD
                           : FRAME);
    draw_text(canvas, clip_text(canvas, verbatim(row.id), px, rect.w - size.width(px) - 16 * px), rect.x + 2 * px, y,
              px, TEXT);
    canvas.add_button(rect, id);
}

void draw_models(Column& column, const LlmSetupView& view) {
    for (usize k = 0; k < view.rows.size(); ++k) draw_row(column, view.rows[k], UiButton::Code(UiButton::LlmRow0 + k));
    const Rect pager = column.take();
    column.button(left_of(pager, 1.6f * pager.h), "<", UiButton::LlmPrev, {FRAME, ACCENT});
    column.button(right_of(pager, 1.6f * pager.h), ">", UiButton::LlmNext, {FRAME, ACCENT});
    const u64 pages = max((view.model_count + LLM_ROWS - 1) / LLM_ROWS, u64{1});
    draw_label_centered(column.canvas,
                        fmt::format("СТР {} ИЗ {} ({} МОДЕЛЕЙ)", min(view.page + 1, pages), pages, view.model_count),
                        pager.centre_x(), column.text_top(pager), 0.9f * column.px, FRAME, SHADOW);
}

void draw_catalogue(Column& column, const LlmSetupView& view) {
    if (view.catalogue == LlmSetupView::Ready) return draw_models(column, view);
    Canvas& canvas = column.canvas;
    const Rect line = column.take();
    const f32 px = column.px, x = line.x + 2 * px, y = column.text_top(line);
    if (view.catalogue == LlmSetupView::Loading)
        return draw_text(canvas, "ЗАГРУЖАЮ КАТАЛОГ МОДЕЛЕЙ...", x, y, px, FRAME);

    // The reason often stands at the end of the text, so it is given the room of the rows.
    const auto lines = wrap_lines(canvas, fmt::format("ОШИБКА КАТАЛОГА: {}", view.error), 0.9f * px, line.w - 4 * px);
    for (usize k = 0; k < min(lines.size(), LLM_ROWS); ++k)
        draw_text(canvas, clip_text(canvas, lines[k], 0.9f * px, line.w - 4 * px), x,
                  k == 0 ? y : column.text_top(column.take(0)) - 3 * px, 0.9f * px, LEAVE);
    const Rect retry = column.take();
    column.button({retry.x + 0.275f * retry.w, retry.y, 0.45f * retry.w, retry.h}, "ОБНОВИТЬ СПИСОК",
                  UiButton::LlmRetry, PRIMARY);
}

} // namespace

void draw(Canvas& canvas, const LlmSetupView& view) {
    Column column = begin_column(canvas, view);
    draw_fields(column, view);
    draw_catalogue(column, view);

    Rect& line = column.line;
    if (!view.status.empty()) {
        draw_label_centered(canvas, view.status, line.centre_x(), line.y, column.px, LEAVE, SHADOW);
        line.y += 10 * column.px;
    }
    line.h *= 1.25f;
    const f32 half = (line.w - 3 * column.px) / 2;
    column.button(left_of(line, half), "НАЧАТЬ ИГРУ", UiButton::LlmStart, CHOSEN);
    column.button(right_of(line, half), "НАЗАД", UiButton::LlmBack, LEAVING);
}

} // namespace vantrel::menu
