#include "ui/menus/main_screens.h"

#include "ui/menus/sheet.h"

#include <cmath>

namespace vantrel::menu {
namespace {

using enum UiButton::Code;

constexpr Choice MAIN[] = {
    {"ИГРАТЬ", MenuPlay, CHOSEN, true}, {"ЗАГРУЗИТЬ ИГРУ", LoadMenuOpen, PRIMARY}, {"СЕТЕВАЯ ИГРА", MenuNet, PRIMARY},
    {"РЕЖИМЫ", MenuModes, PRIMARY},     {"НАСТРОЙКИ", MenuSettings, SECONDARY},    {"ВЫЙТИ", MenuExit, LEAVING},
};

constexpr Choice MODES[] = {
    {"КОМАНДИР ИИ ПРОТИВ КОМАНДИРА ИИ", ModeAiVsAi, PRIMARY},
    {"OPENAI-МОДЕЛЬ ПРОТИВ КОМАНДИРА ИИ", ModeLlmVsAi, PRIMARY},
    {"ИГРОК ПРОТИВ OPENAI-МОДЕЛИ", ModePlayerVsLlm, PRIMARY},
    {"OPENAI ПРОТИВ OPENAI - БЕНЧ ИИ", ModeLlmVsLlm, PRIMARY},
    {"ОСМОТР ОБЪЕКТОВ", ModeViewer, PRIMARY},
    {"НАЗАД", ModesBack, SECONDARY},
};

constexpr Choice PAUSE[] = {
    {"ПРОДОЛЖИТЬ", GameResume, PRIMARY},         {"СОХРАНИТЬ ИГРУ", SaveMenuOpen, PRIMARY},
    {"ЗАГРУЗИТЬ ИГРУ", LoadMenuOpen, PRIMARY},   {"НАСТРОЙКИ", MenuSettings, SECONDARY},
    {"ВЫЙТИ В ГЛАВНОЕ МЕНЮ", GameQuit, LEAVING},
};
constexpr Choice PAUSE_IN_MATCH[] = {PAUSE[0], PAUSE[3], PAUSE[4]};

constexpr u8 TITLE_TEXT = 0, STORY_TEXT = 1, FEATURE_TEXTS[] = {2, 3, 4};

void draw_column(Canvas& canvas, const Rows& rows, std::span<const Choice> choices, f32 glow) {
    const f32 px = common_label_px(canvas, choices, rows.first);
    for (usize i = 0; i < choices.size(); ++i) draw_choice(canvas, rows[i], choices[i], glow, px);
}

// A turning Mars in the squares of the font. A few waves through the ball stand for its dark plains.
void draw_planet(Canvas& canvas, const Rect& place, f32 square, f32 time_s) {
    constexpr Vec3 SUN{-0.55f, -0.35f, 0.76f};
    constexpr Vec3 DUST{0.72f, 0.22f, 0.06f}, PLAINS{0.26f, 0.09f, 0.04f}, ICE{0.9f, 0.82f, 0.74f};
    const f32 radius = std::floor(place.h / square / 2), turn = 0.08f * time_s;
    const f32 left = std::round(place.centre_x()), top = std::round(place.centre_y());
    for (f32 row = -radius; row < radius; ++row)
        for (f32 column = -radius; column < radius; ++column) {
            const f32 x = (column + 0.5f) / radius, y = (row + 0.5f) / radius;
            if (x * x + y * y >= 1) continue;
            const Vec3 normal{x, y, std::sqrt(1 - x * x - y * y)};
            const f32 u = x * std::cos(turn) - normal.z * std::sin(turn),
                      v = x * std::sin(turn) + normal.z * std::cos(turn);
            const f32 waves = std::sin(3.1f * u + 2 * std::sin(4.3f * y + 2.2f * v)) +
                              std::sin(5.3f * y - 2.7f * v + 0.6f) +
                              0.5f * std::sin(11 * u + 7 * y) * std::sin(9 * v - 13 * y);
            const Vec3 ground =
                y < -0.88f + 0.025f * waves ? ICE : DUST + (PLAINS - DUST) * clamp(0.7f * waves, 0.0f, 1.0f);
            const Vec3 lit = ground * (0.02f + std::pow(max(dot(normal, SUN), 0.0f), 1.4f));
            canvas.fill({left + column * square, top + row * square, square, square}, {lit.x, lit.y, lit.z, 1});
        }
}

// What the game is, in the largest whole size of letters that the pane holds.
void draw_story(Canvas& canvas, const Rect& pane, f32 padding, f32 time_s) {
    Rect room = draw_pane(canvas, pane, padding);
    const std::string_view story = i18n::ui_text(canvas.english, STORY_TEXT);
    const auto height_at = [&](f32 px) {
        return (f32(wrap_lines(canvas, story, px, room.w).size()) * 11 + 10 + std::size(FEATURE_TEXTS) * 12 - 5) * px;
    };
    f32 px = body_px(canvas);
    while (px > 1 && height_at(px) > room.h) px -= 0.25f;

    if (const f32 spare = room.h - height_at(px) - padding; spare > 30 * px)
        draw_planet(canvas, take_top(room, spare, padding), std::ceil(spare / 48), time_s);
    f32 y = room.centre_y() - height_at(px) / 2;
    for (const Label& line : wrap_lines(canvas, story, px, room.w)) {
        draw_text(canvas, line, room.x, y, px, palette::TEXT);
        y += 11 * px;
    }
    canvas.fill({room.x, y + 3 * px, room.w, max(px / 2, 1.0f)}, palette::FRAME);
    y += 10 * px;
    for (const u8 feature : FEATURE_TEXTS) {
        canvas.fill({room.x, y + px, 5 * px, 5 * px}, palette::LEAVE);
        draw_text_fit(canvas, i18n::ui_text(canvas.english, feature), room.x + 10 * px, y, room.w - 10 * px, px,
                      palette::CAUTION);
        y += 12 * px;
    }
}

void draw_quit_question(Canvas& canvas, const Page& page) {
    const f32 middle = canvas.width / 2, limit = canvas.width - 2 * page.margin - 0.06f * canvas.height;
    const f32 size = max(0.55f * page.title_px, 2.0f), top = page.underline_y + 0.05f * canvas.height;
    const Label question = canvas.label("ВЫ ДЕЙСТВИТЕЛЬНО ХОТИТЕ ВЫЙТИ В ГЛАВНОЕ МЕНЮ?");
    const Label warning = canvas.label("ПРОГРЕСС ИГРЫ НЕ БУДЕТ СОХРАНЁН");
    const f32 question_px = canvas.fitting_px(question, size, limit);
    draw_label_centered(canvas, question, middle, top, question_px, palette::CAUTION, palette::SHADOW);
    draw_label_centered(canvas, warning, middle, top + 10 * question_px, canvas.fitting_px(warning, 0.9f * size, limit),
                        palette::DANGER, palette::SHADOW);

    const Rows rows = lay_out_rows(canvas, page, 1);
    const Rect& room = page.content;
    Rect answer = rows.first;
    const f32 lowest = canvas.height - page.margin - page.padding - answer.h;
    answer.y = max(min(room.y + 0.62f * room.h - answer.h / 2, lowest), room.y);
    answer.w = max((answer.w - rows.gap) / 2, answer.h);
    draw_menu_button(canvas, answer, "ДА", GameQuitYes, DANGEROUS, page.glow);
    answer.x += answer.w + rows.gap;
    draw_menu_button(canvas, answer, "НЕТ", GameQuitNo, {palette::ACCENT, DANGEROUS.label}, page.glow);
}

} // namespace

void draw(Canvas& canvas, const MainMenuView& view) {
    Page page = begin_page(canvas, i18n::ui_text(canvas.english, TITLE_TEXT), view.time_s);
    const Rect room = sheet_of(canvas, page);
    const f32 gap = 2 * page.padding;
    Rows rows = lay_out_rows(canvas, page, std::size(MAIN));
    Rect story;
    if (is_upright(canvas)) {
        rows.first.h = min(rows.first.h, room.h / 12);
        rows.first = {room.x, room.bottom() - (rows[5].bottom() - rows.first.y), room.w, rows.first.h};
        story = {room.x, room.y, room.w, rows.first.y - gap - room.y};
    } else {
        rows.first.w = 0.42f * room.w;
        rows.first.x = room.right() - rows.first.w;
        story = {room.x, rows.first.y, room.w - rows.first.w - gap, rows[5].bottom() - rows.first.y};
    }
    draw_story(canvas, story, 0.8f * gap, view.time_s);
    draw_column(canvas, rows, MAIN, page.glow);
}

void draw(Canvas& canvas, const ModesView& view) {
    const Page page = begin_page(canvas, "РЕЖИМЫ", view.time_s);
    Rows rows = lay_out_rows(canvas, page, std::size(MODES));
    rows.first.w = min(1.5f * rows.first.w, sheet_of(canvas, page).w);
    rows.first.x = (canvas.width - rows.first.w) / 2;
    draw_column(canvas, rows, MODES, page.glow);
}

void draw(Canvas& canvas, const PauseView& view) {
    const Page page = begin_page(canvas, "МЕНЮ", view.time_s);
    if (view.confirm_quit) return draw_quit_question(canvas, page);
    const auto items = view.in_network_match ? std::span<const Choice>(PAUSE_IN_MATCH) : PAUSE;
    draw_column(canvas, lay_out_rows(canvas, page, items.size()), items, page.glow);
}

void draw(Canvas& canvas, const LoadingView& view) {
    const f32 w = canvas.width, h = canvas.height, done = clamp(view.progress, 0.0f, 1.0f);
    const Rect bar{0.2f * w, h / 2, 0.6f * w, max(0.025f * h, 8.0f)};
    canvas.clear();
    canvas.fill({0, 0, w, h}, {0.04f, 0.03f, 0.06f, 1});
    canvas.fill(bar.inset(-max(0.004f * h, 2.0f)), {0.35f, 0.3f, 0.4f, 1});
    canvas.fill(bar, {0.1f, 0.09f, 0.12f, 1});
    canvas.fill({bar.x, bar.y, bar.w * done, bar.h}, {0.95f, 0.5f, 0.2f, 1});
    const u32 percent = u32(std::lround(100 * done));
    const f32 digits = percent < 10 ? 1 : percent < 100 ? 2 : 3, px = max(std::round(h / 200), 3.0f);
    draw_number(canvas, percent, w / 2 - 2 * digits * px, bar.y - 9 * px, px, {1, 1, 1, 1});
}

} // namespace vantrel::menu
