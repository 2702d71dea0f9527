#include "app/world/relief_store.h"
#include "ui/menus/main_screens.h"

#include <benchmark/benchmark.h>

namespace vantrel {
namespace {

void lay_out_main_menu(benchmark::State& state) {
    MenuBatch batch;
    batch.english = true;
    for (auto _ : state) {
        batch.begin(1920, 1080);
        menu::Canvas canvas(batch);
        draw(canvas, menu::MainMenuView{});
    }
    state.counters["rectangles"] = f64(batch.instances.size());
}
BENCHMARK(lay_out_main_menu)->Unit(benchmark::kMicrosecond);

// Compare with builtin_relief, which only the first world of a run pays for.
void relief_of_a_later_world(benchmark::State& state) {
    ReliefStore store;
    benchmark::DoNotOptimize(store.ground_for({}));
    for (auto _ : state) benchmark::DoNotOptimize(store.ground_for({.seed = 1}));
}
BENCHMARK(relief_of_a_later_world)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace vantrel
