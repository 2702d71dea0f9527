#include "scenarios/shot/capture.h"

#include "app/app.h"
#include "app/commands/drain.h"
#include "app/display.h"
#include "app/frame/picture.h"
#include "app/interface/interface.h"
#include "app/picture_file.h"
#include "app/stand/stand.h"
#include "app/world/intake.h"
#include "app/world/planet_pack.h"
#include "base/env.h"
#include "base/log.h"
#include "scenarios/shot/building_scene.h"
#include "scenarios/shot/cameras.h"
#include "scenarios/shot/gate_scene.h"
#include "scenarios/shot/interface_sample.h"
#include "scenarios/shot/menu_scenes.h"
#include "scenarios/shot/robot_scenes.h"
#include "scenarios/shot/stand_checks.h"
#include "scenarios/site_demo.h"
#include "scene/renderers.h"
#include "simulation/sites/deposits.h"

#include <thread>

namespace vantrel {
namespace {

constexpr u32 SMALLEST_SIDE = 64;
constexpr int LEAST_WARM_UPS = 2; // the shadows go by the lamps of the frame before

void apply_size_switches(App& app) {
    const PixelSize size{env::number<u32>("QORV_SHOTW").value_or(0), env::number<u32>("QORV_SHOTH").value_or(0)};
    if (min(size.width, size.height) >= SMALLEST_SIDE) resize(app, size);
    if (const auto scale = env::number<f32>("QORV_UISCALE"); scale && !std::isnan(*scale))
        app.view.forced_ui_scale = clamp(*scale, 0.5f, 4.0f);
}

// As it is after many frames at this place.
void settle_ground(OrbitCamera& camera, const Terrain& terrain) {
    camera.ground_m = terrain.height_at(camera.focus);
    for (int i = 0; i < 16 && !camera.pose; ++i) camera.update_ground(terrain);
}

void arrange(shot::Stage& stage) {
    shot::place_camera(stage);
    shot::play_robot_scenes(stage);
    shot::look_at_gate(stage);
    shot::show_building(stage);
    simulation::regen_deposits_near(stage.sim, stage.camera.focus, deposit_reach_m(stage.camera.altitude_m));
    shot::look_at_deposit(stage);
    shot::look_at_sky(stage);
    settle_ground(stage.camera, stage.terrain());
}

void print_body(std::string_view name, const sky::SkyBody& body, DVec3 place) {
    const DVec3 way = to_f64(body.direction);
    const auto [east, north] = tangent_basis(place);
    const f64 elevation = degrees(std::asin(clamp(dot(way, place), -1.0, 1.0)));
    const f64 azimuth = std::fmod(degrees(std::atan2(dot(way, east), dot(way, north))) + 360, 360);
    log::print("SKY_DBG {}: высота {:6.1f}° азимут {:5.1f}° {}", name, elevation, azimuth,
               elevation > 0 ? "(над горизонтом)" : "(за горизонтом)");
}

void print_sky(const App& app) {
    const OrbitCamera& camera = app.view.camera;
    const f64 time_s = mars_time_s(app.switches, app.world->snapshot->tick);
    const sky::SkyParams params =
        sky::sky_params(camera, time_s, longitude_of(app.world->start_point), app.switches.scene.moon_scale);
    log::print("SKY_DBG mars_time={:.0f} с (сол {:.3f})", time_s, time_s / sky::SOL_S);
    log::print("SKY_DBG atmo={:.3f} dip={:.4f} ground={:.1f} м alt_eye={:.1f} м", params.atmosphere, params.horizon_dip,
               camera.ground_m, length(camera.eye()) - PLANET_RADIUS_M - camera.ground_m);
    print_body("Солнце", params.sun, camera.focus);
    print_body("Фобос", params.phobos, camera.focus);
    print_body("Деймос", params.deimos, camera.focus);
}

void refresh(App& app) {
    place_things(*app.world, app.view.camera, app.clock.dt);
    if (is_on_stand(app)) {
        pose_doors(app);
        update_viewer_camera(app);
    }
    lay_out_interface(app);
    shot::lay_out_sample(app);
    update_picture(app);
}

// The clock stands still, so that the same switches always give the same picture.
void warm_up(App& app) {
    app.clock = {.now_s = 0, .dt = TICK_DT};
    for (int i = 0; i < LEAST_WARM_UPS; ++i) refresh(app);
    while (!app.display->scene.is_settled()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        refresh(app);
    }
}

void show_latest_tick(App& app) {
    World& world = *app.world;
    take_in(world, snapshot_to_show(app), app.notice);
    show_robots(world.motion, *world.snapshot);
}

void play_live(App& app, shot::Stage& stage) {
    for (; stage.live_ticks > 0; --stage.live_ticks) {
        stage.run_ticks(1);
        show_latest_tick(app);
        app.clock.now_s += TICK_DT;
        refresh(app);
    }
}

Status capture_menu(App& app, const std::filesystem::path& path) {
    apply_size_switches(app);
    shot::lay_out_menu_scene(app, env::get("QORV_MENU").value_or(""));
    update_picture(app);
    draw_picture(app);
    return read_texture_rgba(app.display->gpu.frame.colour, path);
}

} // namespace

Status capture_shot(App& app, const std::filesystem::path& path) {
    if (!app.world) return capture_menu(app, path);
    World& world = *app.world;
    apply_size_switches(app);
    drain_bus(app);
    shot::Stage stage{*world.host.held(), app.view.camera};
    arrange(stage);
    shot::open_and_check_stand(app);
    show_latest_tick(app);
    begin_site_demo(app);
    count_site_grid(app);
    print_sky(app);
    finish_pack_maps(app);
    warm_up(app);
    play_live(app, stage);
    while (gpu::build_next_program()) continue; // whoever works on shaders tries and measures them all in this way
    draw_picture(app);
    if (env::is_set("QORV_SHADOWDUMP")) app.display->scene.renderers().shadow_maps.dump();
    return read_texture_rgba(app.display->gpu.frame.colour, path);
}

} // namespace vantrel
