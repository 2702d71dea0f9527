#include "app/world/life_cycle.h"

#include "app/commanders/commanders.h"
#include "app/display.h"
#include "app/menus/menu_screens.h"
#include "app/network/network.h"
#include "app/pilot/pilot.h"
#include "app/spectator/spectator.h"
#include "app/stand/stand.h"
#include "app/world/intake.h"
#include "app/world/planet_pack.h"
#include "app/world/relief_store.h"
#include "base/log.h"
#include "bus/command.h"
#include "runner/start/ground.h"
#include "runner/start/world_start.h"
#include "runner/worker/sim_thread.h"
#include "savegame/save_game.h"
#include "simulation/commanders/landings.h"

#include <algorithm>

namespace vantrel {
namespace {

constexpr f64 START_ALTITUDE_M = 50;
constexpr f32 LONG_NOTICE_S = 10;
constexpr f64 CLOSE_ALTITUDE_M = 40;

void show_progress(App& app, f32 progress) {
    if (app.ui.open.loading) menus::show_loading_screen(app, progress);
}

void look_at_start(OrbitCamera& camera, const Switches& switches, const WorldSetup& setup, DVec3 start_point) {
    camera.set_focus(start_point);
    if (setup.params.per_side == 0 && !switches.altitude_m) camera.set_altitude(START_ALTITUDE_M);
    camera.fling_speed = 0;
}

// The hook may change the rest of the start, so it is given a setup of its own.
StartedWorld build_world(App& app, WorldSetup setup, std::shared_ptr<const Terrain> terrain) {
    StartedWorld started = simulation::lay_out_world(setup, std::move(terrain));
    look_at_start(app.view.camera, app.switches, setup, started.start_point);
    if (app.hooks.world_start) app.hooks.world_start(setup, started);
    simulation::complete_world(started, setup);
    return started;
}

void settle_camera(OrbitCamera& camera, World& world, const SaveGame* save) {
    world.deposit_area = {world.start_point, camera.altitude_m};
    if (save) {
        camera.set_focus(save->camera.focus);
        camera.set_altitude(save->camera.altitude_m);
    }
    camera.ground_m = world.terrain().height_at(camera.focus);
}

// A save holds neither the language model nor the program that played the other side.
void replace_lost_opponent(App& app) {
    constexpr Side OTHER = 1;
    Simulation& sim = *app.world->host.held();
    const bool awaits_module = std::ranges::count(app.commanders->modules, OTHER, &links::ConnectorLink::own_side) > 0;
    if (sim.ai_commanders[OTHER] || awaits_module || app.world->snapshot->alive[OTHER] == 0) return;
    simulation::replace_commander(sim, OTHER);
    add_news(app.world->news, {"ВМЕСТО ПРЕЖНЕГО СОПЕРНИКА ИГРАЕТ ИИ-КОМАНДИР", LONG_NOTICE_S, true});
}

} // namespace

WorldSetup next_world_setup(const App& app, bool repeatable) {
    WorldSetup setup = simulation::setup_from_env(repeatable);
    setup.mode = app.mode;
    if (!app.switches.backend_forced) setup.params.pack = app.settings.quality;
    return setup;
}

Status start_world(App& app, const WorldSetup& setup) {
    if (app.world) return Ok{};
    show_progress(app, 0.08f);
    show_progress(app, 0.2f);
    const auto ground = make_ground(setup.params, pack_for(app, setup),
                                    [&](const WorldParams& params) { return app.relief->ground_for(params); });
    if (!ground) return ground.error();
    start_world(app, setup, ground->terrain, ground->pack);
    if (setup.params.pack && !ground->pack)
        add_news(app.world->news, {setup.save ? "ИГРА СОХРАНЕНА С ПАКОМ КАРТ, НО ЕГО НЕТ: РЕЛЬЕФ И ЗАЛЕЖИ БУДУТ ДРУГИМИ"
                                              : "ПАК КАРТ НЕ ЧИТАЕТСЯ: ИГРА ИДЁТ НА ВСТРОЕННЫХ КАРТАХ",
                                   LONG_NOTICE_S});
    return Ok{};
}

void start_world(App& app, const WorldSetup& setup, std::shared_ptr<const Terrain> terrain,
                 std::shared_ptr<const MarsPack> pack) {
    if (app.world) return;
    if (app.display) app.display->scene.begin_world(setup.params.seed);
    show_progress(app, 0.32f);
    StartedWorld started = build_world(app, setup, std::move(terrain));
    show_progress(app, 0.8f);

    app.world = std::make_unique<World>(std::move(started.sim));
    app.world->start_point = started.start_point;
    app.world->opponent_start = started.opponent_start;
    if (started.observer) make_observer(app);
    if (started.observer || app.switches.mode == GameMode::AiVsAi) app.world->spectator = std::make_unique<Spectator>();
    if (setup.opponent == Opponent::ColonyMatch) app.world->referee = simulation::Referee(setup.config.match_limit);
    app.world->autosave.last_tick = app.world->snapshot->tick;
    if (setup.save) app.world->autosave.own = *setup.save;
    // A scenario's colony has the opponent that its script wants.
    if (setup.save && setup.opponent == Opponent::ByGameMode && !app.hooks.world_start) replace_lost_opponent(app);
    settle_camera(app.view.camera, *app.world, setup.save.get());
    // A world that starts late in a frame is drawn before it has been thought about.
    show_robots(app.world->motion, *app.world->snapshot);
    place_things(*app.world, app.view.camera, 0);
    if (started.intro) begin_intro(app);
    for (WorldCommand& command : started.commands) app.bus.push(std::move(command), {CommandOrigin::System});
    if (starts_at_war(*app.commanders, setup)) {
        app.bus.push(cmd::DeclareWar{0}, {CommandOrigin::System});
        app.world->knows_of_war = true;
    }
    if (started.first_view) {
        app.bus.push(cmd::CameraFocus{started.first_view->focus}, {CommandOrigin::System});
        app.bus.push(cmd::CameraSetAltitude{started.first_view->altitude_m}, {CommandOrigin::System});
    }
    show_progress(app, 0.9f);
    if (pack) take_up_pack(app, std::move(pack));
    show_progress(app, 1);
}

bool start_game(App& app, const WorldSetup& setup, std::shared_ptr<const Terrain> ready_terrain) {
    app.notice = {};
    app.ui.open.loading = true;
    if (ready_terrain) start_world(app, setup, std::move(ready_terrain));
    const Status started = start_world(app, setup);
    app.ui.open.loading = false;
    if (!started) {
        log::error("qorv", "мир не создан: {}", to_string(started.error()));
        app.notice.show("МИР НЕ СОЗДАН: " + to_string(started.error()));
        return false;
    }
    app.ui.open = {};
    return true;
}

void make_observer(App& app) {
    app.world->observer = true;
    app.ui.build_panel_open = false;
}

void focus_camera_on_side(App& app, Side side) {
    const SnapshotPtr snapshot = app.world->host.latest_snapshot();
    for (usize robot = 0; robot < snapshot->unit_pos.size(); ++robot) {
        if (snapshot->unit_side[robot] != side || snapshot->unit_state[robot] == UnitState::Dead) continue;
        app.bus.push(cmd::CameraFocus{snapshot->unit_pos[robot]}, {CommandOrigin::System});
        if (!app.switches.altitude_m) app.bus.push(cmd::CameraSetAltitude{CLOSE_ALTITUDE_M}, {CommandOrigin::System});
        return;
    }
}

void hand_off_world(App& app) {
    if (!app.world->host.held() || stand_holds_world(app)) return;
    const u64 horizon = app.world->match ? net::horizon_before(0) : sim_thread::NO_HORIZON;
    if (app.stepped)
        app.world->host.hand_off_stepped(app.clock.now_s, horizon);
    else
        app.world->host.hand_off(horizon);
    pause_or_resume_world(app);
}

void unload_world(App& app) {
    leave_network(app);
    app.world.reset();
    forget_world(*app.commanders);
    forget_world(*app.stand);
    app.mode = app.switches.mode;
    app.ui.open.game_menu = app.ui.open.quit_confirmation = false;
    app.view.mode = ViewMode::Orbit;
    app.view.camera.pose.reset();
    app.ui.follow_selection = app.ui.cockpit_help = false;
    app.view.pan = {.print_long_steps = app.switches.pan_debug};
}

void referee_game(App& app) {
    World& world = *app.world;
    if (world.match || stand_holds_world(app)) return;
    world.referee.watch(world.snapshot->tick, world.snapshot->alive);
    if (!app.switches.unattended || app.exit_status || !world.referee.is_over(world.snapshot->tick)) return;
    log::print("матч показан — авто-выход");
    app.exit_status = EXIT_SUCCESS;
}

bool is_world_paused(const App& app) {
    return app.world && !app.world->match && (app.ui.open.game_menu || app.minimised || app.stand->open);
}

void pause_or_resume_world(App& app) {
    SimThread* worker = app.world->host.worker();
    const bool paused = is_world_paused(app);
    if (worker && std::exchange(app.world->paused, paused) != paused) worker->set_paused(paused);
}

} // namespace vantrel
