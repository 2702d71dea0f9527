#include "app/world/planet_pack.h"

#include "app/app.h"
#include "app/display.h"
#include "app/world/world.h"
#include "base/clock.h"
#include "base/log.h"
#include "runner/start/ground.h"
#include "scene/globe/pack_maps.h"

namespace vantrel {
namespace {

constexpr u32 COLOUR_MAP_WIDTH = 8192;

Result<RgbaImage> bake_colours(std::shared_ptr<const MarsPack> pack, std::stop_token stop) {
    const f64 begun_ms = steady_clock_ms();
    auto map = mars_layers::bake_color_map(*pack, COLOUR_MAP_WIDTH, stop);
    if (map)
        log::info("qorv", "Поверхность: MarsPack цвет+THEMIS {}×{} за {:.1f} с", map->width, map->height,
                  (steady_clock_ms() - begun_ms) / 1000);
    else if (!stop.stop_requested())
        log::warn("qorv", "Поверхность: слои пака не прочитались ({}) — цвет legacy", to_string(map.error()));
    return map;
}

void show_colours(App& app) {
    globe::PackMaps& maps = app.display->scene.pack_maps();
    if (auto map = app.world->pack->coming_colours.get())
        maps.set_colours(std::move(*map));
    else
        maps.needs_shader = false;
}

void show_micro_relief(globe::PackMaps& maps, const MarsPack& pack) {
    const auto atlas = planet_lod::micro_atlas(pack);
    if (!atlas) return log::info("qorv", "Микрофактура: CTX-словаря в паке нет — процедурный бамп");
    maps.upload_micro_atlas(*atlas);
    log::info("qorv", "Микрофактура: CTX-словарь (3 биома × 6 патчей) активен");
}

bool has_detail_window(const App& app) { return is_game_running(app) && app.world->pack && app.world->pack->window; }

f64 metres_per_pixel(const ViewState& view) {
    return max(2 * view.camera.altitude_m * std::tan(view.camera.effective_fov() / 2) / view.viewport.height, 1.0);
}

} // namespace

void open_chosen_pack(App& app) {
    const auto forced = pack_folder_from_env();
    app.pack = open_planet_pack(forced || !app.settings.quality ? forced : app.settings.pack_path);
}

std::shared_ptr<const MarsPack> pack_for(const App& app, const WorldSetup& setup) {
    if (!setup.params.pack) return nullptr;
    if (app.pack || !setup.save) return app.pack;
    if (auto forced = open_planet_pack(pack_folder_from_env())) return forced;
    return open_planet_pack(app.settings.pack_path);
}

void take_up_pack(App& app, std::shared_ptr<const MarsPack> pack) {
    app.world->pack = std::make_unique<WorldPack>(pack);
    if (app.display) {
        globe::PackMaps& maps = app.display->scene.pack_maps();
        // Without colours a window would only cover the built-in ones with plain brown.
        const bool has_colours = mars_layers::has_colours(*pack);
        maps.needs_shader = has_colours && app.switches.pack_colours;
        if (maps.needs_shader)
            app.world->pack->coming_colours =
                std::async(std::launch::async, bake_colours, pack, app.world->pack->stop.get_token());
        show_micro_relief(maps, *pack);
        if (has_colours && app.switches.detail_window) app.world->pack->window.emplace(pack);
    }
    pack->count_main_thread_reads();
}

void refresh_pack_maps(App& app) {
    if (!is_game_running(app) || !app.world->pack) return;
    const std::future<Result<RgbaImage>>& colours = app.world->pack->coming_colours;
    if (colours.valid() && colours.wait_for(std::chrono::seconds(0)) == std::future_status::ready) show_colours(app);
    if (!has_detail_window(app)) return;
    const auto image =
        app.world->pack->window->poll(app.view.camera.focus, metres_per_pixel(app.view), app.clock.now_s);
    if (!image) return;
    const WindowPlacement& at = image->placement;
    log::debug("qorv", " детальное окно: px {} м, прямоугольник u0 {:.4f} v0 {:.4f} wu {:.5f} wv {:.5f}",
               at.metres_per_pixel, at.u_west, at.v_north, at.u_span, at.v_span);
    app.display->scene.pack_maps().set_window(*image);
}

void finish_pack_maps(App& app) {
    if (app.world->pack && app.world->pack->coming_colours.valid()) show_colours(app);
    if (!has_detail_window(app)) return;
    const f64 begun_ms = steady_clock_ms();
    PageCache cache(256 * MIB);
    const DetailWindowImage image = planet_lod::build_detail_window(*app.world->pack->pack, cache,
                                                                    app.view.camera.focus, metres_per_pixel(app.view));
    log::info("qorv", "детальное окно (--shot): px {:.0f} м за {:.2f} с", image.placement.metres_per_pixel,
              (steady_clock_ms() - begun_ms) / 1000);
    app.display->scene.pack_maps().set_window(image);
}

} // namespace vantrel
