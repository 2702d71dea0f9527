// A frame has two halves. Thinking needs no display and knows only the time that it is given: it carries out commands,
// takes in the world, moves the view and lays out the interface. Drawing reads what thinking left and changes nothing
// that a later frame thinks about, so a game runs the same with a window, minimised or without one.
#include "app/frame/frame.h"

#include "app/commanders/commanders.h"
#include "app/commands/drain.h"
#include "app/display.h"
#include "app/frame/picture.h"
#include "app/input/aim.h"
#include "app/interface/interface.h"
#include "app/menus/saves_menu.h"
#include "app/network/network.h"
#include "app/pilot/pilot.h"
#include "app/sound.h"
#include "app/spectator/spectator.h"
#include "app/stand/stand.h"
#include "app/world/intake.h"
#include "app/world/life_cycle.h"
#include "app/world/planet_pack.h"
#include "app/world/relief_store.h"
#include "scene/timed.h"

namespace vantrel {
namespace {

bool always(const App&) { return true; }
bool with_world(const App& app) { return app.world != nullptr; }
bool in_menu(const App& app) { return !is_game_running(app); }
bool in_game(const App& app) { return is_game_running(app); }
bool in_orbit(const App& app) { return in_game(app) && app.view.mode == ViewMode::Orbit; }
bool on_screen(const App& app) { return app.display && !app.minimised; }

template <auto HOOK>
void call_hook(App& app) {
    if (app.hooks.*HOOK) (app.hooks.*HOOK)(app);
}

void fade_press(App& app) { app.menu.fade_press(app.clock.dt); }

void advance_stepped_world(App& app) { app.world->host.advance_to(app.clock.now_s); }

void steer_spectator(App& app) {
    if (app.world->spectator) spectate(*app.world->spectator, app);
}

void move_camera(App& app) { app.view.camera.update(app.clock.dt); }

void ask_for_deposits(App& app) {
    if (app.view.mode == ViewMode::Intro) return; // it ends over the start, whose deposits are there already
    if (!app.world->match && !is_on_stand(app)) keep_deposits_near(app.world->deposit_area, app.view.camera, app.bus);
}

void advance_menu_clock(App& app) { app.clock.menu_s += app.clock.dt; }

void take_in_snapshot(App& app) {
    World& world = *app.world;
    app.stats.stages.snapshot += milliseconds_of([&] { take_in(world, snapshot_to_show(app), app.notice); });
}

void blend_robots(App& app) {
    World& world = *app.world;
    if (!app.switches.blend_robots) return show_robots(world.motion, *world.snapshot);
    const f64 now_s = app.clock.now_s;
    const bool at_controls = app.view.mode == ViewMode::FirstPerson || app.view.mode == ViewMode::Cockpit;
    const f64 ticks_behind = at_controls ? TICKS_BEHIND_AT_CONTROLS : TICKS_BEHIND;
    const f32 cost_ms = milliseconds_of([&] { move_robots(world.motion, *world.snapshot, now_s, ticks_behind); });
    if (app.switches.blend_debug) world.blend_report.note_frame(world.motion, *world.snapshot, now_s, cost_ms);
}

void move_doors_and_bodies(App& app) {
    const ProfileSample sample{"gate_pads",
                               milliseconds_of([&] { place_things(*app.world, app.view.camera, app.clock.dt); })};
    if (app.switches.frame_profile) add_profile(app.stats, {&sample, 1});
}

void hold_pointer(App& app) {
    if (app.display) app.display->window->set_cursor_grab(wants_pointer(app));
}

void follow_ground(App& app) { app.view.camera.update_ground(app.world->terrain()); }

// The ground moves under a pointer that rests.
void aim_ghost(App& app) {
    if (const auto& placing = app.world->build_mode) update_build_ghost(app, placing->pointer);
}

void judge_sites(App& app) { update_site_grid(*app.world, app.view.camera, app.view.aspect()); }

void save_now_and_then(App& app) { autosave(*app.world, app.view.camera); }

void make_sound(App& app) {
    if (app.sound) app.sound->follow(app);
}

void draw(App& app) {
    app.stats.stages.drawing += milliseconds_of([&] {
        update_picture(app);
        draw_picture(app);
    });
}

void present(App& app) {
    app.stats.stages.present += milliseconds_of([&] { app.display->window->present(app.display->gpu); });
}

void prepare_pictures(App& app) { app.display->scene.prepare(app.options, app.world ? nullptr : app.relief->ready()); }

// Only the frames of a game on the screen count.
void report_frame_rate(App& app) {
    if (!in_game(app) || !on_screen(app)) return void(app.stats = {});
    if (app.switches.frame_profile) add_profile(app.stats, app.display->scene.profile());
    count_frame(app.stats, steady_seconds(), app.switches, *app.world->snapshot, app.view.camera.altitude_m);
}

// The condition is asked just before the stage runs, because any drain may start a game, cover it or end it.
struct Stage {
    bool (*when)(const App&);
    void (*run)(App&);
};

constexpr Stage STAGES[] = {
    // Commands arise and are carried out.
    {always, fade_press},
    {always, call_hook<&Hooks::before_drain>},
    {with_world, advance_stepped_world},
    {in_game, steer_spectator},
    {in_menu, serve_modules},
    {in_menu, release_controls},
    {in_menu, drain_bus},
    {in_game, move_camera},
    {in_game, apply_stand_switches},
    {in_game, hand_off_world},
    {in_game, ask_for_deposits},
    {in_game, drain_bus},
    {always, serve_network},
    {with_world, pause_or_resume_world},

    // The world is taken in.
    {in_game, follow_edited_specs},
    {in_game, take_in_snapshot},
    {in_game, referee_game},
    {in_game, serve_modules},
    {in_game, blend_robots},
    {in_game, move_doors_and_bodies},
    {is_on_stand, pose_doors},

    // The view follows it.
    {in_menu, advance_menu_clock},
    {is_in_seat, move_pilot},
    {in_orbit, follow_selected_robots},
    {always, hold_pointer},
    {in_game, follow_ground},
    {is_on_stand, update_viewer_camera},
    {in_game, aim_ghost},
    {in_game, judge_sites},
    {always, make_sound},

    // The interface tells of it.
    {always, menus::take_outcomes},
    {in_game, save_now_and_then},
    {always, lay_out_interface},
    {always, call_hook<&Hooks::after_layout>},

    // Drawing.
    {on_screen, refresh_pack_maps},
    {on_screen, draw},
    {on_screen, present},
    {always, note_shown_screen},
    {on_screen, prepare_pictures},
    {on_screen, serve_screenshot},
    {in_game, serve_models},
    {always, report_frame_rate},
    {always, call_hook<&Hooks::after_present>},
};

} // namespace

void run_frame(App& app, f64 now_s) {
    app.clock.begin_frame(now_s);
    for (const Stage& stage : STAGES)
        if (stage.when(app)) stage.run(app);
}

} // namespace vantrel
