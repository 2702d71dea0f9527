#include "app/interface/interface.h"

#include "app/app.h"
#include "app/commanders/llm_setup.h"
#include "app/hud/overlay.h"
#include "app/menus/menu_screens.h"
#include "app/network/network.h"
#include "app/pilot/pilot.h"
#include "app/stand/stand.h"
#include "ui/banners.h"

namespace vantrel {
namespace {

// The rectangle that the player drags around robots.
void lay_out_drag_box(MenuBatch& batch, const DragBox& box) {
    constexpr Rgba FILL{0.1f, 0.9f, 0.3f, 0.035f}, EDGE{0.25f, 1, 0.35f, 0.95f}, SHADE{0, 0, 0, 0.4f};
    const Vec2 low = to_pixel(box.low, batch.layout.viewport), high = to_pixel(box.high, batch.layout.viewport);
    const f32 left = std::round(low.x), right = std::round(high.x), top = std::round(high.y),
              bottom = std::round(low.y);
    const auto outline = [&](f32 inner, f32 outer, const Rgba& colour) {
        batch.push_rect(left - outer, top - outer, right + outer, top - inner, colour);
        batch.push_rect(left - outer, bottom + inner, right + outer, bottom + outer, colour);
        batch.push_rect(left - outer, top - inner, left - inner, bottom + inner, colour);
        batch.push_rect(right + inner, top - inner, right + outer, bottom + inner, colour);
    };
    const f32 width = max(std::round(batch.ui_scale), 1.0f);
    batch.push_rect(left, top, right, bottom, FILL);
    outline(0, width, EDGE);
    outline(width, width + 1, SHADE);
}

void lay_out_orbit_overlay(App& app) {
    if (const auto box = app.input.drag_box()) lay_out_drag_box(app.menu, *box);
    menu::Canvas canvas(app.menu);
    hud::lay_out_game(app, canvas);
    // What a match has to say stands in the same place.
    if (match_phase(app).value_or(net::MatchPhase::Running) == net::MatchPhase::Running)
        hud::lay_out_messages(app, canvas);
}

void lay_out_overlay(App& app) {
    switch (app.view.mode) {
    case ViewMode::Orbit: return lay_out_orbit_overlay(app);

    case ViewMode::FirstPerson:
    case ViewMode::Cockpit:
    case ViewMode::Intro: return lay_out_seat(app);

    case ViewMode::Stand: return lay_out_stand(app);
    }
}

void lay_out_menu(App& app) {
    switch (shown_screen(app.ui.open, app.world != nullptr)) {
    case MenuScreen::StoragePrompt: return menus::lay_out_storage_prompt(app);
    case MenuScreen::LlmSetup: return lay_out_llm_setup(app);
    case MenuScreen::Lobby: return lay_out_lobby(app);
    case MenuScreen::Modes: return menus::lay_out_modes(app);
    case MenuScreen::UrlImport: return menus::lay_out_url_import(app);
    case MenuScreen::ImportBrowser: return menus::lay_out_browser(app);
    case MenuScreen::SaveLoad: return menus::lay_out_slots(app);
    case MenuScreen::Settings: return menus::lay_out_settings(app);
    case MenuScreen::Pause: return menus::lay_out_pause(app);
    case MenuScreen::Main: return menus::lay_out_main(app);
    }
}

} // namespace

void lay_out_interface(App& app) {
    app.menu.ui_scale = app.view.ui_scale();
    app.menu.touch_layout = app.view.touch_ui;
    app.menu.english = app.options.english;
    app.menu.begin(app.view.viewport.width, app.view.viewport.height);
    if (is_game_running(app)) {
        lay_out_overlay(app);
        lay_out_match_state(app);
    } else {
        lay_out_menu(app);
        lay_out_notice(app, {.in_menu = true});
    }
}

} // namespace vantrel
