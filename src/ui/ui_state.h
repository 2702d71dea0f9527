#pragma once

#include "base/types.h"

#include <optional>

namespace vantrel {

// A screen covers those that come after it here.
enum class MenuScreen : u8 {
    StoragePrompt,
    Lobby,
    LlmSetup,
    Modes,
    UrlImport,
    ImportBrowser,
    SaveLoad,
    Settings,
    Pause,
    Main
};

enum class SaveLoadMode : u8 { Save, Load };

// Several may be open at once: closing one uncovers the one from which it was opened.
struct OpenScreens {
    bool storage_prompt = false;
    bool lobby = false;
    bool llm_setup = false;
    bool modes = false;
    bool url_import = false;
    bool import_browser = false;
    std::optional<SaveLoadMode> save_load;
    bool settings = false;
    bool privacy_page = false;      // over the settings
    bool game_menu = false;         // the menus cover a loaded world
    bool quit_confirmation = false; // on the pause screen
    bool loading = false;           // only while a world that the player asked for is being made
};

inline constexpr f64 FOLLOW_CEILING_M = 600; // from higher up the camera does not follow the selection

// What the player has opened and switched. Buttons change it, and the layout of each frame follows from it.
struct UiState {
    OpenScreens open;

    bool hud_collapsed = true;
    bool build_panel_open = false;
    bool follow_selection = false;
    bool bubbles_hidden = false;
    bool bars_hidden = false;
    bool cockpit_help = false;
};

// The one screen that shows while no game is running.
constexpr MenuScreen shown_screen(const OpenScreens& open, bool world_loaded) {
    if (open.storage_prompt) return MenuScreen::StoragePrompt;
    if (open.lobby) return MenuScreen::Lobby;
    if (open.llm_setup) return MenuScreen::LlmSetup;
    if (open.modes) return MenuScreen::Modes;
    if (open.url_import) return MenuScreen::UrlImport;
    if (open.import_browser) return MenuScreen::ImportBrowser;
    if (open.save_load) return MenuScreen::SaveLoad;
    if (open.settings) return MenuScreen::Settings;
    return world_loaded ? MenuScreen::Pause : MenuScreen::Main;
}

} // namespace vantrel
