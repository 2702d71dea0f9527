#include "app/world/life_cycle.h"

#include "app/display.h"
#include "app/world/intake.h"
#include "bus/command.h"
#include "planet/builtin_relief.h"
#include "runner/start/world_start.h"
#include "runner/worker/sim_thread.h"
#include "savegame/save_game.h"

namespace vantrel {
namespace {

constexpr f64 START_ALTITUDE_M = 50;

void look_at_start(App& app, const WorldSetup& setup) {
    OrbitCamera& camera = app.view.camera;
    camera.set_focus(app.world->start_point);
    if (setup.params.per_side == 0 && !app.switches.altitude_m) camera.set_altitude(START_ALTITUDE_M);
    app.world->deposit_area = {camera.focus, camera.altitude_m};
    if (setup.save) {
        camera.set_focus(setup.save->camera.focus);
        camera.set_altitude(setup.save->camera.altitude_m);
    }
    camera.fling_speed = 0;
    camera.ground_m = app.world->terrain().height_at(camera.focus);
}

} // namespace

WorldSetup next_world_setup(const App& app, bool repeatable) {
    WorldSetup setup = simulation::setup_from_env(repeatable);
    setup.mode = app.mode;
    setup.intro = false; // the window has no camera for the descent
    return setup;
}

Status start_world(App& app, const WorldSetup& setup) {
    if (app.world) return Ok{};
    auto terrain = terrain::builtin_relief(setup.params);
    if (!terrain) return terrain.error();
    start_world(app, setup, std::move(*terrain));
    return Ok{};
}

void start_world(App& app, const WorldSetup& setup, std::shared_ptr<const Terrain> terrain) {
    if (app.world) return;
    StartedWorld started = simulation::start_world(setup, std::move(terrain));

    app.world = std::make_unique<World>(std::move(started.sim));
    app.world->start_point = started.start_point;
    app.world->opponent_start = started.opponent_start;
    app.world->observer = started.observer;
    look_at_start(app, setup);
    // A world that starts late in a frame is drawn before it has been thought about.
    move_robots(app.world->motion, *app.world->snapshot, 0, false);
    place_things(*app.world, app.view.camera, 0);
    for (WorldCommand& command : started.commands) app.bus.push(std::move(command), {CommandOrigin::System});
    if (started.first_view) {
        app.bus.push(cmd::CameraFocus{started.first_view->focus}, {CommandOrigin::System});
        app.bus.push(cmd::CameraSetAltitude{started.first_view->altitude_m}, {CommandOrigin::System});
    }
    if (app.display) app.display->scene.begin_world(setup.params.seed);
}

void hand_off_world(App& app) {
    if (!app.world->host.held()) return;
    app.world->host.hand_off();
    pause_or_resume_world(app);
}

void unload_world(App& app) {
    app.world.reset();
    app.mode = app.switches.mode;
    app.ui.open.game_menu = app.ui.open.quit_confirmation = false;
    app.view.mode = ViewMode::Orbit;
    app.view.camera.pose.reset();
    app.view.pan = {};
}

bool is_world_paused(const App& app) {
    return app.world && !app.world->match && (app.ui.open.game_menu || app.minimised);
}

void pause_or_resume_world(App& app) {
    SimThread* worker = app.world->host.worker();
    const bool paused = is_world_paused(app);
    if (worker && std::exchange(app.world->paused, paused) != paused) worker->set_paused(paused);
}

} // namespace vantrel
