#include "app/menus/menu_screens.h"

#include "app/app.h"
#include "app/display.h"
#include "app/menus/menu_state.h"
#include "app/world/world.h"
#include "base/files.h"
#include "platform/platform.h"
#include "ui/menus/main_screens.h"

namespace vantrel::menus {
namespace {

void show(App& app, const auto& view) {
    menu::Canvas canvas(app.menu);
    draw(canvas, view);
}

} // namespace

void lay_out_storage_prompt(App& app) { show(app, menu::StoragePromptView{app.clock.menu_s}); }
void lay_out_modes(App& app) { show(app, menu::ModesView{app.clock.menu_s}); }
void lay_out_main(App& app) { show(app, menu::MainMenuView{app.clock.menu_s}); }

void lay_out_pause(App& app) {
    show(app, menu::PauseView{app.clock.menu_s, app.world->match.has_value(), app.ui.open.quit_confirmation});
}

void lay_out_url_import(App& app) {
    const MenuState& state = *app.menu_state;
    show(app, menu::UrlImportView{state.typed_address, state.transfer_status.text, app.clock.menu_s});
}

void lay_out_browser(App& app) {
    const MenuState& state = *app.menu_state;
    show(app, menu::BrowserView{files::to_utf8(state.browser.folder), state.browser.entries, state.browser.page,
                                state.transfer_status, app.clock.menu_s});
}

void lay_out_slots(App& app) {
    const MenuState& state = *app.menu_state;
    show(app, menu::SlotsView{*app.ui.open.save_load, state.slots, state.typed_name, state.folder_line,
                              state.folder_warning, state.transfer_status, app.clock.menu_s});
}

void lay_out_settings(App& app) {
    const MenuState& state = *app.menu_state;
    static const std::string locale = platform::system_locale().value_or("");
    const bool system_chose = app.settings.language == Language::Auto && app.switches.language == Language::Auto;
    show(app, menu::SettingsView{app.settings, state.settings_tab, state.pack_status, state.pack_folders,
                                 app.clock.menu_s, system_chose ? std::string_view(locale) : ""});
    if (app.ui.open.privacy_page) show(app, menu::PrivacyView{app.link_status});
}

void show_loading_screen(App& app, f32 progress) {
    if (!app.display || app.minimised) return;
    // Each picture may wait for the screen, and a world that starts fast would spend most of its time on that.
    if (steady_seconds() - app.menu_state->loading_shown_s < 0.1) return;
    app.menu_state->loading_shown_s = steady_seconds();
    Display& display = *app.display;
    app.menu.begin(app.view.viewport.width, app.view.viewport.height);
    show(app, menu::LoadingView{progress});
    display.menu.upload(app.menu);
    gpu::Pass pass = gpu::begin_pass(display.gpu.frame.target);
    display.menu.draw(pass);
    display.window->present(display.gpu);
}

} // namespace vantrel::menus
