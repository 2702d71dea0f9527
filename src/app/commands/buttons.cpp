#include "app/commands/buttons.h"

#include "app/commands/still_to_come.h"
#include "app/menus/main_menu.h"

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

    // Settings

    // Saves and import

    // First person and cockpit

    // Modes and language model
    {MenuModes, menus::open_modes},
    {ModesBack, menus::close_modes},
    {ModeAiVsAi, menus::watch_computers},

    // Network

    // Stand

    // A press beside every button
    {None, [](App&, UiButton) {}},
};
// clang-format on

// The compiler's message names the button.
template <UiButton::Code BUTTON>
constexpr bool is_listed_once() {
    constexpr auto ROWS = std::ranges::count(BUTTONS, BUTTON, &Row::button);
    static_assert(ROWS + std::ranges::count(BUTTONS_TO_COME, BUTTON) == 1,
                  "A button needs one row in BUTTONS or one line in still_to_come.h, and not both.");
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
