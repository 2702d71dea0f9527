#include "screen_walk.h"
#include "ui/menus/main_screens.h"
#include "ui/menus/save_screens.h"
#include "ui/menus/settings_screen.h"

#include <gtest/gtest.h>

namespace vantrel::menu {
namespace {

const Settings DEFAULTS;
const Settings CHANGED{.pack_path = "D:/marspack",
                       .quality = true,
                       .vsync = true,
                       .shadows = 0,
                       .pan_inertia_near = 30,
                       .render_scale = 70,
                       .bump_detail = 1,
                       .files_access = true};
const std::string LONG_PATH =
    "C:/Пользователи/Анна/Documents/My Games/A folder with a very long name indeed/Vantrel/marspack";
const std::string PACKS[] = {"C:/marspack", "D:/marspack", LONG_PATH, "F:/Vantrel/Mars", "G:/marspack"};
const SlotCard SLOTS[10] = {{SlotCard::Save, verbatim("ПЕРВАЯ КОЛОНИЯ У КРАТЕРА 1-2"), "05.03.2026 09:07 - 30 МИН"},
                            {SlotCard::Save, "АВТО 05.03.2026 09:07 - 130 МИН", "05.03.2026 09:07 - 130 МИН"},
                            {SlotCard::Unreadable},
                            {SlotCard::Save, verbatim(LONG_PATH), "01.01.1970 00:00 - 0 МИН"}};
const savegame::BrowseEntry PLACES[] = {{"ПАПКА ИГРЫ", {}, true}, {"ДОМАШНЯЯ ПАПКА", {}, true}, {"ЗАГРУЗКИ", {}, true}};

std::vector<savegame::BrowseEntry> full_folder() {
    std::vector<savegame::BrowseEntry> entries(30, {"vantrel_slot1_30мин.sav"});
    entries[0] = {"Старые партии", {}, true};
    entries[1] = {LONG_PATH, {}, true};
    return entries;
}
const std::vector<savegame::BrowseEntry> FOLDER = full_folder();

test::Screen screen(std::string name, auto view) {
    return {"menu-" + name, [view](Canvas& canvas) { draw(canvas, view); }};
}

test::Screen slots_with_status(std::string name, std::string status) {
    return screen("slots-" + name, SlotsView{.slots = SLOTS, .status = {std::move(status), true}});
}

const test::Screens MENUS{
    screen("main", MainMenuView{}),
    screen("modes", ModesView{}),
    screen("pause", PauseView{}),
    screen("pause-match", PauseView{.in_network_match = true}),
    screen("pause-quit", PauseView{.confirm_quit = true}),
    screen("loading", LoadingView{0.32f}),
    screen("settings-general", SettingsView{DEFAULTS}),
    screen("settings-packs",
           SettingsView{CHANGED, SettingsTab::General, "ПАК НЕ ОТКРЫЛСЯ — ВЫБЕРИ ПАПКУ ИЗ СПИСКА", PACKS}),
    screen("settings-audio", SettingsView{DEFAULTS, SettingsTab::Audio}),
    screen("settings-controls", SettingsView{CHANGED, SettingsTab::Controls}),
    screen("settings-language", SettingsView{DEFAULTS, SettingsTab::Language}),
    screen("settings-frame", SettingsView{DEFAULTS, SettingsTab::Frame}),
    screen("settings-frame-manual", SettingsView{CHANGED, SettingsTab::Frame}),
    screen("settings-effects", SettingsView{CHANGED, SettingsTab::Effects}),
    screen("settings-info", SettingsView{DEFAULTS, SettingsTab::Info}),
    {"menu-privacy",
     [](Canvas& canvas) {
         draw(canvas, SettingsView{DEFAULTS, SettingsTab::Info});
         draw(canvas, PrivacyView{"БРАУЗЕР НЕ ОТКРЫЛСЯ - АДРЕС ВЫШЕ МОЖНО ПЕРЕПИСАТЬ"});
     }},
    screen("slots-save", SlotsView{SaveLoadMode::Save, SLOTS, "", "СОХРАНЕНИЯ: C:/Games/Vantrel/saves"}),
    screen("slots-typed", SlotsView{SaveLoadMode::Save, SLOTS, "МОЯ БАЗА"}),
    slots_with_status("full", "ИМПОРТ: «" + verbatim("ПЕРВАЯ КОЛОНИЯ У КРАТЕРА 1-2") +
                                  "» → СЛОТ 10. ПРЕЖНЯЯ ИГРА ОТЛОЖЕНА: ЕЁ ВЕРНЁТ ИМПОРТ ФАЙЛА"),
    slots_with_status("link", "ССЫЛКА НЕ ОТКРЫЛАСЬ: разрешены HTTPS-ссылки; HTTP — только localhost/127.0.0.1/[::1]"),
    slots_with_status("export", "ЭКСПОРТ: 3 ФАЙЛ(ОВ) → " + verbatim(LONG_PATH + LONG_PATH)),
    screen("browser-places", BrowserView{.entries = PLACES}),
    screen("browser-folder", BrowserView{LONG_PATH, FOLDER}),
    screen("browser-empty", BrowserView{"C:/"}),
    screen("url", UrlImportView{}),
    screen("url-long", UrlImportView{LONG_PATH}),
    screen("storage", StoragePromptView{}),
};

MenuBatch drawn(const auto& view, u32 width = 1280, u32 height = 800) {
    MenuBatch batch;
    batch.begin(width, height);
    Canvas canvas(batch);
    draw(canvas, view);
    return batch;
}

TEST(PauseScreen, StandsWhereItIsMeantToAndOffersOnlyWhatCanBeDone) {
    const UiHitRect first = drawn(PauseView{}).layout.rects.at(0);
    EXPECT_NEAR(first.x0, 352, 0.1);
    EXPECT_NEAR(first.x1, 352 + 576, 0.1);
    EXPECT_NEAR(first.y0, 263.8, 0.1);
    EXPECT_NEAR(first.y1, 263.8 + 68, 0.1);

    const UiLayout match = drawn(PauseView{.in_network_match = true}).layout;
    EXPECT_EQ(match.rects.size(), 3u);
    EXPECT_FALSE(match.find(UiButton::SaveMenuOpen) || match.find(UiButton::LoadMenuOpen));

    const UiLayout question = drawn(PauseView{.confirm_quit = true}).layout;
    ASSERT_EQ(question.rects.size(), 2u);
    EXPECT_NEAR(question.find(UiButton::GameQuitYes)->y0, 491.4, 0.1);
}

TEST(UrlScreen, KeepsTheEndOfALongAddress) {
    const auto shown = [](const std::string& address, u32 width = 1280) {
        const MenuBatch batch = drawn(UrlImportView{address}, width);
        return std::string(batch.texts.at(1).label.text);
    };
    const std::string fits(51, 'a');
    EXPECT_EQ(shown(""), "HTTPS://…/SAVE.SAV_");
    EXPECT_EQ(shown(fits), fits + "_");
    EXPECT_EQ(shown("я" + fits), fits + "_");
    EXPECT_EQ(shown(fits, 90), "aaaaaaa_");
}

TEST(PrivacyPage, LeavesNothingBelowItToPress) {
    MenuBatch batch = drawn(SettingsView{DEFAULTS, SettingsTab::Info});
    Canvas canvas(batch);
    draw(canvas, PrivacyView{});
    EXPECT_EQ(batch.layout.rects.size(), 3u);
}

} // namespace
} // namespace vantrel::menu
