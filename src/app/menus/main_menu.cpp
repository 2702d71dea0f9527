#include "app/menus/main_menu.h"

#include "app/world/life_cycle.h"

namespace vantrel::menus {

void play(App& app, UiButton button) {
    if (app.world) return resume_game(app, button);
    if (start_game(app, next_world_setup(app))) focus_camera_on_side(app, 0);
}

void exit_program(App& app, UiButton) { app.exit_status = EXIT_SUCCESS; }

void open_modes(App& app, UiButton) { app.ui.open.modes = true; }
void close_modes(App& app, UiButton) { app.ui.open.modes = app.ui.open.llm_setup = false; }

void watch_computers(App& app, UiButton button) {
    if (app.world) return;
    app.mode = GameMode::AiVsAi;
    play(app, button);
    if (!app.world) app.mode = app.switches.mode;
}

void open_game_menu(App& app, UiButton) {
    if (!app.world) return;
    cancel_build(app);
    app.ui.open.game_menu = true;
    app.ui.open.quit_confirmation = false;
}

void resume_game(App& app, UiButton) { app.ui.open.game_menu = app.ui.open.quit_confirmation = false; }
void ask_to_quit(App& app, UiButton) { app.ui.open.quit_confirmation = true; }
void quit_game(App& app, UiButton) { unload_world(app); }
void stay_in_game(App& app, UiButton) { app.ui.open.quit_confirmation = false; }

} // namespace vantrel::menus
