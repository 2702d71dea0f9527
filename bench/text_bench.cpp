#include "ui/canvas.h"

#include <benchmark/benchmark.h>

namespace vantrel {
namespace {

// What a text with a number in it costs each time that number changes.
void translate_by_phrases(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(i18n::tr(true, "ТИК 12345 ЮНИТОВ 250 ВЫДЕЛЕНО 12 ЦЕЛЬ 40.5М"));
}
BENCHMARK(translate_by_phrases)->Unit(benchmark::kMicrosecond);

void draw_forty_known_lines(benchmark::State& state) {
    MenuBatch batch;
    batch.english = true;
    for (auto _ : state) {
        batch.begin(1280, 800);
        menu::Canvas canvas(batch);
        for (f32 y = 0; y < 800; y += 20) draw_text(canvas, "ТИК 12345 ЮНИТОВ 250 ВЫДЕЛЕНО 12 ЦЕЛЬ 40.5М", 0, y, 2, {});
    }
    state.counters["rectangles"] = f64(batch.instances.size());
}
BENCHMARK(draw_forty_known_lines)->Unit(benchmark::kMicrosecond);

} // namespace
} // namespace vantrel
