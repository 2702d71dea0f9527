#include "app/input/aim.h"

#include "app/app.h"
#include "app/menus/menu_state.h"

namespace vantrel {
namespace {

constexpr f64 DOUBLE_CLICK_S = 0.4;
constexpr f32 DOUBLE_CLICK_PX = 24;

} // namespace

Screen open_screen(const App& app) {
    const OpenScreens& open = app.ui.open;
    if (is_game_running(app)) return {.view = app.view.mode};
    return {.menu = shown_screen(open, app.world != nullptr),
            .slots = open.save_load,
            .folder = hash_value(app.menu_state->browser.folder),
            .dialog = open.quit_confirmation || open.privacy_page};
}

bool means_the_same(UiButton button, Screen then, const Screen& now) {
    if (button == UiButton::BrowseUp) then.folder = now.folder;
    return then == now;
}

bool is_aimed(App& app, Vec2 pixel, f64 time_s) {
    Aim& aim = app.aim;
    const auto& last = aim.last;
    const auto button_at = [&](Vec2 place) {
        return app.menu.layout.hit_test(to_ndc(place, app.menu.layout.viewport));
    };
    const UiButton button = button_at(pixel);
    const bool climbs_on = button == UiButton::BrowseUp && last && last->button == button &&
                           means_the_same(button, last->screen, aim.shown);
    if (!climbs_on && time_s < aim.shown_since_s) return false;
    // Counted from the picture that the first half has brought: a slow machine shows that late, and tells of the second
    // half later still.
    if (!climbs_on && last && time_s - max(last->time_s, aim.shown_since_s) < DOUBLE_CLICK_S &&
        length(pixel - last->pixel) < DOUBLE_CLICK_PX * app.view.ui_scale() &&
        (aim.shown != last->screen || button_at(last->pixel) != last->button))
        return false;
    aim.last = {aim.shown, button, pixel, time_s};
    return true;
}

void note_shown_screen(App& app) {
    const Screen screen = open_screen(app);
    if (screen == app.aim.shown) return;
    app.aim.shown = screen;
    app.aim.shown_since_s = app.display ? steady_seconds() : app.clock.now_s;
}

} // namespace vantrel
