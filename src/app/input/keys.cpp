// Each screen and each view has the keyboard to itself. Only the screenshot keys work everywhere.
#include "app/app.h"
#include "app/commanders/llm_setup.h"
#include "app/commands/link_commands.h"
#include "app/input/input.h"
#include "app/menus/menu_state.h"
#include "app/menus/saves_menu.h"
#include "app/pilot/pilot.h"
#include "app/stand/stand.h"
#include "app/world/world.h"
#include "bus/command.h"

#include <algorithm>

namespace vantrel {
namespace {

constexpr CommandOrigin KEYBOARD{CommandOrigin::Pc};

bool is_struck(const event::Key& key, KeyCode code) { return key.code == code && key.pressed && !key.repeated; }

// A key stands for whichever of these buttons is on the screen.
void press_first_shown(App& app, std::initializer_list<UiButton::Code> buttons) {
    const auto shown = std::ranges::find_if(buttons, [&](UiButton button) { return app.menu.layout.find(button); });
    if (shown != buttons.end()) app.bus.push(cmd::UiPress{*shown}, KEYBOARD);
}

// What is typed, or a key that goes down or repeats.
template <class Stroke>
void edit_shown_field(App& app, const Stroke& stroke) {
    switch (shown_screen(app.ui.open, app.world != nullptr)) {
    case MenuScreen::LlmSetup: return edit_llm_field(app, stroke);

    case MenuScreen::UrlImport: return menus::edit_address(app.menu_state->typed_address, stroke);
    case MenuScreen::SaveLoad: return menus::edit_save_name(app.menu_state->typed_name, stroke);
    default: return;
    }
}

// Where the screen has a button for it, the keys do the same.
void paste(App& app) {
    press_first_shown(app, {UiButton::UrlPaste, UiButton::LlmPaste});
    if (shown_screen(app.ui.open, app.world != nullptr) != MenuScreen::SaveLoad) return;
    if (const auto text = read_clipboard_text()) edit_shown_field(app, event::Text{*text});
}

void handle_menu_key(App& app, const event::Key& key) {
    using enum UiButton::Code;
    if (is_struck(key, KeyCode::Escape))
        press_first_shown(app, {PrivacyClose, BrowseCancel, SaveLoadBack, SettingsBack, LlmBack, ModesBack, NetBack,
                                GameQuitNo, GameResume});
    if (is_struck(key, KeyCode::Enter)) press_first_shown(app, {UrlConfirm});
    if (is_struck(key, KeyCode::Paste)) paste(app);
    if (key.pressed) edit_shown_field(app, key);
}

void handle_orbit_key(App& app, const event::Key& key) {
    if (!is_struck(key, KeyCode::Escape)) return;
    if (app.world->build_mode) return app.bus.push(cmd::BuildCancel{}, KEYBOARD);
    if (app.world->selection.awaits_click()) return app.world->selection.stop_waiting();
    app.bus.push(cmd::UiPress{UiButton::MenuOpen}, KEYBOARD);
}

} // namespace

void handle(App& app, const event::Key& key) {
    for (const KeyCode code : {KeyCode::PrintScreen, KeyCode::F2, KeyCode::F12})
        if (is_struck(key, code) && !app.screenshot) app.screenshot = {.in_passing = true};
    if (!is_game_running(app)) return handle_menu_key(app, key);

    switch (app.view.mode) {
    case ViewMode::Orbit: return handle_orbit_key(app, key);

    case ViewMode::FirstPerson:
    case ViewMode::Cockpit:
    case ViewMode::Intro: return handle_in_seat(app, key);

    case ViewMode::Stand: return handle_on_stand(app, key);
    }
}

void handle(App& app, const event::Text& text) {
    if (!is_game_running(app)) edit_shown_field(app, text);
}

} // namespace vantrel
