#include "allocations.h"
#include "app/display.h"
#include "app/frame/frame.h"
#include "app/world/life_cycle.h"
#include "base/log.h"
#include "simulation/step.h"

#include <benchmark/benchmark.h>
#include <thread>

// The main thread's work in whole frames, 60 a second, with the world on its worker and the camera drifting at the
// given altitude. The CPU column counts: it is this thread's alone.
namespace vantrel {
namespace {

bool start(benchmark::State& state, App& app, const WorldSetup& setup) {
    log::set_default_level(log::Level::Warn);
    Status started = open_display(app, WindowMode::Hidden);
    if (started) started = start_world(app, setup);
    if (!started) state.SkipWithError(to_string(started.error()).c_str());
    return bool(started);
}

void measure_frames(benchmark::State& state, App& app) {
    OrbitCamera& camera = app.view.camera;
    camera.set_altitude(f64(state.range(0)));
    gpu::discard_draws(); // a software driver would shade on this thread, which a graphics card does not
    for (int i = 0; i < 30; ++i) run_frame(app, steady_seconds());

    usize fewest_in_view = SIZE_MAX;
    const u64 allocated_before = allocations_of_this_thread();
    for (auto _ : state) {
        camera.set_focus(point_on_ring(camera.focus, camera.altitude_m / 3000, 0));
        run_frame(app, steady_seconds());
        fewest_in_view = min(fewest_in_view, app.world->motion.poses.in_view.size());
        std::this_thread::sleep_for(std::chrono::duration<f64>(app.clock.now_s + 1.0 / 60 - steady_seconds()));
    }
    state.counters["allocations"] = f64(allocations_of_this_thread() - allocated_before) / f64(state.iterations());
    state.counters["robots_in_view"] = f64(fewest_in_view);
    state.counters["buildings"] = f64(app.world->snapshot->buildings.size());
}

// Enough are sent in for 10,000 to be left at the end.
void frame_of_a_battle(benchmark::State& state) {
    App app;
    if (start(state, app, {.params = {.per_side = 5800}, .mass_rally = true})) measure_frames(state, app);
}
BENCHMARK(frame_of_a_battle)->Arg(100)->Arg(300)->Arg(700)->Arg(1400)->Iterations(300)->Unit(benchmark::kMillisecond);

void frame_of_a_colony(benchmark::State& state) {
    App app;
    if (!start(state, app, {.params = {.seed = 3}, .mode = GameMode::AiVsAi})) return;
    for (u64 tick = 0; tick < 3600 * TICKS_PER_SECOND; ++tick) simulation::step(*app.world->host.held());
    app.view.camera.set_focus(app.world->host.latest_snapshot()->buildings.at(0).pos);
    measure_frames(state, app);
}
BENCHMARK(frame_of_a_colony)->Arg(50)->Arg(600)->Iterations(300)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace vantrel
