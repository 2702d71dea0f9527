#include "ui/menus/settings_screen.h"

#include "ui/addresses.h"
#include "ui/characters.h"
#include "ui/menus/sheet.h"

#include <algorithm>
#include <fmt/core.h>
#include <utility>

namespace vantrel::menu {
namespace {

using enum UiButton::Code;

constexpr usize MOST_PACK_ROWS = 5;

constexpr Choice option(const char* text, UiButton button, bool chosen) { return {text, button, SECONDARY, chosen}; }

// A tab is written from the top down.
struct Form {
    void heading(const Text& text) {
        if (!std::exchange(is_empty, false)) take_top(room, section_gap, 0);
        const Rect line = take_top(room, 7 * px, gap);
        draw_text_fit(canvas, text, line.x, line.y, line.w, px, palette::ACCENT);
    }

    void hint(const Text& text, const Rgba& colour = palette::HINT) {
        for (const Label& words : wrap_lines(canvas, text, hint_px, room.w)) {
            const Rect line = take_top(room, 7 * hint_px, 4 * hint_px);
            draw_text(canvas, words, line.x, line.y, hint_px, colour);
        }
    }

    void choices(std::initializer_list<Choice> all) { draw_choices(canvas, take_top(room, row, gap), all, gap, glow); }

    // A gauge between the buttons that lower and raise it.
    void stepper(const Text& value, f32 share, UiButton down, UiButton up) {
        const Rect strip = take_top(room, row, gap);
        const f32 side = 1.4f * row, sign_px = std::round(row / 14);
        draw_menu_button(canvas, {strip.x, strip.y, side, row}, "-", down, PRIMARY, glow, sign_px);
        draw_menu_button(canvas, {strip.right() - side, strip.y, side, row}, "+", up, PRIMARY, glow, sign_px);
        const Rect gauge{strip.x + side + gap, strip.y, strip.w - 2 * (side + gap), row};
        canvas.fill(gauge, palette::PANEL);
        canvas.fill({gauge.x, gauge.y, gauge.w * share, gauge.h}, faded(palette::FRAME, 0.3f));
        canvas.fill({gauge.x, gauge.bottom() - 2 * px, gauge.w * share, 2 * px}, palette::ACCENT);
        const f32 size = canvas.fitting_px(value, std::round(row / 18), 0.9f * gauge.w);
        draw_label_centered(canvas, value, gauge.centre_x(), gauge.centre_y() - 3.5f * size, size, palette::TEXT,
                            palette::SHADOW);
    }

    void percent(u8 value, UiButton down, UiButton up) { stepper(fmt::format("{}%", value), value / 100.0f, down, up); }

    Canvas& canvas;
    Rect room;
    f32 row, gap, section_gap, px, hint_px, glow;
    bool is_empty = true;
};

void general_tab(Form& form, const SettingsView& view) {
    const Settings& s = view.settings;
    form.heading("КАЧЕСТВО КАРТЫ МАРСА");
    form.choices({option("ЛЕГКАЯ КАРТА", SettingsQualityLegacy, !s.quality),
                  option("НАУЧНЫЙ ПАК", SettingsQualityPack, s.quality)});
    form.hint(s.quality ? "НАУЧНЫЕ ВЫСОТЫ И СНИМКИ ИЗ ПАПКИ ПАКА НА ДИСКЕ"
                        : "ЛЕГКИЕ ТЕКСТУРЫ ИЗ КОМПЛЕКТА ИГРЫ, ПАК НЕ НУЖЕН");

    form.heading("ПАПКА ПАКА");
    if (view.pack_folders.empty())
        form.hint("ПАКИ НЕ НАЙДЕНЫ: ПОЛОЖИ ПАПКУ ПАКА В ТИПОВОЕ МЕСТО", s.quality ? palette::CAUTION : palette::HINT);
    else
        form.hint(clip_text(form.canvas, view.pack_status, form.hint_px, form.room.w));
    for (usize i = 0; i < min(view.pack_folders.size(), MOST_PACK_ROWS); ++i) {
        const std::string& folder = view.pack_folders[i];
        const Rect row = take_top(form.room, 0.66f * form.row, form.gap / 2);
        const std::string shown =
            verbatim(clip_text(form.canvas, verbatim(folder), form.hint_px, 0.9f * row.w, Keep::End).text);
        draw_choice(form.canvas, row,
                    option(shown.c_str(), UiButton::Code(SettingsPack0 + i), s.quality && s.pack_path == folder),
                    form.glow, form.hint_px);
    }

    form.heading("ДОСТУП К ФАЙЛАМ");
    const bool granted = s.files_access == true;
    form.choices({option(granted ? "ДОСТУП РАЗРЕШЁН" : "РАЗРЕШИТЬ ДОСТУП", SettingsGrantAccess, granted)});
}

void audio_tab(Form& form, const SettingsView& view) {
    const Settings& s = view.settings;
    form.heading("МУЗЫКА");
    form.percent(s.music_vol, SettingsVolMusicDown, SettingsVolMusicUp);
    form.heading("ВЕТЕР");
    form.percent(s.wind_vol, SettingsVolWindDown, SettingsVolWindUp);
    form.heading("ШАГИ");
    form.percent(s.steps_vol, SettingsVolStepsDown, SettingsVolStepsUp);
    form.heading("ЭФФЕКТЫ - ВЫСТРЕЛЫ/СТРОЙКА");
    form.percent(s.fx_vol, SettingsVolFxDown, SettingsVolFxUp);
}

void controls_tab(Form& form, const SettingsView& view) {
    const Settings& s = view.settings;
    form.heading("ЗАДЕРЖКА РАМКИ ВЫДЕЛЕНИЯ МС");
    form.stepper(std::to_string(s.longpress_ms), f32(s.longpress_ms) / 1000, SettingsLongpressDown,
                 SettingsLongpressUp);
    form.hint("СКОЛЬКО ДЕРЖАТЬ ПАЛЕЦ ДО ПОЯВЛЕНИЯ РАМКИ ВЫДЕЛЕНИЯ");
    form.heading("ИНЕРЦИЯ ПАНОРАМЫ ВБЛИЗИ");
    form.percent(s.pan_inertia_near, SettingsPanInertiaDown, SettingsPanInertiaUp);
    form.hint("НАСКОЛЬКО КАРТА ПРОДОЛЖАЕТ ЕХАТЬ ПОСЛЕ СВАЙПА У САМОЙ ЗЕМЛИ");
    form.heading("УПРАВЛЕНИЕ МЫШЬЮ");
    for (const char* line :
         {"ЛЕВАЯ КНОПКА - ВЫДЕЛИТЬ, ПРОТЯЖКА - ДВИГАТЬ КАРТУ", "ПРАВАЯ КНОПКА - ПРИКАЗ ИДТИ ИЛИ АТАКОВАТЬ",
          "ПРОТЯЖКА ПРАВОЙ - РАМКА ОТРЯДА, КОЛЕСО - ЗУМ", "F12 - СКРИНШОТ, ESC - МЕНЮ"})
        form.hint(line, palette::TEXT);
}

void language_tab(Form& form, const SettingsView& view) {
    const Language language = view.settings.language;
    form.heading("ЯЗЫК ИГРЫ");
    form.choices({option("АВТО", SettingsLanguageAuto, language == Language::Auto),
                  option("РУССКИЙ", SettingsLanguageRussian, language == Language::Russian),
                  option("АНГЛИЙСКИЙ", SettingsLanguageEnglish, language == Language::English)});
    const std::string named = view.system_locale.empty() ? "" : "(" + std::string(view.system_locale) + ") ";
    form.hint("АВТО: ЯЗЫК СИСТЕМЫ " + named + "ИЛИ АНГЛИЙСКИЙ, ЕСЛИ ОН НЕ РУССКИЙ");
}

const char* hint_for_scale(u8 percent) {
    if (percent == 0) return "ИГРА САМА ПОДБИРАЕТ РАЗМЕР КАДРА: НА ТЕЛЕФОНЕ ПО НАГРУЗКЕ, НА ПК ПОЛНЫЙ";
    if (percent >= 90) return "МАКСИМАЛЬНАЯ ЧЕТКОСТЬ - САМЫЙ ТЯЖЕЛЫЙ РЕЖИМ, НА ТЕЛЕФОНЕ ФПС УПАДЕТ";
    return percent >= 50 ? "МЯГЧЕ КАРТИНКА - ЗАМЕТНО ВЫШЕ ФПС (ЗАМЕР: 55 % ДАЛ ПОЧТИ ВДВОЕ)"
                         : "МАКСИМУМ ФПС ДЛЯ СЛАБЫХ ТЕЛЕФОНОВ - КАРТИНКА МЯГКАЯ";
}

void frame_tab(Form& form, const SettingsView& view) {
    const Settings& s = view.settings;
    form.heading("ЭКРАН");
    form.choices({option(s.vsync ? "СИНХРОНИЗАЦИЯ: ВКЛ" : "СИНХРОНИЗАЦИЯ: ВЫКЛ", SettingsVsync, s.vsync)});
    form.hint("УБИРАЕТ РАЗРЫВЫ КАДРА - ОГРАНИЧИВАЕТ ЧАСТОТУ КАДРОВ ЧАСТОТОЙ ЭКРАНА");
    form.heading("РАЗМЕР КАДРА");
    form.choices({option("КАДР: АВТО", SettingsRenderScaleAuto, s.render_scale == 0),
                  option("КАДР: ВРУЧНУЮ", SettingsRenderScaleManual, s.render_scale != 0)});
    if (s.render_scale == 0)
        form.stepper("ПОДБИРАЕТСЯ САМ", 0, SettingsRenderScaleDown, SettingsRenderScaleUp);
    else
        form.percent(s.render_scale, SettingsRenderScaleDown, SettingsRenderScaleUp);
    form.hint(hint_for_scale(s.render_scale));
}

void effects_tab(Form& form, const SettingsView& view) {
    constexpr const char* SHADOW_HINTS[] = {"БЕЗ ТЕНЕЙ - САМЫЙ ЛЕГКИЙ РЕЖИМ ДЛЯ СЛАБЫХ ТЕЛЕФОНОВ",
                                            "МЯГКОЕ ПЯТНО ПОД КАЖДЫМ ОБЪЕКТОМ - ПОЧТИ БЕСПЛАТНО",
                                            "ПЯТНА ПЛЮС НАСТОЯЩИЕ ТЕНИ ВБЛИЗИ - НЕМНОГО ДОРОЖЕ"};
    constexpr const char* RELIEF_HINTS[] = {"ВСЯ ШЕРОХОВАТОСТЬ ГРУНТА - САМЫЙ ТЯЖЕЛЫЙ РЕЖИМ У ЗЕМЛИ",
                                            "БЕЗ КРУПНОЙ РЯБИ, КОТОРУЮ ВСЕ РАВНО НЕ ВИДНО - ЗАМЕТНО БЫСТРЕЕ",
                                            "ТОЛЬКО МЕЛКАЯ ФАКТУРА - МАКСИМУМ ФПС, ГРУНТ ГЛАЖЕ"};
    const u8 shadows = min<u8>(view.settings.shadows, 2), relief = min<u8>(view.settings.bump_detail, 2);
    form.heading("ТЕНИ");
    form.choices({option("ВЫКЛ", SettingsShadowsOff, shadows == 0), option("ПЯТНА", SettingsShadowsBlobs, shadows == 1),
                  option("ПОЛНЫЕ", SettingsShadowsFull, shadows == 2)});
    form.hint(SHADOW_HINTS[shadows]);
    form.heading("МИКРОРЕЛЬЕФ ГРУНТА");
    form.choices({option("УПРОЩЕННЫЙ", SettingsBumpMin, relief == 2),
                  option("ЭКОНОМНЫЙ", SettingsBumpLite, relief == 1), option("ПОЛНЫЙ", SettingsBumpFull, relief == 0)});
    form.hint(RELIEF_HINTS[relief]);
    take_top(form.room, 2 * form.gap, 0);
    form.hint("СЛЕВА БЫСТРЕЕ, СПРАВА КРАСИВЕЕ. ВЫБОР ПРИМЕНЯЕТСЯ СРАЗУ", palette::TEXT);
}

void info_tab(Form& form, const SettingsView&) {
    const std::string support = "ПОДДЕРЖКА: " + verbatim(addresses::SUPPORT);
    const Choice links[] = {{"ПОЛИТИКА КОНФИДЕНЦИАЛЬНОСТИ", SettingsPrivacy}, {support.c_str(), SettingsSupport}};
    form.heading("ПРАВОВАЯ ИНФОРМАЦИЯ И СВЯЗЬ");
    const f32 px = common_label_px(form.canvas, links, {0, 0, form.room.w, form.row});
    for (const Choice& link : links)
        draw_menu_button(form.canvas, take_top(form.room, form.row, form.gap), link.text, link.button, PRIMARY,
                         form.glow, px);
    form.hint("ССЫЛКА НА ПОЛИТИКУ И ПУБЛИЧНЫЙ АДРЕС ПОДДЕРЖКИ");
}

struct Tab {
    SettingsTab which;
    const char* name;
    UiButton button;
    void (*write)(Form&, const SettingsView&);
};

constexpr Tab TABS[] = {
    {SettingsTab::General, "КАРТА", SettingsTabGeneral, general_tab},
    {SettingsTab::Frame, "КАДР", SettingsTabFrame, frame_tab},
    {SettingsTab::Effects, "ЭФФЕКТЫ", SettingsTabEffects, effects_tab},
    {SettingsTab::Audio, "ЗВУК", SettingsTabAudio, audio_tab},
    {SettingsTab::Controls, "УПРАВЛЕНИЕ", SettingsTabControls, controls_tab},
    {SettingsTab::Language, "ЯЗЫК", SettingsTabLanguage, language_tab},
    {SettingsTab::Info, "ИНФО", SettingsTabInfo, info_tab},
};

// A column at the left, or two rows at the top of an upright window. The way back is the last of them.
void draw_tabs(Canvas& canvas, Rect& room, SettingsTab open, f32 gap, f32 glow) {
    Choice tabs[std::size(TABS) + 1];
    std::ranges::transform(TABS, tabs, [&](const Tab& tab) { return option(tab.name, tab.button, tab.which == open); });
    tabs[std::size(TABS)] = {"НАЗАД", SettingsBack, LEAVING};

    const usize columns = is_upright(canvas) ? 4 : 1, rows = std::size(tabs) / columns;
    Rect grid{room.x, room.y, 0.25f * room.w, room.h};
    if (is_upright(canvas))
        grid = take_top(room, 0.18f * room.h, 2 * gap);
    else
        room = {grid.right() + 2 * gap, room.y, room.w - grid.w - 2 * gap, room.h};
    const auto place = [&](usize i) { return cell_of(grid, i % columns, columns, i / columns, rows, gap); };
    const f32 px = common_label_px(canvas, tabs, place(0));
    for (usize i = 0; i < std::size(tabs); ++i) draw_choice(canvas, place(i), tabs[i], glow, px);
}

} // namespace

void draw(Canvas& canvas, const SettingsView& view) {
    const Page page = begin_page(canvas, "НАСТРОЙКИ", view.time_s);
    Rect room = sheet_of(canvas, page);
    const f32 gap = 0.02f * min(room.w, room.h);
    draw_tabs(canvas, room, view.tab, gap, page.glow);
    room = draw_pane(canvas, room, 2 * gap);
    // The fullest tab is the general one with five packs, which takes about ten rows.
    const f32 row = room.h / 10.4f, px = max(std::round(row / 18), 1.0f);
    const f32 hint_px = row < 48 ? max(row / 24, 1.0f) : min(body_px(canvas), std::round(row / 25));
    const bool is_crowded =
        (view.tab == SettingsTab::General && view.pack_folders.size() > 3) || view.tab == SettingsTab::Controls;
    Form form{canvas, room, row, gap, (is_crowded ? 2 : 3.5f) * gap, px, hint_px, page.glow};
    std::ranges::find(TABS, view.tab, &Tab::which)->write(form, view);
}

void draw(Canvas& canvas, const PrivacyView& view) {
    constexpr Rgba WHITE{0.92f, 1, 1, 1}, GREEN{0.55f, 1, 0.65f, 1};
    constexpr std::string_view TITLE = "ПОЛИТИКА КОНФИДЕНЦИАЛЬНОСТИ", WHERE = "ПОЛНАЯ ПОЛИТИКА ДОСТУПНА ПО АДРЕСУ:";
    constexpr Choice BUTTONS[] = {{"ОТКРЫТЬ ПОЛИТИКУ", PrivacyOpen, {GREEN, WHITE}},
                                  {"СКОПИРОВАТЬ АДРЕС", PrivacyCopy, {palette::ACCENT, WHITE}},
                                  {"ЗАКРЫТЬ", PrivacyClose, {{1, 0.9f, 0.82f, 1}, WHITE}}};
    const auto squares = [](std::string_view written) { return 6 * f32(count_characters(written)) - 1; };
    const f32 w = canvas.width, h = canvas.height, m = canvas.shorter_side;

    canvas.cover({0, 0.02f, 0.05f, 0.62f});
    Rect panel{0, 0, min(1.55f * m, 0.92f * w), min(0.78f * m, 0.9f * h)};
    panel.x = (w - panel.w) / 2;
    panel.y = (h - panel.h) / 2;
    canvas.fill(panel, {0.02f, 0.06f, 0.11f, 0.96f});
    draw_frame(canvas, panel, 0.05f * h, max(0.005f * h, 2.0f), palette::FRAME);

    const f32 widest = max(squares(WHERE), squares(addresses::PRIVACY_POLICY));
    const f32 px = min(canvas.capped_scale, 1.05f) * max(0.88f * panel.w / widest, 1.2f), step = 11 * px;
    const f32 title_px = max(min(0.86f * panel.w / squares(TITLE), 1.6f * px), 1.5f),
              title_y = panel.y + 0.08f * panel.h;
    const auto write = [&](const Text& text, f32 y, f32 size, const Rgba& colour) {
        draw_label_centered(canvas, text, w / 2, y, canvas.fitting_px(text, size, 0.94f * panel.w), colour,
                            palette::SHADOW);
    };
    write(TITLE, title_y, title_px, palette::ACCENT);

    const f32 gap = 0.03f * m, height = max(0.11f * m * canvas.capped_scale, 34.0f);
    const f32 width = min(max((0.9f * panel.w - 2 * gap) / 3, 2.2f * height), (0.96f * panel.w - 2 * gap) / 3);
    Rect button{w / 2 - 1.5f * width - gap, panel.bottom() - height - 0.06f * m, width, height};
    const f32 below_title = title_y + 9 * title_px;
    const f32 top = below_title + 0.35f * max(0.0f, button.y - below_title - 4 * step);
    write(WHERE, top, px, WHITE);
    write(verbatim(addresses::PRIVACY_POLICY), top + step, px, palette::ACCENT);
    write("ВОПРОСЫ МОЖНО ОТПРАВИТЬ НА", top + 2 * step, px, WHITE);
    write(verbatim(addresses::SUPPORT), top + 3 * step, px, palette::ACCENT);
    write(view.status, top + 4 * step, 0.9f * px, GREEN);

    const f32 label = max(min(0.86f * width / squares(BUTTONS[1].text), 0.32f * height / 7), 1.2f);
    for (const Choice& choice : BUTTONS) {
        draw_menu_button(canvas, button, choice.text, choice.button, choice.style, 0.9f, label);
        button.x += width + gap;
    }
}

} // namespace vantrel::menu
