// The time is that of all threads together.

#include "base/files.h"
#include "planet/pack/bakes.h"
#include "planet/pack/layer_sampler.h"

#include <benchmark/benchmark.h>

namespace vantrel {
namespace {

constexpr WorldParams WORLD;

std::shared_ptr<const MarsPack> test_pack() { return *MarsPack::open(files::path_from_utf8(TEST_PACK)); }

void pack_relief(benchmark::State& state) {
    const auto pack = test_pack();
    for (auto _ : state) benchmark::DoNotOptimize(terrain::from_pack(WORLD.focus, pack, WORLD.seed, WORLD.shaping));
}

void pack_colour_map(benchmark::State& state) {
    const auto pack = test_pack();
    for (auto _ : state) benchmark::DoNotOptimize(mars_layers::bake_color_map(*pack, 8192));
}

void pack_detail_window(benchmark::State& state) {
    const auto pack = test_pack();
    PageCache cache(256 * MIB);
    for (auto _ : state) benchmark::DoNotOptimize(planet_lod::build_detail_window(*pack, cache, WORLD.focus, 1));
}

BENCHMARK(pack_relief)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
BENCHMARK(pack_colour_map)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
BENCHMARK(pack_detail_window)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();

} // namespace
} // namespace vantrel
