#include "base/log.h"
#include "simulation/commands/schedule.h"
#include "simulation/world/fingerprint.h"
#include "support/world.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace vantrel::simulation {
namespace {

using test::at;

// Robots 0 and 1 are side 0's, 2 and 3 side 1's; 1 and 3 are dead. Building 0 is side 0's, 1 side 1's.
Simulation two_sides() {
    Simulation sim = test::empty_world();
    test::add_robots(sim, 2, at(0, 0), 0);
    test::add_robots(sim, 2, at(100, 0), 1);
    sim.unit_state[1] = sim.unit_state[3] = UnitState::Dead;
    test::add_building(sim, BuildingKind::MainBase, at(0, 60), 0);
    test::add_building(sim, BuildingKind::MainBase, at(100, 60), 1);
    return sim;
}

TEST(Orders, OnlyASpectatorSelectsTheOtherSide) {
    Simulation sim = two_sides();
    const cmd::Select everyone{{0, 1, 2, 3, 4, -1}};
    apply_command(sim, everyone);
    EXPECT_EQ(sim.unit_selected, (std::vector<u8>{1, 0, 0, 0}));
    apply_command(sim, cmd::SetMatchMode{true});
    apply_command(sim, cmd::Select{{2}, true});
    EXPECT_EQ(sim.unit_selected, (std::vector<u8>{1, 0, 1, 0}));
    apply_command(sim, cmd::Select{});
    EXPECT_EQ(sim.unit_selected, (std::vector<u8>{0, 0, 0, 0}));
}

TEST(Orders, ThatNobodyCanFollowChangeNothing) {
    Simulation sim = two_sides();
    apply_command(sim, cmd::Select{{0}});
    const WorldCommand commands[] = {
        cmd::Attack{0},
        cmd::Attack{3},
        cmd::Attack{4},
        cmd::AttackBuilding{0},
        cmd::AttackBuilding{2},
        cmd::MatchOrder{0, {1, 2, 99}, at(9, 9)},
        cmd::MatchAttack{1, {0, 3}, 0},
        cmd::MatchAttack{1, {2}, 2},
        cmd::MatchAttackBuilding{1, {2}, 1},
        cmd::MatchAttackBuilding{1, {2}, NO_INDEX},
        cmd::Move{},
        cmd::DeclareWar{2},
    };
    const u64 before = world_hash(sim);
    for (const WorldCommand& command : commands) {
        apply_command(sim, command);
        ASSERT_EQ(world_hash(sim), before) << command_name(command);
    }
}

TEST(Orders, TheFirstAttackStartsTheWar) {
    Simulation sim = two_sides();
    sim.unit_guard[2] = sim.has_move[2] = true;
    const log::Capture log;
    apply_command(sim, cmd::MatchAttackBuilding{1, {2}, 0});
    apply_command(sim, cmd::DeclareWar{0});
    EXPECT_EQ(sim.unit_attack_building[2], 0);
    EXPECT_FALSE(sim.unit_guard[2] || sim.has_move[2]);
    EXPECT_EQ(log.lines,
              std::vector<std::string>{"ВОЙНА: инициатор — сторона 1, причина — атака командира по зданию (тик 0)"});
}

TEST(Orders, AMoveJoinsTheOwnColonyNearestToItsTarget) {
    Simulation sim = two_sides();
    test::add_building(sim, BuildingKind::MainBase, at(900, 0), 0);
    for (u32 b = 0; b < 3; ++b) sim.buildings[b].colony = b + 1;
    apply_command(sim, cmd::MatchOrder{0, {0}, at(100, 30)});
    EXPECT_EQ(sim.unit_colony[0], 1u);
    apply_command(sim, cmd::MatchOrder{0, {0}, at(800, 0)});
    EXPECT_EQ(sim.unit_colony[0], 3u);
}

TEST(Schedule, AppliesByTickThenByArrivalAndNeverDropsALateCommand) {
    Simulation sim = two_sides();
    CommandSchedule schedule;
    schedule.file({{cmd::FactionStance{0, true}, 9}, {cmd::FactionStance{0, true}, 5}});
    schedule.file({{cmd::FactionStance{0, false}, 5}, {cmd::FactionStance{0, true}, 2}, {cmd::DeclareWar{}, 0}});
    schedule.apply_until(sim, 8);
    EXPECT_TRUE(sim.at_war);
    EXPECT_FALSE(sim.stance_aggressive[0]);
    schedule.apply_until(sim, 9);
    EXPECT_TRUE(sim.stance_aggressive[0]);
}

// A route takes milliseconds, and a program can order thousands in one line.
TEST(Schedule, PlansFewRoutesInATickAndNoneThatIsOvertaken) {
    Simulation sim = test::empty_world();
    test::add_robots(sim, 10, at(0, 0), 1);
    const u32 groups = sim.group_counter;
    CommandSchedule schedule;
    const CommandOrigin flood{CommandOrigin::Remote, 1}, other{CommandOrigin::Remote, 0};
    for (u32 walk = 0; walk < 1200; ++walk) schedule.file({{cmd::MatchOrder{1, {walk % 10}, at(100, walk)}, 0, flood}});
    schedule.file({{cmd::FactionStance{1, false}, 0, flood}, {cmd::DeclareWar{}, 0, other}});
    schedule.file({{cmd::MatchOrder{0, {9}, at(0, 9)}, 0, other}}); // not his robot
    schedule.apply_until(sim, 0);
    EXPECT_TRUE(sim.at_war);
    EXPECT_EQ(sim.group_counter - groups, 4u);
    EXPECT_TRUE(sim.stance_aggressive[1]);
    schedule.file({{cmd::MatchOrder{1, {9}, at(200, 0)}, 1, flood}});
    schedule.apply_until(sim, 1);
    schedule.apply_until(sim, 2);
    EXPECT_EQ(sim.group_counter - groups, 11u); // the last robot had waited already
    EXPECT_FALSE(sim.stance_aggressive[1]);
    EXPECT_LT(distance_m(sim.unit_move_target[8], at(100, 1198)), 0.1);
    EXPECT_LT(distance_m(sim.unit_move_target[9], at(200, 0)), 0.1);
}

TEST(Schedule, WhoeverOrdersWithoutPauseStillMovesAllHisRobots) {
    Simulation sim = test::empty_world();
    test::add_robots(sim, 30, at(0, 0), 1);
    CommandSchedule schedule;
    for (u32 tick = 0; tick < 20; ++tick) {
        for (u32 unit = 0; unit < 30; ++unit) schedule.file({{cmd::MatchOrder{1, {unit}, at(100, tick)}, tick}});
        schedule.apply_until(sim, tick);
    }
    EXPECT_EQ(std::ranges::count(sim.has_move, 1), 30);
}

} // namespace
} // namespace vantrel::simulation
