#include "app/display.h"
#include "app/frame/frame.h"
#include "app/world/life_cycle.h"
#include "base/log.h"

#include <benchmark/benchmark.h>

#include <thread>

namespace vantrel {
namespace {

// The main thread's work in whole frames at 60 a second, while two armies of 5,000 fight on the worker. The camera
// drifts at the given altitude. The CPU column counts; it is this thread's alone.
void frame_with_10000_robots(benchmark::State& state) {
    log::set_default_level(log::Level::Warn);
    App app({.altitude_m = f64(state.range(0))});
    Status started = open_display(app, WindowMode::Hidden);
    if (started) started = start_world(app, {.params = {.per_side = 5000}, .mass_rally = true});
    if (!started) return state.SkipWithError(to_string(started.error()).c_str());
    gpu::discard_draws(); // a software driver would shade on this thread, which a graphics card does not
    for (int i = 0; i < 30; ++i) run_frame(app);

    usize fewest_in_view = SIZE_MAX;
    for (auto _ : state) {
        app.view.camera.set_focus(point_on_ring(app.view.camera.focus, 0.05, 0));
        run_frame(app);
        fewest_in_view = min(fewest_in_view, app.world->motion.poses.in_view.size());
        std::this_thread::sleep_for(std::chrono::duration<f64>(app.clock.now_s + 1.0 / 60 - steady_seconds()));
    }
    state.counters["in_view"] = f64(fewest_in_view);
}
BENCHMARK(frame_with_10000_robots)->Arg(100)->Arg(600)->Arg(1400)->Iterations(300)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace vantrel
