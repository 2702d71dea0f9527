#include "base/sphere.h"
#include "planet/builtin_relief.h"
#include "planet/deposit.h"
#include "planet/scatter.h"

#include <benchmark/benchmark.h>

namespace vantrel {
namespace {

constexpr WorldParams WORLD;

// Calls `query` for places spread over 10 km around the start, as the robots of a large game are.
template <class Query>
void for_places(benchmark::State& state, Query query) {
    const auto [east, north] = tangent_basis(WORLD.focus);
    std::vector<DVec3> places(4096);
    for (usize i = 0; i < places.size(); ++i) {
        const auto [sin, cos] = exact::sin_cos(f64(i) * GOLDEN_ANGLE);
        const f64 angle = angle_of_metres(10'000 * std::sqrt(f64(i) / f64(places.size())));
        places[i] = offset_on_sphere(WORLD.focus, east, north, angle * cos, angle * sin);
    }
    usize next = 0;
    for (auto _ : state) benchmark::DoNotOptimize(query(places[next++ % 4096]));
}

void height_at(benchmark::State& state) {
    static const auto ground = *terrain::builtin_relief(WORLD);
    for_places(state, [](DVec3 place) { return ground->height_at(place); });
}

void obstacle_rocks_within_140_m(benchmark::State& state) {
    std::vector<RockDisc> rocks;
    for_places(state, [&](DVec3 place) {
        rocks.clear();
        scatter::obstacle_rocks(WORLD.seed, place, angle_of_metres(140), rocks);
        return rocks.size();
    });
}

void deposits_within_15_km(benchmark::State& state) {
    for_places(state, [](DVec3 place) { return Deposit::generate_near(WORLD.seed, place, angle_of_metres(15'000)); });
}

void builtin_relief(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(terrain::builtin_relief(WORLD));
}

BENCHMARK(height_at);
BENCHMARK(obstacle_rocks_within_140_m);
BENCHMARK(deposits_within_15_km)->Unit(benchmark::kMicrosecond);
BENCHMARK(builtin_relief)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace
} // namespace vantrel
