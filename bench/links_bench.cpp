#include "links/commander/side_view.h"
#include "simulation/snapshot/snapshot.h"
#include "support/world.h"

#include <benchmark/benchmark.h>

namespace vantrel {
namespace {

// The frame's share of one observation. Two armies of 5,000 stand this far apart: mingled, at the edge of sight, or
// out of it.
void observation_of_two_armies(benchmark::State& state) {
    Simulation sim = test::empty_world();
    test::add_robots(sim, 5000, test::at(0, 0), 0);
    test::add_robots(sim, 5000, test::at(f64(state.range(1)), 0), 1);
    const SnapshotPtr snapshot = simulation::snapshot(sim);
    const links::Sight sight{links::Sight::Rule(state.range(0)), test::at(0, 0)};
    for (auto _ : state) benchmark::DoNotOptimize(links::view_of_side(*snapshot, 0, sight));
}
BENCHMARK(observation_of_two_armies)
    ->ArgNames({"rule", "apart_m"})
    ->ArgsProduct({{links::Sight::NearRobots, links::Sight::MatchFog, links::Sight::Camera}, {50, 950, 3000}})
    ->Unit(benchmark::kMillisecond);

} // namespace
} // namespace vantrel
