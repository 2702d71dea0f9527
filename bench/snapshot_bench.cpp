#include "allocations.h"
#include "runner/start/creation.h"
#include "runner/start/world_start.h"
#include "simulation/snapshot/snapshot.h"
#include "simulation/world/fingerprint.h"
#include "support/world.h"

#include <benchmark/benchmark.h>

namespace vantrel {
namespace {

// 40,000 robots in battle beside two colonies.
const Simulation& crowded_world() {
    static const Simulation world = [] {
        Simulation sim = simulation::make_simulation(20'000, 42, to_f32(test::at(0, 0)));
        for (const Side side : BOTH_SIDES)
            for (const BuildingKind kind : BUILDING_KINDS)
                test::add_building(sim, kind, test::at(50.0 * index_of(kind), side ? 400 : -400), side);
        simulation::start_mass_rally(sim);
        test::run_ticks(sim, 2);
        return sim;
    }();
    return world;
}

void snapshot_of_40000(benchmark::State& state) {
    SimSnapshot view;
    simulation::write_snapshot(crowded_world(), view);
    u64 allocations = 0;
    for (auto _ : state) {
        const u64 before = allocations_so_far();
        simulation::write_snapshot(crowded_world(), view);
        allocations += allocations_so_far() - before;
    }
    state.counters["allocations"] = static_cast<f64>(allocations);
}
BENCHMARK(snapshot_of_40000)->Unit(benchmark::kMillisecond);

void hash_of_40000(benchmark::State& state) {
    const Simulation& sim = crowded_world();
    for (auto _ : state) benchmark::DoNotOptimize(simulation::world_hash(sim));
}
BENCHMARK(hash_of_40000)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace vantrel
