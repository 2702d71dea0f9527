#include "ai_commander/camera.h"
#include "ai_commander/commander.h"
#include "base/log.h"
#include "runner/referee.h"
#include "runner/replay/replay.h"
#include "savegame/world/payload.h"
#include "simulation/commanders/screen.h"
#include "simulation/commanders/smoke_watch.h"
#include "simulation/commanders/statistics.h"
#include "simulation/snapshot/snapshot.h"
#include "simulation/world/fingerprint.h"
#include "simulation/world/war.h"
#include "support/world.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace vantrel::simulation {
namespace {

using enum BuildingKind;
using test::at;

constexpr u64 MINUTE = 1'800;

void put_camera(Simulation& sim, Side side, DVec3 point, f64 altitude_m) {
    sim.ai_cameras[side] = {0, point, point, altitude_m, altitude_m};
}

Simulation started(GameMode mode, u64 seed) {
    log::set_default_level(log::Level::Warn);
    return std::move(start_replay({.params = {.seed = seed}, .mode = mode}, {})->sim);
}

bool has_working(const Simulation& sim, Side side, BuildingKind kind) {
    return std::ranges::any_of(sim.buildings, [&](const Building& building) {
        return building.faction == side && building.kind == kind && is_operational(building) && building.powered;
    });
}

TEST(Screen, ShowsTheEnemyOnlyInsideTheCircle) {
    Simulation sim = test::empty_world();
    sim.side1_economy = true;
    put_camera(sim, 1, at(0, 0), 1'300);
    for (const Side side : BOTH_SIDES)
        for (const f64 east_m : {299, 301}) {
            test::add_robot(sim, at(east_m, 0), side);
            test::add_building(sim, side == 0 ? Reactor : Fabricator, at(0, side == 0 ? east_m : -east_m), side);
        }
    test::add_robots(sim, 600, at(9'000, 0), 1);
    sim.sides[1].workshop_regolith.at(0) = 7;

    const AiWorldView view = ai_screen(sim, 1);
    ASSERT_EQ(view.units.size(), 2u);
    EXPECT_EQ(view.units[1].id, 2u);
    EXPECT_EQ(view.own_far.size(), 512u);
    EXPECT_EQ(view.own_far[0].id, 3u);
    EXPECT_EQ(view.vantrel_alive, 602u);
    ASSERT_EQ(view.buildings.size(), 2u);
    EXPECT_EQ(view.buildings[0].ws_regolith, -1);
    EXPECT_EQ(view.buildings[1].index, 2u);
    EXPECT_EQ(view.buildings[1].ws_regolith, 7);
}

TEST(Screen, OffersBuildingSitesOnlyFromLowDownAndInsideTheZone) {
    Simulation sim = test::empty_world();
    test::add_building(sim, MainBase, at(0, 0), 1);
    put_camera(sim, 1, at(0, 0), 4'001);
    EXPECT_TRUE(ai_screen(sim, 1).site_grid.empty());

    put_camera(sim, 1, at(0, 0), 4'000);
    const auto grid = ai_screen(sim, 1).site_grid;
    ASSERT_EQ(grid.size(), 169u);
    EXPECT_FALSE(grid[84].ok) << "on the MainBase";
    EXPECT_TRUE(grid[85].ok);
    EXPECT_FALSE(grid[89].ok) << "300 m out";
}

TEST(Screen, JudgesTwelveDepositsAtATimeAndShowsThemGrowBack) {
    Simulation sim = test::empty_world();
    put_camera(sim, 0, at(0, 0), 30'000);
    const AiWorldView first = ai_screen(sim, 0);
    EXPECT_EQ(std::ranges::count(first.deposits, true, &AiVisibleDeposit::buildable), 12);

    sim.deposit_changes[first.deposits[0].cell] = {10, 0};
    sim.tick = 75;
    const AiWorldView second = ai_screen(sim, 0);
    EXPECT_EQ(std::ranges::count(second.deposits, true, &AiVisibleDeposit::buildable), 24);
    EXPECT_NEAR(second.deposits[0].amount, 12, 1e-3);
}

TEST(Screen, IsKeptFreshForWhoeverSteersACamera) {
    Simulation sim = test::empty_world();
    apply_command(sim, cmd::AiCameraLook{1, at(0, 0), 500});
    test::run_ticks(sim, 20);
    EXPECT_FALSE(sim.kept_ai_views[0]);
    EXPECT_EQ(sim.kept_ai_views[1]->tick, 15u);
}

TEST(Match, OpponentComesDownFarAwayAndBuildsAColony) {
    Simulation sim = started(GameMode::Ordinary, 42);
    EXPECT_FALSE(sim.ai_commanders[0]);
    EXPECT_GT(distance_m(sim.unit_pos[0], sim.unit_pos[1]), 2'890);
    EXPECT_TRUE(test::run_until(sim, 20 * MINUTE, [&] { return live_counts(sim)[1] >= 3; }));
}

TEST(Match, OpponentFromOutsideGetsARobotButNoCommander) {
    const Simulation sim = started(GameMode::PlayerVsLlm, 42);
    EXPECT_FALSE(sim.ai_commanders[1]);
    EXPECT_EQ(live_counts(sim), (PerSide<u32>{1, 1}));
}

TEST(Match, TwoCommandersBuildUpAndACopyPlaysTheSame) {
    const log::Capture lines;
    Simulation sim = started(GameMode::AiVsAi, 1);
    test::run_ticks(sim, 10 * MINUTE);
    Simulation copy = sim;
    while (sim.tick < 20 * MINUTE) {
        for (Simulation* world : {&sim, &copy}) test::run_ticks(*world, 300);
        ASSERT_EQ(world_hash(sim), world_hash(copy)) << sim.tick;
    }
    for (const Side side : BOTH_SIDES)
        for (const BuildingKind kind : {MainBase, Reactor, Extractor, Fabricator, RoboFactory})
            EXPECT_TRUE(has_working(sim, side, kind)) << name_of(kind) << " of side " << +side;
    EXPECT_TRUE(lines.contains("AIVSAI тик 1800: ИИ-0 юнитов 1 зданий"));
}

TEST(Match, GoesOnFromASaveTheSameWayEachTime) {
    const log::Capture quiet;
    Simulation saved = started(GameMode::AiVsAi, 3);
    test::run_ticks(saved, 5 * MINUTE);
    const auto resumed = [&] {
        WorldSetup setup;
        resume_from(setup, to_save_game(saved));
        Simulation sim = start_world(setup, saved.terrain).sim;
        test::run_ticks(sim, 10 * MINUTE);
        return sim;
    };
    const Simulation sim = resumed();
    EXPECT_EQ(world_hash(sim), world_hash(resumed()));
    for (const Side side : BOTH_SIDES) EXPECT_TRUE(has_working(sim, side, RoboFactory)) << +side;
}

TEST(Match, CommanderFliesAFounderToADistantDeposit) {
    Simulation sim = test::empty_world();
    sim.side1_economy = true;
    sim.tick = 100;
    test::add_building(sim, MainBase, at(0, 0), 1);
    test::add_building(sim, LandingPad, at(80, 0), 1);
    test::add_robots(sim, 6, at(0, 60), 1);
    put_camera(sim, 1, at(0, 0), ai_commander::SEARCH_ALTITUDE_M);
    AiCommander& ai = sim.ai_commanders[1].emplace(ai_commander::create(42, 1));
    ai.colonies = {{at(0, 0), at(55, 0)}};
    // Every deposit in sight is no good, and it knows of one farther out.
    for (const AiVisibleDeposit& deposit : ai_screen(sim, 1).deposits) sim.site_scores[deposit.cell] = 0;
    ai.memory.deposits[{}] = {{.normal = at(5'000, 0), .amount = 500, .buildable = true}};

    ASSERT_TRUE(test::run_until(sim, 2 * MINUTE, [&] { return sim.hoppers.at(0).state == HopperState::Flying; }));
    const RobotIndex founder = sim.hoppers[0].passengers.at(0);
    Simulation resumed = test::empty_world();
    load_save_game(resumed, to_save_game(sim));
    ASSERT_TRUE(test::run_until(sim, 3 * MINUTE, [&] { return ai.colonies.size() == 2; }));
    EXPECT_EQ(ai.colonies[1].deposit_centre, at(5'000, 0));
    EXPECT_FALSE(sim.unit_aboard[founder]);
    EXPECT_LT(distance_m(sim.unit_pos[founder], at(5'000, 0)), 200);

    // The loaded commander knows nothing of the trip, and still lets the founder out.
    EXPECT_TRUE(test::run_until(resumed, 3 * MINUTE, [&] { return resumed.hoppers.at(0).passengers.empty(); }));
    EXPECT_LT(distance_m(resumed.hoppers[0].pos, at(5'000, 0)), 200);
}

TEST(Match, CommanderLetsItsLastRobotsOutOfAStandingHopper) {
    Simulation sim = test::empty_world();
    sim.side1_economy = true;
    test::add_building(sim, LandingPad, at(0, 0), 1);
    const std::vector<RobotIndex> last = test::add_robots(sim, 3, at(0, 40), 1);
    ASSERT_TRUE(test::run_until(sim, MINUTE, [&] { return sim.hoppers.at(0).ramp_opened; }));
    apply_command(sim, cmd::HopperBoard{.faction = 1, .ids = last});
    ASSERT_EQ(sim.hoppers[0].passengers, last);
    put_camera(sim, 1, at(0, 0), ai_commander::SEARCH_ALTITUDE_M);
    sim.ai_commanders[1].emplace(ai_commander::create(42, 1));
    EXPECT_TRUE(test::run_until(sim, MINUTE, [&] { return sim.hoppers[0].passengers.empty(); }));
}

TEST(Watchers, TallyCountsLiveRobotsByActivity) {
    Simulation sim = test::empty_world();
    test::add_robots(sim, 6, at(0, 0));
    sim.unit_activity[0] = sim.unit_activity[3] = Activity::Digging;
    sim.unit_state[5] = UnitState::Dead;
    EXPECT_EQ(side_tally(sim, 0), "0x3,8x2");
    EXPECT_EQ(side_tally(sim, 1), "");
}

TEST(Watchers, RefereeDecidesByWipeOutOrAtTheLimit) {
    const struct {
        PerSide<u32> before, after;
        u64 tick;
        std::vector<std::string> expected;
    } cases[] = {
        {{2, 2}, {0, 3}, 9, {"MATCH_RESULT winner=faction1 alive=3 enemy_alive=0 tick=9"}},
        {{2, 0}, {2, 0}, 9, {}},
        {{2, 2}, {2, 1}, 500, {}},
        {{2, 2}, {1, 4}, 501, {"MATCH_RESULT winner=faction1 alive=1 enemy_alive=4 tick=501 reason=timeout"}},
        {{2, 2}, {2, 2}, 501, {"MATCH_RESULT winner=faction2 alive=2 enemy_alive=2 tick=501 reason=timeout"}},
    };
    for (const auto& c : cases) {
        const log::Capture lines;
        Referee referee(500);
        referee.watch(1, c.before);
        for (int frame = 0; frame < 2; ++frame) referee.watch(c.tick, c.after);
        EXPECT_EQ(lines.lines, c.expected);
    }
}

TEST(Watchers, StandstillIsReportedEachMinuteAfterTwo) {
    const log::Capture lines;
    StallWatch watch;
    for (u64 tick = 7; tick < 5 * MINUTE; tick += 7) watch.watch(tick, {{3, 4}, 5, 1});
    EXPECT_EQ(lines.lines.size(), 2u);
    EXPECT_TRUE(lines.contains("MATCH_STALL tick=5404 счёт 3:4, зданий 5, строек 1"));
}

TEST(Watchers, SmokeWatchNamesIdleRobotsOnceAndStuckOnesEachMinute) {
    SimSnapshot snapshot{.unit_pos = {at(0, 0), at(9, 0)},
                         .unit_side = {0, 1},
                         .unit_state = {UnitState::Idle, UnitState::Walking},
                         .unit_activity = {Activity::AwaitingOrders, Activity::GoingToDeposit}};
    const log::Capture lines;
    SmokeWatch watch;
    for (; snapshot.tick <= 4 * MINUTE; snapshot.tick += 900) watch.watch(snapshot);
    const auto count = [&](std::string_view start) {
        return std::ranges::count_if(lines.lines, [&](const std::string& line) { return line.starts_with(start); });
    };
    EXPECT_EQ(count("AISMOKE_STAT"), 4);
    EXPECT_EQ(count("STALL ЖДУН #0 (стор 0)"), 1);
    EXPECT_EQ(count("STALL ЗАВИС #1 (стор 1): «ИДУ К ЗАЛЕЖИ» но 0.0 м"), 3);
}

} // namespace
} // namespace vantrel::simulation
