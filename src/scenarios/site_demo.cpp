#include "scenarios/site_demo.h"

#include "app/app.h"
#include "app/world/world.h"
#include "base/env.h"
#include "base/log.h"

#include <algorithm>

namespace vantrel {

void begin_site_demo(App& app) {
    constexpr f64 ALTITUDE_M = 260;
    if (!env::is_set("QORV_SITEDEMO")) return;
    if (!app.switches.altitude_m) app.view.camera.set_altitude(ALTITUDE_M);
    begin_build(app, BuildingKind::Reactor);
}

void count_site_grid(App& app) {
    if (!app.world->build_mode) return;
    while (update_site_grid(*app.world, app.view.camera, app.view.aspect())) continue;
    const std::vector<SiteCell>& cells = app.world->build_mode->grid.cells;
    const usize buildable = std::ranges::count_if(cells, [](const SiteCell& cell) { return cell.suitability > 0.75f; });
    log::print("SITEDEMO_RESULT pts={} ok={} bad={}", cells.size(), buildable, cells.size() - buildable);
}

} // namespace vantrel
