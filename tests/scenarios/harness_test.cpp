#include "app/frame/frame.h"
#include "app/world/life_cycle.h"
#include "app/world/world.h"
#include "base/files.h"
#include "base/log.h"
#include "planet/terrain.h"
#include "runner/start/world_start.h"
#include "runner/worker/sim_thread.h"
#include "scenarios/harness/context.h"
#include "scenarios/harness/runner.h"
#include "support/paths.h"

#include <gtest/gtest.h>

namespace vantrel::scenario {
namespace {

Row row(Play* script, u32 traits = NO_OPPONENT, Seed* seed = nullptr) {
    return {"T", "", nullptr, "", traits, script, seed};
}

// A game on flat ground, played as playtest plays it.
struct Game {
    explicit Game(std::vector<Row> played, std::string folder = "pictures") : rows(std::move(played)) {
        app.stepped = true;
        app.clock.now_s = 0;
        std::vector<Chosen> chosen;
        for (const Row& one : rows) chosen.push_back({&one, "", folder});
        runner.emplace(app, chosen);
    }

    std::optional<int> play(u64 most_frames = 200) {
        start_world(app, {}, std::make_shared<Terrain>());
        while (most_frames-- > 0 && !app.exit_status) run_frame(app, f64(++frame) * TICK_DT);
        return app.exit_status;
    }

    log::Capture printed;
    std::vector<Row> rows;
    App app;
    std::optional<Runner> runner;
    u64 frame = 0;
};

Task<std::string> tick_after(Context& s, f64 wait_s) {
    co_await seconds(wait_s);
    co_return fmt::format("a text that is too long to lie inside its string: tick {}", s.tick());
}

Script waits(Context& s) {
    const std::string first = co_await tick_after(s, 1);
    u32 looks = 0;
    {
        const auto watch = s.watch([&] { ++looks; });
        co_await frames(3);
        co_await world_ticks(2);
    }
    const bool came = co_await comes_true([] { return false; }, ticks(4));
    const u64 before = s.tick();
    co_await at(Hook::AfterPresent);
    const std::string path = s.numbered_shot("one");
    co_await picture_written();
    s.pass("{} {} {} {} {} {}", first, looks, came, before, s.tick(), path);
}

Script times_out(Context& s) {
    s.fail_suffix = "; BUS_ONLY=1";
    s.push(cmd::DebugSpawn{s.camera_focus(), 2, 0});
    co_await until([&] { return s.state().alive_own == 3; }, 1, fmt::format("{:>40}", "no robots came"));
    co_await until([&] { return s.state().alive_own == 4; }, 2,
                   [&] { return fmt::format("only {}", s.state().units); });
    s.pass("never");
}

Script sees_nothing(Context& s) {
    co_await frames(1);
    s.nodata("empty");
}

Script throws(Context& s) {
    co_await frames(1);
    s.say("{}", s.state().own_buildings.at(0).kind);
}

Script reports_failure(Context& s) {
    s.report(Verdict::Fail, "T_RESULT: no");
    co_return;
}

Script takes_a_picture(Context& s) {
    s.shot("picture.png");
    s.pass("taken");
    co_return;
}

Script starts_another_world(Context& s) {
    unload_world(s.app);
    start_world(s.app, {}, std::make_shared<Terrain>());
    s.pass("too late");
    co_return;
}

void fails_in_a_frame(Context& s, WorldSetup&, StartedWorld&) {
    if (s.played_s() > 0) s.fail("no site");
}

TEST(Harness, AVerdictIsALineAndAStatus) {
    const std::tuple<std::vector<Row>, int, std::string_view> cases[] = {
        {{row(waits)}, 0, "inside its string: tick 29 5 false 38 40 pictures/00_one.png"},
        {{row(times_out)}, 1, "T_RESULT FAIL: only 3; BUS_ONLY=1"},
        {{row(sees_nothing), row(waits)}, 2, "T_RESULT NODATA: empty"},
        {{row(starts_another_world, NO_OPPONENT, fails_in_a_frame)}, 1, "T_RESULT FAIL: no site"},
        {{row(throws)}, 1, "T_RESULT FAIL: "},
        {{row(reports_failure), row(takes_a_picture)}, 1, "T_RESULT OK: taken"},
    };
    for (const auto& [rows, status, line] : cases) {
        Game game(rows);
        EXPECT_EQ(game.play(), status) << line;
        EXPECT_TRUE(game.printed.contains(line)) << game.printed.lines.back();
    }
}

TEST(Harness, APictureThatIsNotWrittenTurnsOkIntoFail) {
    const test::TempDir folder;
    ASSERT_TRUE(files::write_text(folder.path / "file", ""));
    Game game({row(takes_a_picture)}, files::to_utf8(folder.path / "file" / "below"));
    ASSERT_TRUE(open_display(game.app, WindowMode::Hidden));
    resize(game.app, {64, 40});
    EXPECT_EQ(game.play(), 1);
    EXPECT_TRUE(game.printed.contains("T_RESULT FAIL: кадр не записан"));
    EXPECT_FALSE(game.printed.contains("T_RESULT OK"));
}

TEST(Harness, RowsShapeTheWorldBeforeItsOpponent) {
    Seed* const seed = [](Context& s, WorldSetup& setup, StartedWorld& world) {
        s.say("intro {}, buildings {}", setup.intro, world.sim.buildings.size());
    };
    Game scripted({row(nullptr, SCRIPTED_BASE), row(nullptr, NO_INTRO, seed)});
    scripted.play(1);
    EXPECT_TRUE(scripted.printed.contains("intro false, buildings 0"));
    EXPECT_EQ(scripted.app.world->snapshot->buildings.size(), 3u);

    Game alone({row(nullptr, SCRIPTED_BASE), row(nullptr, NO_OPPONENT)});
    alone.play(1);
    EXPECT_FALSE(alone.app.world->opponent_start);
}

TEST(SteppedWorld, TakesOneTickToAFrameAndNoneInAPause) {
    Game game({row(nullptr)});
    for (u64 tick = 0; tick < 3000; ++tick) {
        game.play(1);
        ASSERT_EQ(game.app.world->snapshot->tick, tick);
        if (tick % 100 != 0) continue;
        game.app.ui.open.game_menu = true;
        game.play(7);
        game.app.ui.open.game_menu = false;
    }
}

TEST(SteppedWorld, KeepsBehindItsHorizonAndCatchesUp) {
    SimThread world(simulation::start_world({.opponent = Opponent::None}, std::make_shared<Terrain>()).sim, Stepped{5},
                    20);
    world.advance_to(6);
    EXPECT_EQ(world.snapshot()->tick, 0u);
    world.start_clock(world.now());
    world.advance_to(9);
    EXPECT_EQ(world.snapshot()->tick, 20u);
    world.set_horizon(1000);
    world.advance_to(19);
    EXPECT_NEAR(f64(world.snapshot()->tick), 13 * 30 - 6, 5);
}

TEST(Readings, AHopperNeedsAllButItsPad) {
    Game game({row(nullptr)});
    std::string state = answer_query(game.app, query::State{}).json;
    const std::string hopper = R"({"faction":0,"state":1,"normal":[0,0,2],"heading":[1,0,0],"alt_m":3,"fuel_kg":4.5,)"
                               R"("passengers":6,"eta_s":7,"pitch":-1,"throttle":0.5,"speed_mps":9,"vspeed_mps":-2})";
    const auto first_of = [&](const std::string& hoppers) {
        return read_state(std::string(state).insert(state.rfind(']'), hoppers)).value().first_hopper();
    };
    EXPECT_FALSE(first_of(""));
    EXPECT_FALSE(first_of(R"({"faction":0},)" + hopper));
    const HopperReading read = first_of(hopper).value();
    EXPECT_FALSE(read.pad_idx);
    EXPECT_EQ(read.normal.z, 1);

    HopperReading other = read;
    other.pad_idx = 3;
    EXPECT_TRUE(read.same_flight(other));
    other.throttle += 0.00011f;
    EXPECT_FALSE(read.same_flight(other));
}

} // namespace
} // namespace vantrel::scenario
