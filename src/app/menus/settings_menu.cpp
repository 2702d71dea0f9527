#include "app/menus/settings_menu.h"

#include "app/app.h"
#include "app/apply_settings.h"
#include "app/menus/menu_state.h"
#include "app/world/planet_pack.h"
#include "base/log.h"
#include "bus/command.h"
#include "runner/start/ground.h"
#include "settings/pack_folders.h"
#include "ui/addresses.h"

#include <algorithm>

namespace vantrel::menus {
namespace {

using enum UiButton::Code;

constexpr CommandOrigin PLAYER{CommandOrigin::Pc};
constexpr u8 FIRST_MANUAL_SCALE = 60;

// In the order of SettingsTab.
constexpr UiButton::Code TABS[] = {SettingsTabGeneral, SettingsTabAudio,   SettingsTabControls, SettingsTabLanguage,
                                   SettingsTabFrame,   SettingsTabEffects, SettingsTabInfo};

struct Level {
    UiButton::Code down, up;
    u8 Settings::*percent;
    const char* name;
};

constexpr Level LEVELS[] = {
    {SettingsPanInertiaDown, SettingsPanInertiaUp, &Settings::pan_inertia_near, "инерция панорамы вблизи"},
    {SettingsVolMusicDown, SettingsVolMusicUp, &Settings::music_vol, "громкость музыки"},
    {SettingsVolWindDown, SettingsVolWindUp, &Settings::wind_vol, "громкость ветра"},
    {SettingsVolStepsDown, SettingsVolStepsUp, &Settings::steps_vol, "громкость шагов"},
    {SettingsVolFxDown, SettingsVolFxUp, &Settings::fx_vol, "громкость эффектов"},
};

template <class T>
T stepped(T value, bool up, int step, int least, int most) {
    return T(clamp(int(value) + (up ? step : -step), least, most));
}

void keep(App& app) {
    store_settings(app);
    apply_simple_settings(app);
}

void look_for_packs(App& app) {
    app.menu_state->pack_folders = settings::pack_candidates(app.settings.pack_path, pack_folder_from_env());
}

void tell_of_pack(App& app) {
    const bool was_tried = app.settings.quality && app.settings.pack_path;
    app.menu_state->pack_status = app.pack ? fmt::format("ПАК ОТКРЫТ: {}", app.pack->stem)
                                  : was_tried ? "ПАК НЕ ОТКРЫЛСЯ — ВЫБЕРИ ПАПКУ ИЗ СПИСКА"
                                              : "ВЫБЕРИ ПАПКУ ПАКА ИЗ СПИСКА";
}

} // namespace

void store_settings(App& app) {
    if (!settings::save(app.settings)) app.notice.show("НАСТРОЙКИ НЕ ЗАПИСАНЫ: ОНИ ДЕЙСТВУЮТ ДО ВЫХОДА ИЗ ИГРЫ");
}

void open_settings(App& app, UiButton) {
    look_for_packs(app);
    tell_of_pack(app);
    app.ui.open.settings = true;
}

void close_settings(App& app, UiButton) {
    store_settings(app);
    app.ui.open.settings = app.ui.open.privacy_page = false;
}

void choose_tab(App& app, UiButton tab) {
    app.menu_state->settings_tab = menu::SettingsTab(std::ranges::find(TABS, tab.code) - TABS);
}

void step_level(App& app, UiButton button) {
    for (const Level& level : LEVELS) {
        if (button != level.down && button != level.up) continue;
        u8& percent = app.settings.*level.percent;
        percent = stepped(percent, button == level.up, 10, 0, 100);
        keep(app);
        log::info("qorv", "НАСТРОЙКИ: {} = {}%", level.name, percent);
    }
}

void step_long_press(App& app, UiButton button) {
    u32& milliseconds = app.settings.longpress_ms;
    milliseconds = stepped(milliseconds, button == SettingsLongpressUp, 50, 150, 1000);
    keep(app);
    log::info("qorv", "НАСТРОЙКИ: задержка рамки выделения = {} мс", milliseconds);
}

void set_render_scale(App& app, UiButton button) {
    u8& percent = app.settings.render_scale;
    const u8 before = percent;
    if (button == SettingsRenderScaleAuto)
        percent = 0;
    else if (percent == 0)
        percent = FIRST_MANUAL_SCALE;
    else if (button != SettingsRenderScaleManual)
        percent = stepped(percent, button == SettingsRenderScaleUp, 10, 40, 100);
    if (percent == before) return;
    store_settings(app);
    apply_render_scale(app);
}

void set_shadows(App& app, UiButton button) {
    constexpr const char* NAMES[] = {"ВЫКЛ", "ПЯТНА", "ПОЛНЫЕ"};
    app.settings.shadows = u8(button.code - SettingsShadowsOff);
    keep(app);
    log::info("qorv", "НАСТРОЙКИ: тени = {}", NAMES[app.settings.shadows]);
}

void set_bump_detail(App& app, UiButton button) {
    constexpr const char* NAMES[] = {"ПОЛНЫЙ", "ЭКОНОМНЫЙ", "УПРОЩЁННЫЙ"};
    app.settings.bump_detail = u8(button.code - SettingsBumpFull);
    keep(app);
    log::info("qorv", "НАСТРОЙКИ: микрорельеф = {}", NAMES[app.settings.bump_detail]);
}

void set_language(App& app, UiButton button) {
    app.settings.language = Language(button.code - SettingsLanguageAuto);
    const std::string choice = apply_language(app);
    store_settings(app);
    log::info("qorv", "НАСТРОЙКИ: язык = {}", choice);
}

void switch_vsync(App& app, UiButton) {
    app.settings.vsync = !app.settings.vsync;
    keep(app);
    log::info("qorv", "НАСТРОЙКИ: вертикальная синхронизация = {}", app.settings.vsync ? "ВКЛ" : "ВЫКЛ");
}

void choose_builtin_maps(App& app, UiButton) {
    app.settings.quality = false;
    store_settings(app);
    log::info("qorv", "НАСТРОЙКИ: качество карт = СТАРОЕ (лёгкие ассеты)");
}

void choose_pack_maps(App& app, UiButton) {
    app.settings.quality = true;
    store_settings(app);
    look_for_packs(app);
    if (!app.pack) open_chosen_pack(app);
    tell_of_pack(app);
    log::info("qorv", "НАСТРОЙКИ: качество карт = НАУЧНОЕ (пак MarsPack)");
}

void choose_pack_folder(App& app, UiButton row) {
    const std::vector<std::string>& folders = app.menu_state->pack_folders;
    const usize index = row.code - SettingsPack0;
    if (index >= folders.size()) return;
    app.settings.pack_path = folders[index];
    app.settings.quality = true;
    store_settings(app);
    open_chosen_pack(app);
    tell_of_pack(app);
    log::info("qorv", "НАСТРОЙКИ: выбран пак {}", folders[index]);
}

void answer_storage_prompt(App& app, UiButton answer) {
    app.settings.files_access = answer == FilesAllowYes;
    app.ui.open.storage_prompt = false;
    store_settings(app);
    log::info("qorv", "СОХРАНЕНИЯ: {}",
              answer == FilesAllowYes ? "доступ разрешён, перенесено слотов: 0"
                                      : "игрок отказал — работаем во внутренней памяти игры");
}

void grant_file_access(App& app, UiButton) {
    look_for_packs(app);
    if (std::exchange(app.settings.files_access, true) == true) return;
    store_settings(app);
    log::info("qorv", "СОХРАНЕНИЯ: доступ выдан из настроек, перенесено слотов: 0");
}

void open_privacy_page(App& app, UiButton) {
    app.ui.open.privacy_page = true;
    app.link_status = {};
    log::info("qorv", "ПРАВОВОЕ ОКНО: {}", addresses::PRIVACY_POLICY);
}

void close_privacy_page(App& app, UiButton) { app.ui.open.privacy_page = false; }

void open_policy(App& app, UiButton) { app.bus.push(cmd::OpenUrl{std::string(addresses::PRIVACY_POLICY)}, PLAYER); }

void copy_policy_address(App& app, UiButton) {
    app.bus.push(cmd::CopyText{std::string(addresses::PRIVACY_POLICY)}, PLAYER);
}

void write_to_support(App& app, UiButton) {
    app.bus.push(cmd::OpenUrl{fmt::format("mailto:{}", addresses::SUPPORT)}, PLAYER);
}

} // namespace vantrel::menus
