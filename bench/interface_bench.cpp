#include "allocations.h"
#include "app/app.h"
#include "app/interface/interface.h"
#include "app/world/intake.h"
#include "app/world/world.h"
#include "support/world.h"

#include <benchmark/benchmark.h>

namespace vantrel {
namespace {

// The whole overlay in English. With 1, the factory's card, the build cards and the figures are open, and the figures
// change in every frame.
void game_overlay(benchmark::State& state) {
    Simulation sim = test::empty_world();
    for (const BuildingKind kind : BUILDING_KINDS) test::add_building(sim, kind, test::at(40.0 * f64(kind), 0));
    test::add_robots(sim, 200, test::at(0, 80));
    App app;
    app.options.english = true;
    app.world = std::make_unique<World>(std::move(sim));
    app.view.camera.set_focus(test::at(160, 0));
    app.view.camera.set_altitude(200);
    const auto snapshot = std::make_shared<SimSnapshot>(*app.world->snapshot);
    app.world->snapshot = snapshot;
    place_things(*app.world, app.view.camera, 0);
    if (state.range(0) >= 1) {
        app.world->selection.building = index_of(BuildingKind::RoboFactory);
        app.ui.hud_collapsed = false;
        app.ui.build_panel_open = true;
    }
    lay_out_interface(app);

    const u64 allocated_before = allocations_of_this_thread();
    for (auto _ : state) {
        if (state.range(0) < 2) snapshot->tick_counters.moving_units = ++snapshot->tick; // 2: between two ticks
        snapshot->tick_timing.rest_ms = app.clock.rate_now = f32(snapshot->tick % 5000);
        lay_out_interface(app);
    }
    state.counters["allocations"] = f64(allocations_of_this_thread() - allocated_before) / f64(state.iterations());
    state.counters["rectangles"] = f64(app.menu.instances.size());
}
BENCHMARK(game_overlay)->DenseRange(0, 2)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace vantrel
