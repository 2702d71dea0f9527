#include "scenarios/shot/menu_scenes.h"

#include "app/app.h"
#include "app/commanders/commanders.h"
#include "app/commands/buttons.h"
#include "app/interface/interface.h"
#include "app/menus/menu_state.h"
#include "ui/addresses.h"
#include "ui/font_page.h"

#include <algorithm>
#include <array>
#include <fmt/core.h>

namespace vantrel::shot {
namespace {

using enum UiButton::Code;

void warn_of_folder(App& app) {
    app.menu_state->folder_line = "СОХРАНЕНИЯ ВНУТРИ ИГРЫ: ДОСТУП К ФАЙЛАМ НЕ ВЫДАН (НАСТРОЙКИ: РАЗРЕШИТЬ ДОСТУП)";
    app.menu_state->folder_warning = true;
}

// The names are too long for their rows, and free models alternate with others.
std::vector<links::ModelInfo> fake_model_catalogue(u64 count) {
    std::vector<links::ModelInfo> models;
    for (u64 i = 0; i < count; ++i)
        models.push_back(
            {fmt::format("vendor-{0}/nemo-model-{0}-very-long-name-for-clipping{1}", i, i % 2 ? "" : ":free"),
             256'000 - 10'000 * i, i % 2 == 0, i % 3 == 0});
    return models;
}

// Not by its button, which would ask the provider for its models.
void choose_a_model(App& app) {
    app.ui.open.llm_setup = true;
    LlmSetup& setup = app.commanders->setup;
    setup.mode = GameMode::PlayerVsLlm;
    setup.key = "example-key-0123456789abcdefg";
    setup.search = "nemo";
    setup.row = 2;
    setup.catalogue = std::make_unique<links::ModelCatalog>(fake_model_catalogue(14));
}

// A scene is reached by the buttons that a player would press.
struct MenuScene {
    std::string_view word;
    std::array<UiButton, 3> presses;
    void (*fill)(App&) = nullptr;
};

constexpr MenuScene SCENES[] = {
    {"llm", {}, choose_a_model},
    {"url", {LoadMenuOpen, SaveImportUrl}, [](App& app) { app.menu_state->typed_address = addresses::SAMPLE_SAVE; }},
    {"modes", {MenuModes}},
    {"files", {}, [](App& app) { app.ui.open.storage_prompt = true; }},
    {"saves", {SaveMenuOpen}},
    {"saves_warn", {SaveMenuOpen}, warn_of_folder},
    {"browse", {LoadMenuOpen, SaveImportBrowse}},
    {"privacy",
     {MenuSettings, SettingsTabInfo, SettingsPrivacy},
     [](App& app) { app.link_status = "АДРЕС СКОПИРОВАН"; }},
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
