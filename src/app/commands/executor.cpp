#include "app/commands/executor.h"

#include "app/app.h"
#include "app/commanders/llm_setup.h"
#include "app/commands/buttons.h"
#include "app/commands/link_commands.h"
#include "app/commands/site_commands.h"
#include "app/pilot/pilot.h"
#include "app/spectator/spectator.h"
#include "app/stand/stand.h"
#include "app/world/world.h"
#include "bus/command.h"

namespace vantrel {
namespace {

constexpr f64 HIGHEST_SET_ALTITUDE_M = 8'000'000;

void execute(App& app, const cmd::CameraPanBegin& pan) {
    ViewState& view = app.view;
    if (app.world)
        view.pan.begin(view.camera, view.aspect(), {pan.ndc.x, pan.ndc.y}, app.world->terrain(), app.clock.now_s);
}

// From the spectator's director, who has ended the grip of an earlier press: a hand that still holds the map grips the
// ground there.
void take_camera_over(App& app, std::optional<Vec2> held) {
    if (!app.world || !app.world->spectator || !std::exchange(app.world->spectator->steers, false)) return;
    if (held && !app.view.pan.grab) execute(app, cmd::CameraPanBegin{*held});
}

// In the frame in which the player takes the camera, the director's commands come behind the player's.
bool comes_too_late(const App& app) {
    return app.bus.origin_at_hand == DIRECTOR && app.world && app.world->spectator && !app.world->spectator->steers;
}

void execute(App& app, const cmd::CameraPanDrag& pan) {
    take_camera_over(app, pan.ndc);
    ViewState& view = app.view;
    if (app.world)
        view.pan.drag(view.camera, view.aspect(), {pan.ndc.x, pan.ndc.y}, app.world->terrain(), app.clock.now_s);
}

void execute(App& app, const cmd::CameraPanEnd&) { app.view.pan.end(app.view.camera, app.clock.now_s); }

void execute(App& app, const cmd::CameraZoom& zoom) {
    take_camera_over(app, app.input.pointer.held());
    app.view.camera.zoom(zoom.factor);
}

void execute(App& app, const cmd::CameraFocus& focus) {
    if (comes_too_late(app)) return;
    execute(app, cmd::CameraPanEnd{});
    app.view.camera.set_focus(focus.normal);
}

void execute(App& app, const cmd::CameraSetAltitude& altitude) {
    if (comes_too_late(app)) return;
    app.view.camera.set_altitude(min(altitude.meters, HIGHEST_SET_ALTITUDE_M));
}

void execute(App& app, const cmd::SelectBuilding& select) {
    if (!app.world) return;
    app.world->selection.building = select.idx;
    if (select.idx) app.world->selection.deposit.reset();
}

void execute(App& app, const cmd::SelectDeposit& select) {
    if (!app.world) return;
    app.world->selection.deposit = select.idx;
    if (select.idx) app.world->selection.building.reset();
}

void execute(App& app, const cmd::BuildBegin& build) { begin_build(app, build.kind); }
void execute(App& app, const cmd::BuildMove& build) { update_build_ghost(app, build.ndc); }
void execute(App& app, const cmd::BuildConfirm&) { confirm_build(app); }
void execute(App& app, const cmd::BuildCancel&) { cancel_build(app); }

struct Dispatcher {
    App& app;

#define VANTREL_LEAVE_TO_WORLD(name)                                                                                   \
    void operator()(const cmd::name&) const {}
#define VANTREL_DISPATCH(name)                                                                                         \
    void operator()(const cmd::name& command) const { execute(app, command); }
    VANTREL_COMMANDS(VANTREL_LEAVE_TO_WORLD, VANTREL_DISPATCH)
};

} // namespace

void execute_app_command(App& app, const Command& command) { std::visit(Dispatcher{app}, command); }

} // namespace vantrel
