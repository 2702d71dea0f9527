#include "scenarios/site_demo.h"

#include "app/app.h"
#include "app/world/world.h"
#include "base/env.h"
#include "base/log.h"
#include "scenarios/harness/context.h"

#include <algorithm>

namespace vantrel {

void begin_site_demo(App& app) {
    constexpr f64 ALTITUDE_M = 260;
    if (env::is_set("QORV_BCAM")) {
        const DVec3 start = app.world->start_point;
        const Ghost ghost{BuildingKind::RoboFactory, point_beside(start, 20, 150), tangent_basis(start).first, true};
        app.world->build_mode = BuildMode{.kind = ghost.kind, .ghost = ghost, .banner = {.valid = true}};
    }
    if (!env::is_set("QORV_SITEDEMO")) return;
    if (!app.switches.altitude_m) app.view.camera.set_altitude(ALTITUDE_M);
    begin_build(app, BuildingKind::Reactor);
}

namespace scenario {
Script site_demo(Context& s) {
    s.owes_verdict = false;
    co_await game_playing(s);
    begin_site_demo(s.app);
}
} // namespace scenario

void count_site_grid(App& app) {
    if (!app.world->build_mode) return;
    while (update_site_grid(*app.world, app.view.camera, app.view.aspect())) continue;
    const std::vector<SiteCell>& cells = app.world->build_mode->grid.cells;
    const usize buildable = std::ranges::count_if(cells, [](const SiteCell& cell) { return cell.suitability > 0.75f; });
    log::print("SITEDEMO_RESULT pts={} ok={} bad={}", cells.size(), buildable, cells.size() - buildable);
}

} // namespace vantrel
