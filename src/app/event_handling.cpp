#include "app/event_handling.h"

#include "app/app.h"
#include "app/display.h"
#include "app/input/input.h"
#include "app/menus/menu_state.h"
#include "app/world/world.h"
#include "base/log.h"
#include "savegame/slots.h"

#include <thread>

namespace vantrel {
namespace {

constexpr u32 MINIMISED_WAIT_MS = 30;             // in place of the wait for the screen
constexpr std::chrono::seconds LONGEST_ANSWER{4}; // Windows ends a program that takes 5

// A menu, or a game left for another window, needs no more pictures than the screen shows. The swap cannot be left to
// see to it: while another window covers this one it may block, and a match with it.
void wait_for_screen(const App& app) {
    const Window& window = *app.display->window;
    if (is_game_running(app) && window.has_focus()) return;
    const f64 rest_s = app.clock.now_s + window.screen_period_s() - steady_seconds();
    if (rest_s > 0) std::this_thread::sleep_for(std::chrono::duration<f64>(rest_s));
}

// The end of the program waits for the save, and tells if it failed.
void handle(App& app, event::CloseRequested) {
    if (app.exit_status) return; // a slow frame can bring two, and the second save would put the first one aside
    if (auto outcome = save_before_leaving(app, savegame::AUTOSAVE_SLOT))
        app.menu_state->pending_saves.push_back({savegame::AUTOSAVE_SLOT, std::move(*outcome)});
    app.exit_status = EXIT_SUCCESS;
}

// If the session goes on after all, so does the game, and tells how the save went.
void handle(App& app, event::SessionEnds) {
    auto outcome = save_before_leaving(app, savegame::AUTOSAVE_SLOT);
    if (!outcome) return;
    if (!app.stepped) outcome->wait_for(LONGEST_ANSWER);
    app.world->autosave.outcome = std::move(*outcome);
}

void handle(App& app, event::FocusLost) { let_go_of_everything(app); }

void handle(App& app, event::Minimised) {
    let_go_of_everything(app);
    if (app.minimised) return;
    app.minimised = true;
    log::info("qorv", "Приложение свёрнуто: рендер, звук и симуляция приостановлены");
}

void handle(App& app, event::Restored) {
    if (!app.minimised) return;
    app.minimised = false;
    log::info("qorv", "Возврат в приложение: поверхность пересоздана, рендер продолжен");
}

void handle(App& app, const event::Resized& resized) {
    resize(app, resized.size);
    // The factor is a quotient of two whole sizes, so it wavers a little as they change.
    if (resized.scale_factor <= 0 || std::abs(resized.scale_factor - app.view.scale_factor) < 0.02f) return;
    app.view.scale_factor = resized.scale_factor;
    log::info("qorv", "DPI изменился: ×{:.2f}, ui_scale={:.2f}", app.view.scale_factor, app.view.ui_scale());
}

} // namespace

void handle_event(App& app, const WindowEvent& happened) {
    std::visit([&app](const auto& one) { handle(app, one); }, happened);
}

void handle_events(App& app) {
    wait_for_screen(app);
    while (const auto happened = app.display->window->next_event(app.minimised ? MINIMISED_WAIT_MS : 0))
        handle_event(app, *happened);
}

} // namespace vantrel
