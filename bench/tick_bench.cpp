// Whole ticks on the real ground. The arguments are the number of robots and of threads (0: all).
#include "base/log.h"
#include "base/parallel.h"
#include "planet/builtin_relief.h"
#include "runner/start/creation.h"
#include "simulation/sites/deposits.h"
#include "simulation/step.h"
#include "simulation/world/war.h"
#include "support/world.h"

#include <algorithm>
#include <benchmark/benchmark.h>
#include <chrono>
#include <numeric>

namespace vantrel::simulation {
namespace {

constexpr i32 TICKS = 900;
const WorldParams PARAMS;

using test::at;

Simulation world_on_mars(u32 per_side) {
    static const auto ground = *terrain::builtin_relief(PARAMS);
    Simulation sim = make_simulation(per_side, PARAMS.seed, to_f32(PARAMS.focus));
    sim.terrain = ground;
    sim.rock_field = sim.deposit_seed = PARAMS.seed;
    return sim;
}

cmd::RobotList robots_from(u32 first, u32 end) {
    cmd::RobotList robots;
    for (u32 unit = first; unit < end; ++unit) robots.push_back(unit);
    return robots;
}

cmd::RobotList spawn_spiral(Simulation& sim, DVec3 centre, u32 count, Side side) {
    const u32 first = unit_count(sim);
    apply_command(sim, cmd::DebugSpawn{centre, count, side});
    return robots_from(first, unit_count(sim));
}

// Spirals of equal density 600 m apart, in rows of four.
template <class Visit>
void for_each_camp(u32 robots, u32 per_camp, const Visit& visit) {
    for (u32 camp = 0; camp * per_camp < robots; ++camp)
        visit(DVec2{600.0 * (camp % 4), 600.0 * (camp / 4)}, min(per_camp, robots - camp * per_camp));
}

Simulation marching(u32 robots) {
    Simulation sim = world_on_mars(0);
    for_each_camp(robots, 4000, [&](DVec2 camp, u32 count) {
        apply_command(sim,
                      cmd::MatchOrder{0, spawn_spiral(sim, at(camp.x, camp.y), count, 0), at(camp.x, camp.y + 1500)});
    });
    return sim;
}

// The mass rally: one army is sent into the middle of the other.
Simulation fighting(u32 robots) {
    Simulation sim = world_on_mars(robots / 2);
    const DVec3 enemy = normalize(std::accumulate(sim.unit_pos.begin() + robots / 2, sim.unit_pos.end(), DVec3{}));
    apply_command(sim, cmd::DeclareWar{0});
    apply_command(sim, cmd::Select{robots_from(0, robots / 2), false});
    apply_command(sim, cmd::Move{enemy});
    return sim;
}

// Each camp has a base and a store, and its robots dig at the deposits nearest to them.
Simulation working(u32 robots) {
    Simulation sim = world_on_mars(0);
    regen_deposits_near(sim, at(0, 0), 15'000);
    std::erase_if(sim.deposits, [](const Deposit& deposit) { return deposit.kind != DepositKind::Regolith; });
    for_each_camp(robots, 1000, [&](DVec2 camp, u32 count) {
        const DVec3 centre = at(camp.x, camp.y);
        test::add_building(sim, BuildingKind::MainBase, at(camp.x + 90, camp.y));
        test::add_building(sim, BuildingKind::Warehouse, at(camp.x - 90, camp.y));
        const auto nearest = std::ranges::min_element(
            sim.deposits, {}, [&](const Deposit& deposit) { return chord_squared(deposit.normal, centre); });
        apply_command(sim, cmd::Gather{0, spawn_spiral(sim, centre, count, 0), nearest - sim.deposits.begin()});
    });
    return sim;
}

void tick(benchmark::State& state, Simulation (*make_world)(u32 robots)) {
    log::set_default_level(log::Level::Warn);
    set_thread_limit(static_cast<usize>(state.range(1)));
    Simulation sim = make_world(static_cast<u32>(state.range(0)));

    std::vector<f64> tick_ms;
    f64 robot_ticks = 0;
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        step(sim);
        tick_ms.push_back(std::chrono::duration<f64, std::milli>(std::chrono::steady_clock::now() - start).count());
        const PerSide<u32> alive = live_counts(sim);
        robot_ticks += alive[0] + alive[1];
    }
    set_thread_limit(0);

    std::ranges::sort(tick_ms);
    state.counters["median_ms"] = tick_ms[tick_ms.size() / 2];
    state.counters["p99_ms"] = tick_ms[tick_ms.size() * 99 / 100];
    state.counters["us_per_robot"] = std::accumulate(tick_ms.begin(), tick_ms.end(), 0.0) * 1000 / robot_ticks;
}

// Slots, flow field and route for one army: the price of a click.
void move_order(benchmark::State& state) {
    log::set_default_level(log::Level::Warn);
    Simulation sim = fighting(2 * static_cast<u32>(state.range(0)));
    for (auto _ : state) apply_command(sim, cmd::Move{at(static_cast<f64>(state.range(1)), 0)});
}

BENCHMARK(move_order)
    ->ArgsProduct({{200, 20'000}, {500, 14'000}})
    ->ArgNames({"robots", "metres"})
    ->Unit(benchmark::kMillisecond);

void sizes(benchmark::internal::Benchmark* run) {
    run->ArgsProduct({{1'000, 10'000, 40'000}, {0, 1}})->ArgNames({"robots", "threads"});
    run->Iterations(TICKS)->Unit(benchmark::kMillisecond);
}

BENCHMARK_CAPTURE(tick, marching, marching)->Apply(sizes);
BENCHMARK_CAPTURE(tick, fighting, fighting)->Apply(sizes);
BENCHMARK_CAPTURE(tick, working, working)->Apply(sizes);

} // namespace
} // namespace vantrel::simulation
