// The worst case: every robot carries a load and chooses among the twenty stores of five colonies.
#include "simulation/logistics/logistics.h"
#include "simulation/logistics/port_activity.h"
#include "simulation/logistics/stores.h"
#include "support/world.h"

#include <benchmark/benchmark.h>

namespace vantrel::simulation {
namespace {

constexpr u32 COLONIES = 5;

Simulation colonies(u32 robots, f32 load) {
    using test::at;
    Simulation sim = test::empty_world();
    sim.sides[0].resources.regolith = 0;
    const DepositIndex deposit = test::add_deposit(sim, at(0, -500));
    for (u32 colony = 0; colony < COLONIES; ++colony) {
        const f64 east = 600.0 * colony;
        sim.buildings[test::add_building(sim, BuildingKind::MainBase, at(east, 0))].colony = colony + 1;
        test::add_building(sim, BuildingKind::Reactor, at(east, -50));
        for (int store = 1; store < 4; ++store) test::add_building(sim, BuildingKind::Warehouse, at(east, 50 * store));
        test::add_robots(sim, robots / COLONIES, at(east - 100, 0));
    }
    std::ranges::fill(sim.unit_deposit, load > 0 ? deposit : DepositIndex{});
    std::ranges::fill(sim.unit_load, load);
    update_logistics(sim);
    return sim;
}

void logistics(benchmark::State& state, f32 load) {
    Simulation sim = colonies(static_cast<u32>(state.range(0)), load);
    for (auto _ : state) update_logistics(sim);
}

void doors(benchmark::State& state) {
    const Simulation sim = colonies(static_cast<u32>(state.range(0)), FULL_LOAD);
    std::vector<BuildingPortFlags> flags;
    for (auto _ : state) port_activity(sim, flags);
}

void sizes(benchmark::internal::Benchmark* run) {
    run->Arg(1'000)->Arg(10'000)->Arg(40'000)->Unit(benchmark::kMicrosecond);
}

BENCHMARK_CAPTURE(logistics, idle, 0.0f)->Apply(sizes);
BENCHMARK_CAPTURE(logistics, all_loaded, FULL_LOAD)->Apply(sizes);
BENCHMARK(doors)->Apply(sizes);

} // namespace
} // namespace vantrel::simulation
