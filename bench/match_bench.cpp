#include "ai_commander/commander.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/parallel.h"
#include "platform/platform.h"
#include "runner/replay/replay.h"
#include "savegame/slots.h"
#include "simulation/commands/apply.h"
#include "simulation/step.h"
#include "simulation/world/war.h"

#include <benchmark/benchmark.h>

namespace vantrel::simulation {
namespace {

constexpr u64 MINUTE = 60 * TICKS_PER_SECOND;

Simulation start_match() {
    log::set_default_level(log::Level::Warn);
    return std::move(start_replay({.params = {.seed = 1}, .mode = GameMode::AiVsAi}, {})->sim);
}

f64 times_real_time(u64 ticks, f64 begun) {
    return static_cast<f64>(ticks) * TICK_DT * 1000 / (steady_clock_ms() - begun);
}

// From the landing until the two sides have that many robots between them.
void whole_match(benchmark::State& state) {
    const log::Capture quiet;
    for (auto _ : state) {
        Simulation sim = start_match();
        const f64 begun = steady_clock_ms();
        while (unit_count(sim) < state.range(0) && sim.tick < 300 * MINUTE) {
            const f64 minute_begun = steady_clock_ms();
            for (u64 tick = 0; tick < MINUTE; ++tick) step(sim);
            state.counters["x_real_time_at_end"] = times_real_time(MINUTE, minute_begun);
        }
        state.counters["x_real_time"] = times_real_time(sim.tick, begun);
        state.counters["game_minutes"] = static_cast<f64>(sim.tick / MINUTE);
    }
}

void add_robots_to_colonies(Simulation& sim, u32 per_side) {
    for (const Side side : BOTH_SIDES) {
        const std::vector<AiColony>& colonies = sim.ai_commanders[side]->colonies;
        const u32 each = saturating_sub(per_side, live_counts(sim)[side]) / static_cast<u32>(colonies.size());
        for (const AiColony& colony : colonies) apply_command(sim, cmd::DebugSpawn{colony.centre, each, side});
    }
}

// Gifts of goods and robots stand in for hours of growth.
Simulation grown_match(u32 per_side) {
    Simulation sim = start_match();
    while (sim.tick < 30 * MINUTE) {
        step(sim);
        if (sim.tick == 5 * MINUTE) add_robots_to_colonies(sim, 80);
        for (const Side side : BOTH_SIDES) apply_command(sim, cmd::GrantResources{side, 1, 1, 0});
    }
    add_robots_to_colonies(sim, per_side);
    while (sim.tick < 31 * MINUTE) step(sim);
    return sim;
}

// The commanders' share includes their views and carrying out their commands.
void commanders_in_tick(benchmark::State& state) {
    const log::Capture quiet;
    Simulation sim = grown_match(static_cast<u32>(state.range(0)));
    sim.profiling_clock_ms = steady_clock_ms;
    f64 ai_ms = 0;
    const f64 begun = steady_clock_ms();
    for (auto _ : state) {
        step(sim);
        ai_ms += sim.tick_timing.ai_ms;
    }
    state.counters["ai_percent"] = 100 * ai_ms / (steady_clock_ms() - begun);
    state.counters["buildings"] = static_cast<f64>(sim.buildings.size());
}

// The saves come from tools/grow-matches. The first minute is not timed: a loaded world has yet to form its queues.
void saved_match(benchmark::State& state) {
    log::set_default_level(log::Level::Warn);
    const std::string name = std::to_string(state.range(0)) + ".sav";
    auto save = savegame::load_file(platform::program_path().parent_path() / "matches" / name);
    if (!save) return state.SkipWithError("run tools/grow-matches first");
    WorldSetup setup{.mode = GameMode::AiVsAi};
    resume_from(setup, std::move(*save));
    Simulation sim = std::move(start_replay(setup, {})->sim);
    if (state.range(1) == 1) sim.config.parallel_from = 0;
    set_thread_limit(state.range(1) == 1 ? 0 : 1);
    for (u64 tick = 0; tick < MINUTE; ++tick) step(sim);
    for (auto _ : state) step(sim);
    set_thread_limit(0);

    using benchmark::Counter;
    const PerSide<u32> alive = live_counts(sim);
    state.counters["per_robot"] = Counter(alive[0] + alive[1], Counter::kIsIterationInvariantRate | Counter::kInvert);
    state.counters["buildings"] = static_cast<f64>(sim.buildings.size());
}

BENCHMARK(saved_match)
    ->ArgsProduct({{600, 5'000}, {0, 1}})
    ->ArgNames({"robots", "shared"})
    ->Iterations(MINUTE)
    ->Unit(benchmark::kMillisecond);
BENCHMARK(whole_match)->Arg(600)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(commanders_in_tick)->Arg(2'000)->Iterations(3 * MINUTE)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace vantrel::simulation
