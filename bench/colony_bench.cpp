// Two colonies on the real ground, with far more idle robots than there is work for.
#include "base/log.h"
#include "planet/builtin_relief.h"
#include "simulation/colony/registry.h"
#include "simulation/colony/staffing.h"
#include "simulation/sites/deposits.h"
#include "simulation/sites/placement.h"
#include "support/world.h"

#include <benchmark/benchmark.h>

namespace vantrel::simulation {
namespace {

using test::at;

Simulation idle_colonies(u32 robots) {
    log::set_default_level(log::Level::Warn);
    Simulation sim = test::empty_world();
    sim.terrain = *terrain::builtin_relief(WorldParams{});
    sim.rock_field = sim.deposit_seed = WorldParams{}.seed;
    sim.side1_economy = true;
    regen_deposits_near(sim, at(0, 0), 15'000);
    for (const Side side : BOTH_SIDES) {
        sim.sides[side].resources.regolith = 0;
        sim.buildings[test::add_building(sim, BuildingKind::MainBase, at(3000 * side, 0), side)].colony = side + 1;
        test::add_robots(sim, robots / 2, at(3000 * side, 0), side);
    }
    return sim;
}

// Once a second.
void staffing(benchmark::State& state) {
    Simulation sim = idle_colonies(static_cast<u32>(state.range(0)));
    for (auto _ : state) {
        std::ranges::fill(sim.has_move, false);
        staff_colonies(sim);
    }
}

void building_rebuild(benchmark::State& state) {
    Simulation sim = idle_colonies(static_cast<u32>(state.range(0)));
    for (auto _ : state) rebuild_buildings(sim);
}

// A commander's 13 by 13 candidate sites.
void site_grid(benchmark::State& state) {
    const Simulation sim = idle_colonies(static_cast<u32>(state.range(0)));
    for (auto _ : state) {
        const PlacementSurvey survey(sim, 0, at(0, 0), 310);
        for (int row = -6; row <= 6; ++row)
            for (int column = -6; column <= 6; ++column)
                benchmark::DoNotOptimize(survey.refusal(BuildingKind::Warehouse, at(36 * column, 36 * row)));
    }
}

void sizes(benchmark::internal::Benchmark* run) { run->Arg(1'000)->Arg(40'000)->Unit(benchmark::kMicrosecond); }

BENCHMARK(staffing)->Apply(sizes);
BENCHMARK(building_rebuild)->Apply(sizes);
BENCHMARK(site_grid)->Apply(sizes);

} // namespace
} // namespace vantrel::simulation
