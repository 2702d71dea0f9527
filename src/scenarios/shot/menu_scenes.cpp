#include "scenarios/shot/menu_scenes.h"

#include "app/app.h"
#include "app/commands/buttons.h"
#include "app/interface/interface.h"
#include "app/menus/menu_state.h"
#include "ui/addresses.h"
#include "ui/font_page.h"

#include <algorithm>
#include <array>

namespace vantrel::shot {
namespace {

using enum UiButton::Code;

void warn_of_folder(App& app) {
    app.menu_state->folder_line = "СОХРАНЕНИЯ ВНУТРИ ИГРЫ: ДОСТУП К ФАЙЛАМ НЕ ВЫДАН (НАСТРОЙКИ: РАЗРЕШИТЬ ДОСТУП)";
    app.menu_state->folder_warning = true;
}

// A scene is reached by the buttons that a player would press.
struct MenuScene {
    std::string_view word;
    std::array<UiButton, 3> presses;
    void (*fill)(App&) = nullptr;
};

constexpr MenuScene SCENES[] = {
    {"url", {LoadMenuOpen, SaveImportUrl}, [](App& app) { app.menu_state->typed_address = addresses::SAMPLE_SAVE; }},
    {"modes", {MenuModes}},
    {"files", {}, [](App& app) { app.ui.open.storage_prompt = true; }},
    {"saves", {SaveMenuOpen}},
    {"saves_warn", {SaveMenuOpen}, warn_of_folder},
    {"browse", {LoadMenuOpen, SaveImportBrowse}},
    {"privacy", {MenuSettings, SettingsTabInfo, SettingsPrivacy}, [](App& app) { app.link_status = "АДРЕС СКОПИРОВАН"; }},
    {"settings", {MenuSettings}},
    {"settings_audio", {MenuSettings, SettingsTabAudio}},
    {"settings_controls", {MenuSettings, SettingsTabControls}},
    {"settings_language", {MenuSettings, SettingsTabLanguage}},
    {"settings_frame", {MenuSettings, SettingsTabFrame}},
    {"settings_effects", {MenuSettings, SettingsTabEffects}},
    {"settings_info", {MenuSettings, SettingsTabInfo}},
    {"settings_legal", {MenuSettings, SettingsTabInfo}},
};

} // namespace

void lay_out_menu_scene(App& app, std::string_view word) {
    if (const auto scene = std::ranges::find(SCENES, word, &MenuScene::word); scene != std::end(SCENES)) {
        for (const UiButton button : scene->presses) execute(app, cmd::UiPress{button});
        if (scene->fill) scene->fill(app);
    }
    lay_out_interface(app);
    if (word != "font") return;
    menu::Canvas canvas(app.menu);
    draw(canvas, menu::FontPageView{addresses::SUPPORT});
}

} // namespace vantrel::shot
