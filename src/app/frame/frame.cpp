#include "app/frame/frame.h"

#include "app/commands/drain.h"
#include "app/display.h"
#include "app/frame/picture.h"
#include "app/spectator/spectator.h"
#include "app/world/intake.h"
#include "app/world/life_cycle.h"
#include "scene/timed.h"

namespace vantrel {
namespace {

void steer(App& app) {
    if (app.spectator) spectate(*app.spectator, app);
    app.view.camera.update(app.clock.dt);
    hand_off_world(app);
    keep_deposits_near(app.world->deposit_area, app.view.camera, app.bus);
}

void blend_robots(World& world, const Switches& switches, f64 now_s) {
    const f32 cost_ms =
        milliseconds_of([&] { move_robots(world.motion, *world.snapshot, now_s, switches.blend_robots); });
    if (switches.blend_debug) world.blend_report.note_frame(world.motion, *world.snapshot, now_s, cost_ms);
}

void think(App& app) {
    World& world = *app.world;
    app.stats.stages.snapshot += milliseconds_of([&] { take_in(world, world.host.latest_snapshot(), app.notice); });
    blend_robots(world, app.switches, app.clock.now_s);
    app.view.camera.update_ground(world.terrain());
    update_site_grid(world, app.view.camera, app.view.aspect());
    autosave(world, app.view.camera, app.clock.dt);
}

void draw(App& app) {
    Display& display = *app.display;
    StageTimes& times = app.stats.stages;
    times.drawing += milliseconds_of([&] {
        update_picture(app);
        draw_picture(app);
    });
    times.present += milliseconds_of([&] { display.window->present(display.gpu); });
    serve_screenshot(app);
    if (app.switches.frame_profile) add_profile(app.stats, display.scene.profile());
    count_frame(app.stats, steady_seconds(), app.switches, *app.world->snapshot, app.view.camera.altitude_m);
}

void call(const Hooks::Hook& hook, App& app) {
    if (hook) hook(app);
}

} // namespace

void run_frame(App& app, f64 now_s) {
    app.clock.begin_frame(now_s);
    app.notice.age(app.clock.dt);
    app.menu.fade_press(app.clock.dt);
    call(app.hooks.before_drain, app);
    if (app.world) steer(app);
    drain_bus(app);
    if (app.world) think(app);
    call(app.hooks.after_layout, app);
    if (app.world && app.display && !app.pauses.suspend) draw(app);
    call(app.hooks.after_present, app);
}

} // namespace vantrel
