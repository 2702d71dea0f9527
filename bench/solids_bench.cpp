#include "base/sphere.h"
#include "models/solids/building_parts.h"
#include "models/solids/placed_body.h"
#include "planet/terrain.h"

#include <benchmark/benchmark.h>

namespace vantrel {
namespace {

const DVec3 SITE = from_lon_lat(0.7, 0.3);
const DVec3 EAST = tangent_basis(SITE).first;

void measure_all_kinds(benchmark::State& state) {
    for (auto _ : state) {
        for (const BuildingSpec& spec : objects::BUILDING_SPECS) benchmark::DoNotOptimize(mesh::measure_kind(spec));
    }
}

// The argument is the distance in metres ahead of the body's centre.
void deck_height(benchmark::State& state, const PlacedBody& body) {
    const DVec3 place = point_on_ring(SITE, static_cast<f64>(state.range(0)), 0);
    for (auto _ : state) benchmark::DoNotOptimize(mesh::deck_height_all({&body, 1}, place));
}

void warehouse_deck(benchmark::State& state) {
    deck_height(state,
                mesh::building_body(*objects::built_in_specs(), {BuildingKind::Warehouse, SITE, EAST}, Terrain{}));
}

void hopper_deck(benchmark::State& state) {
    deck_height(state, *mesh::hopper_body({SITE, SITE, EAST, 2.6f, 7.1f, 1}, 0));
}

BENCHMARK(measure_all_kinds)->Unit(benchmark::kMillisecond);
BENCHMARK(warehouse_deck)->Arg(8)->Arg(100);
BENCHMARK(hopper_deck)->Arg(8);

} // namespace
} // namespace vantrel
