#include "app/app.h"

#include "app/commanders/commanders.h"
#include "app/display.h"
#include "app/event_handling.h"
#include "app/menus/menu_state.h"
#include "app/network/network.h"
#include "app/sound.h"
#include "app/stand/stand.h"
#include "app/world/relief_store.h"
#include "app/world/world.h"
#include "base/log.h"

namespace vantrel {
namespace {

void log_platform(const Window& window, const ViewState& view) {
    log::info("qorv", "Платформа: {} {}×{} px, DPI×{:.2f}, {}, ui_scale={:.2f}", view.touch_ui ? "Mobile" : "Desktop",
              view.viewport.width, view.viewport.height, window.pixels_per_unit(),
              view.aspect() < 1 ? "Portrait" : "Landscape", view.ui_scale());
}

} // namespace

App::App(const Switches& start_switches) : switches(start_switches), mode(switches.mode) {
    relief = std::make_unique<ReliefStore>();
    menu_state = std::make_unique<MenuState>();
    commanders = std::make_unique<OutsideCommanders>();
    stand = std::make_unique<Stand>();
    stand->shapes = switches.scene.shapes;
    view.touch_ui = switches.touch_ui;
    menu.translator.trace_unknown = switches.trace_unknown_texts;
    view.pan.print_long_steps = switches.pan_debug;
    if (switches.altitude_m) view.camera.set_altitude(*switches.altitude_m);
    if (switches.fov_y) view.camera.fov_y = *switches.fov_y;
}

App::~App() = default;

Status open_display(App& app, WindowMode mode) {
    auto window = Window::open(mode);
    if (!window) return window.error();
    app.view.viewport = (*window)->size();
    app.view.scale_factor = (*window)->pixels_per_unit();
    log_platform(**window, app.view);
    app.display =
        std::make_unique<Display>(std::move(*window), app.switches.render_scale.value_or(1), app.switches.scene);
    app.display->window->hear_at_once([&app](const WindowEvent& happened) { handle_event(app, happened); });
    return gpu::check_device();
}

void resize(App& app, PixelSize size) {
    app.view.viewport = {max(size.width, 1u), max(size.height, 1u)};
    if (app.display) gpu::resize(app.display->gpu, size.width, size.height);
}

} // namespace vantrel
