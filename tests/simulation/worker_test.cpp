#include "runner/start/creation.h"
#include "runner/start/world_start.h"
#include "runner/worker/worker.h"
#include "support/world.h"

#include <gtest/gtest.h>
#include <thread>

namespace vantrel::sim_thread {
namespace {

using namespace std::chrono_literals;

Simulation battle() {
    Simulation sim = simulation::make_simulation(150, 42, to_f32(test::at(0, 0)));
    simulation::start_mass_rally(sim);
    return sim;
}

// The deadline only keeps a broken worker from hanging the tests.
SnapshotPtr await_tick(const SimThread& thread, u64 tick) {
    const auto deadline = Clock::now() + 60s;
    while (thread.snapshot()->tick < tick && Clock::now() < deadline) std::this_thread::sleep_for(1ms);
    return thread.snapshot();
}

TEST(LockStep, TrailsTheMatchClockAndStopsAtTheHorizon) {
    EXPECT_EQ(lock_step_target(1500ms, NO_HORIZON), 38u);
    EXPECT_EQ(lock_step_target(1s, NO_HORIZON), 23u);
    EXPECT_EQ(lock_step_target(1500ms, 20), 20u);
    EXPECT_EQ(lock_step_target(100ms, NO_HORIZON), 0u);
    EXPECT_EQ(lock_step_target(-5s, NO_HORIZON), 0u);
}

TEST(LockStep, HurriesWithItsLag) {
    EXPECT_EQ(lock_step_pace(3), 33'333'335ns);
    EXPECT_EQ(lock_step_pace(4), 22'222'223ns);
    EXPECT_EQ(lock_step_pace(15), 22'222'223ns);
    EXPECT_EQ(lock_step_pace(16), 16'666'668ns);
}

TEST(Worker, InLockStepComputesTheSameWorldAsAPlainLoop) {
    const WorldCommand retreat = cmd::Move{test::at(-400, 0)};
    Simulation expected = battle();
    test::run_ticks(expected, 7);
    simulation::apply_command(expected, retreat);
    test::run_ticks(expected, 13);

    SimThread thread(battle(), 20);
    thread.send_commands({{retreat, 7}});
    std::this_thread::sleep_for(100ms);
    EXPECT_EQ(thread.snapshot()->tick, 0u) << "it must wait for the match clock";

    thread.start_clock(Clock::now() - 1h);
    await_tick(thread, 20);
    std::this_thread::sleep_for(100ms);
    EXPECT_EQ(thread.snapshot()->tick, 20u);
    EXPECT_EQ(thread.snapshot()->unit_pos, expected.unit_pos);
}

TEST(Worker, DoesNotMakeUpForAPause) {
    const auto begun = Clock::now();
    SimThread thread(battle());
    thread.set_paused(true);
    const auto paused = Clock::now();
    std::this_thread::sleep_for(500ms);
    thread.send_commands({{cmd::GrantResources{1, 0, 0, 5}, 0}});
    const auto pause = Clock::now() - paused;
    thread.set_paused(false);

    const SnapshotPtr view = await_tick(thread, thread.snapshot()->tick + 3);
    EXPECT_LE(view->tick, ticks_in(Clock::now() - begun - pause));
    EXPECT_EQ(view->resources[1].water, 5) << "a late command is still applied";
}

TEST(Worker, OwesAtMostASecondHoweverLongTheComputerSlept) {
    Exchange exchange;
    const Clock::time_point begun;
    Worker worker(test::empty_world(), exchange, nullptr, begun);
    const auto run = [&](Clock::duration from, Clock::duration until) {
        for (auto at = from; at <= until; at += 2ms) worker.pass(begun + at);
        return worker.world().tick;
    };
    EXPECT_NEAR(run(0s, 10s), 300, 1);
    EXPECT_NEAR(run(8h, 8h + 10s), 630, 1);
    EXPECT_NEAR(run(8h + 10s, 8h + 20s), 930, 1);
}

// Also the test to repeat under the thread sanitizer.
TEST(Worker, ASnapshotNeverChangesUnderItsReader) {
    SimThread thread(battle());
    const auto read = [&] {
        for (SnapshotPtr held = thread.snapshot(); held->tick < 45; held = thread.snapshot()) {
            const SimSnapshot copy = *held;
            thread.send_commands({{cmd::DebugSpawn{test::at(0, 300), 1, 1}, copy.tick}});
            ASSERT_GE(await_tick(thread, copy.tick + 3)->tick, copy.tick + 3);
            ASSERT_EQ(held->tick, copy.tick);
            ASSERT_EQ(held->unit_pos, copy.unit_pos);
        }
    };
    const std::jthread second_reader(read);
    read();
}

} // namespace
} // namespace vantrel::sim_thread
