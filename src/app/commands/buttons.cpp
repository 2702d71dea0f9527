#include "app/commands/buttons.h"

#include "app/commanders/llm_setup.h"
#include "app/hud/hud_buttons.h"
#include "app/menus/main_menu.h"
#include "app/menus/saves_menu.h"
#include "app/menus/settings_menu.h"
#include "app/network/network.h"
#include "app/pilot/pilot.h"
#include "app/stand/stand.h"

#include <algorithm>

// What each button does. The functions live with their screens; they are given the button for its index, and so that
// one function can serve a family of buttons.
namespace vantrel {
namespace {

using enum UiButton::Code;

struct Row {
    UiButton::Code button;
    void (*press)(App&, UiButton);
};

void do_nothing(App&, UiButton) {}

// clang-format off
constexpr Row BUTTONS[] = {
    // Main menu and pause
    {MenuPlay, menus::play},
    {MenuExit, menus::exit_program},
    {MenuOpen, menus::open_game_menu},
    {GameResume, menus::resume_game},
    {GameQuit, menus::ask_to_quit},
    {GameQuitYes, menus::quit_game},
    {GameQuitNo, menus::stay_in_game},

    // In the game: toggles, build cards and panels
    {FollowToggle, hud::toggle_follow},
    {HudToggle, hud::toggle_hud_block},
    {BuildPanelToggle, hud::toggle_build_panel},
    {StatusBubblesToggle, hud::toggle_bubbles},
    {BuildingBarsToggle, hud::toggle_bars},
    {ClearSelect, hud::clear_selection},
    {DebugSpawn, hud::spawn_squad},
    {BuildMainBase, hud::pick_card},
    {BuildReactor, hud::pick_card},
    {BuildExtractor, hud::pick_card},
    {BuildFabricator, hud::pick_card},
    {BuildRoboFactory, hud::pick_card},
    {BuildWarehouse, hud::pick_card},
    {BuildLandingPad, hud::pick_card},
    {BuildFuelPlant, hud::pick_card},
    {BuildCompressor, hud::pick_card},
    {BuildElectrolyzer, hud::pick_card},
    {BuildSabatier, hud::pick_card},
    {Demolish, hud::demolish},
    {OrderVantrel, hud::order_robot},
    {OrderVantrelSub, hud::cancel_robot},
    {FactoryRallySet, hud::begin_rally_pick},
    {FactoryRallyClear, hud::clear_rally},
    {WorkshopToggle, hud::toggle_workshop},
    {WorkshopWorkerAdd, hud::step_workshop_crew},
    {WorkshopWorkerSub, hud::step_workshop_crew},
    {ExtractorWorkerAdd, hud::step_extractor_crew},
    {ExtractorWorkerSub, hud::step_extractor_crew},
    {PadBoard, hud::board_hopper},
    {PadUnload, hud::unload_hopper},
    {PadFly, hud::toggle_flight_pick},

    // Settings
    {MenuSettings, menus::open_settings},
    {SettingsBack, menus::close_settings},
    {SettingsTabGeneral, menus::choose_tab},
    {SettingsTabAudio, menus::choose_tab},
    {SettingsTabControls, menus::choose_tab},
    {SettingsTabLanguage, menus::choose_tab},
    {SettingsTabFrame, menus::choose_tab},
    {SettingsTabEffects, menus::choose_tab},
    {SettingsTabInfo, menus::choose_tab},
    {SettingsPanInertiaDown, menus::step_level},
    {SettingsPanInertiaUp, menus::step_level},
    {SettingsVolMusicDown, menus::step_level},
    {SettingsVolMusicUp, menus::step_level},
    {SettingsVolWindDown, menus::step_level},
    {SettingsVolWindUp, menus::step_level},
    {SettingsVolStepsDown, menus::step_level},
    {SettingsVolStepsUp, menus::step_level},
    {SettingsVolFxDown, menus::step_level},
    {SettingsVolFxUp, menus::step_level},
    {SettingsLongpressDown, menus::step_long_press},
    {SettingsLongpressUp, menus::step_long_press},
    {SettingsRenderScaleDown, menus::set_render_scale},
    {SettingsRenderScaleUp, menus::set_render_scale},
    {SettingsRenderScaleAuto, menus::set_render_scale},
    {SettingsRenderScaleManual, menus::set_render_scale},
    {SettingsQualityLegacy, menus::choose_builtin_maps},
    {SettingsQualityPack, menus::choose_pack_maps},
    {SettingsPack0, menus::choose_pack_folder},
    {SettingsPack1, menus::choose_pack_folder},
    {SettingsPack2, menus::choose_pack_folder},
    {SettingsPack3, menus::choose_pack_folder},
    {SettingsPack4, menus::choose_pack_folder},
    {SettingsVsync, menus::switch_vsync},
    {SettingsShadowsOff, menus::set_shadows},
    {SettingsShadowsBlobs, menus::set_shadows},
    {SettingsShadowsFull, menus::set_shadows},
    {SettingsBumpFull, menus::set_bump_detail},
    {SettingsBumpLite, menus::set_bump_detail},
    {SettingsBumpMin, menus::set_bump_detail},
    {SettingsLanguageAuto, menus::set_language},
    {SettingsLanguageRussian, menus::set_language},
    {SettingsLanguageEnglish, menus::set_language},
    {SettingsGrantAccess, menus::grant_file_access},
    {SettingsPrivacy, menus::open_privacy_page},
    {PrivacyClose, menus::close_privacy_page},
    {PrivacyOpen, menus::open_policy},
    {PrivacyCopy, menus::copy_policy_address},
    {SettingsSupport, menus::write_to_support},
    {SettingsTabExperimental, do_nothing},
    {SettingsTiltBuildings, do_nothing},

    // Saves and import
    {FilesAllowYes, menus::answer_storage_prompt},
    {FilesAllowNo, menus::answer_storage_prompt},
    {SaveMenuOpen, menus::open_slots},
    {LoadMenuOpen, menus::open_slots},
    {SaveLoadBack, menus::close_slots},
    {SaveLoadSlot, menus::use_slot},
    {SaveExportAll, menus::export_slots},
    {SaveImportBrowse, menus::open_browser},
    {BrowseItem, menus::choose_entry},
    {BrowseUp, menus::browse_up},
    {BrowseCancel, menus::cancel_import},
    {SaveImportUrl, menus::open_url_entry},
    {UrlPaste, menus::paste_url},
    {UrlConfirm, menus::confirm_url},

    // First person and cockpit
    {FirstPersonToggle, toggle_first_person},
    {FpFire, fire_avatar},
    {FpExit, [](App& app, UiButton) { leave_seat(app); }},
    {PadCockpit, [](App& app, UiButton) { enter_hopper_cockpit(app); }},
    {HopperHelp, press_cockpit_key},
    {HopperCamNose, press_cockpit_key},
    {HopperCamRight, press_cockpit_key},
    {HopperCamRear, press_cockpit_key},
    {HopperCamLeft, press_cockpit_key},
    {HopperCamDown, press_cockpit_key},
    {HopperAutoTrim, press_cockpit_key},
    {HopperAutoLand, press_cockpit_key},
    // These are held or slid, not pressed.
    {HopperRcsUp, [](App&, UiButton) {}},
    {HopperRcsDown, [](App&, UiButton) {}},
    {HopperRollLeft, [](App&, UiButton) {}},
    {HopperRollRight, [](App&, UiButton) {}},
    {HopperThrottle, [](App&, UiButton) {}},

    // Modes and language model
    {MenuModes, menus::open_modes},
    {ModesBack, menus::close_modes},
    {ModeAiVsAi, menus::watch_computers},
    {ModeLlmVsAi, press_llm_button},
    {ModePlayerVsLlm, press_llm_button},
    {ModeLlmVsLlm, press_llm_button},
    {LlmBack, press_llm_button},
    {LlmPaste, press_llm_button},
    {LlmFocusKey, press_llm_button},
    {LlmFocusUrl, press_llm_button},
    {LlmFocusSearch, press_llm_button},
    {LlmFree, press_llm_button},
    {LlmRetry, press_llm_button},
    {LlmPrev, press_llm_button},
    {LlmNext, press_llm_button},
    {LlmRow0, press_llm_button},
    {LlmRow1, press_llm_button},
    {LlmRow2, press_llm_button},
    {LlmRow3, press_llm_button},
    {LlmRow4, press_llm_button},
    {LlmRow5, press_llm_button},
    {LlmStart, press_llm_button},

    // Network
    {MenuNet, lobby::open},
    {NetBack, lobby::back},
    {NetServer0, lobby::connect},
    {NetHost, lobby::host},
    {NetRefresh, lobby::refresh},
    {NetJoin0, lobby::join},
    {NetJoin1, lobby::join},
    {NetJoin2, lobby::join},
    {NetJoin3, lobby::join},
    {NetJoin4, lobby::join},
    {ReconnectWait, lobby::retry_at_once},

    // Stand
    {ModeViewer, press_stand_button},
    {ViewerPrev, press_stand_button},
    {ViewerNext, press_stand_button},
    {ViewerExit, press_stand_button},
    {ViewerLayerShapes, press_stand_button},
    {ViewerLayerBbox, press_stand_button},
    {ViewerLayerPorts, press_stand_button},
    {ViewerLayerNav, press_stand_button},
    {ViewerLayerFixtures, press_stand_button},
    {ViewerParams, press_stand_button},
    {ViewerParamDec, press_stand_button},
    {ViewerParamInc, press_stand_button},
    {ViewerParamsReset, press_stand_button},
    {ViewerParamsTab, press_stand_button},

    // A press beside every button
    {None, do_nothing},
};
// clang-format on

// The compiler's message names the button.
template <UiButton::Code BUTTON>
constexpr bool is_listed_once() {
    static_assert(std::ranges::count(BUTTONS, BUTTON, &Row::button) == 1, "A button needs one row in BUTTONS.");
    return true;
}

#define VANTREL_CHECK(name) static_assert(is_listed_once<name>());
VANTREL_UI_BUTTONS(VANTREL_CHECK)

} // namespace

void execute(App& app, const cmd::UiPress& press) {
    const Row* row = std::ranges::find(BUTTONS, press.id.code, &Row::button);
    if (row != std::end(BUTTONS)) row->press(app, press.id);
}

} // namespace vantrel
