#pragma once

#include "bus/ui_button.h"

namespace vantrel {
struct App;
}

// The buttons of the main menu, the modes and the pause.
namespace vantrel::menus {

void play(App& app, UiButton);
void exit_program(App& app, UiButton);

void open_modes(App& app, UiButton);
void close_modes(App& app, UiButton);
void watch_computers(App& app, UiButton);

void open_game_menu(App& app, UiButton);
void resume_game(App& app, UiButton);
void ask_to_quit(App& app, UiButton);
void quit_game(App& app, UiButton);
void stay_in_game(App& app, UiButton);

} // namespace vantrel::menus
