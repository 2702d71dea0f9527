#include "base/log.h"
#include "movement/arena_world.h"
#include "simulation/world/war.h"

namespace vantrel::simulation {
namespace {

using namespace arena;

struct Combat : World {
    Combat() { sim.match_mode = true; }
};

TEST_F(Combat, AnAttackerClosesInAndKillsWithThreeShotsSixTicksApart) {
    const RobotIndex attacker = add_robot(0, 0), victim = add_robot(12.01, 0, 1);
    sim.unit_attack_target[attacker] = victim;
    sim.unit_selected[victim] = 1;
    run(1);
    EXPECT_EQ(sim.unit_state[attacker], UnitState::Walking);
    EXPECT_TRUE(sim.unit_targeted[victim]);
    run(12);
    EXPECT_EQ(sim.unit_state[attacker], UnitState::Fighting);
    EXPECT_EQ(sim.unit_health[victim], 32);
    run(1);
    EXPECT_FALSE(is_alive(sim, victim));
    EXPECT_FALSE(sim.unit_selected[victim]);
    run(1);
    EXPECT_FALSE(sim.unit_attack_target[attacker]);
    EXPECT_FALSE(sim.unit_targeted[victim]);
}

TEST_F(Combat, EqualsKillEachOtherButOnlyAtWar) {
    const RobotIndex ours = add_robot(0, 0), theirs = add_robot(10, 0, 1);
    run(30);
    EXPECT_EQ(sim.unit_health[ours], UNIT_FULL_HEALTH);
    sim.at_war = true;
    run(13);
    EXPECT_FALSE(is_alive(sim, ours));
    EXPECT_FALSE(is_alive(sim, theirs));
}

TEST_F(Combat, AScriptedArmyHuntsUntilOneSideIsGone) {
    sim.match_mode = false;
    sim.at_war = true;
    sim.side_home[1] = at(10, 0);
    add_block(7, 7, 0);
    add_block(15, 15, 100, 1);
    run(60 * TICKS_PER_SECOND);
    EXPECT_EQ(live_counts(sim)[0], 0U);
    EXPECT_GT(live_counts(sim)[1], 50U);
    EXPECT_LT(live_counts(sim)[1], 225U);
}

TEST_F(Combat, PassengersNeitherShootNorAreShotNorPushNorWalk) {
    sim.at_war = true;
    const RobotIndex passenger = add_robot(0, 0), enemy = add_robot(1, 0, 1);
    sim.unit_aboard[passenger] = 1;
    send(passenger, 50, 0);
    sim.unit_attack_target[enemy] = passenger;
    run(40 * TICKS_PER_SECOND);
    EXPECT_EQ(sim.unit_pos[passenger], at(0, 0));
    EXPECT_EQ(sim.unit_pos[enemy], at(1, 0));
    EXPECT_EQ(sim.unit_health[passenger] + sim.unit_health[enemy], 2 * UNIT_FULL_HEALTH);
    EXPECT_EQ(live_counts(sim)[0], 1U);
}

TEST_F(Combat, EveryKindOfBuildingCanBeHitFromEverySide) {
    for (const BuildingKind kind : BUILDING_KINDS) {
        for (i32 k = 0; k < 8; ++k) {
            sim = test::empty_world();
            const RobotIndex attacker = test::add_robot(sim, point_on_ring(at(0, 0), 50, k * TAU / 8));
            sim.unit_attack_building[attacker] = test::add_building(sim, kind, at(0, 0), 1);
            EXPECT_TRUE(test::run_until(sim, 60 * TICKS_PER_SECOND,
                                        [&] { return sim.unit_state[attacker] == UnitState::Fighting; }))
                << name_of(kind) << " from side " << k;
        }
    }
}

TEST_F(Combat, AnAttackerGetsAroundAWall) {
    std::vector<Obstacle> wall;
    for (f64 along = -120; along <= 120; along += 40) wall.push_back(rock(100, along, 26));
    // The last enemy leans against the wall, in a notch between two rocks.
    const struct {
        f64 east_m;
        bool is_building;
    } enemies[] = {{160, false}, {180, true}, {118.5, false}};
    for (const auto [east_m, is_building] : enemies) {
        sim = test::empty_world();
        sim.match_mode = true;
        const RobotIndex attacker = add_robot(0, 20);
        if (is_building)
            sim.unit_attack_building[attacker] = test::add_building(sim, BuildingKind::Reactor, at(east_m, 20), 1);
        else
            sim.unit_attack_target[attacker] = add_robot(east_m, 20, 1);
        set_obstacles(wall);
        EXPECT_TRUE(test::run_until(sim, 120 * TICKS_PER_SECOND, [&] {
            return sim.unit_state[attacker] == UnitState::Fighting;
        })) << east_m;
    }
}

TEST_F(Combat, BuildingsFallTogetherAndOtherTargetsStayTheSame) {
    for (i32 k = 0; k < 4; ++k) test::add_building(sim, BuildingKind::Reactor, at(200.0 * k, 0), k == 1 ? 0 : 1);
    sim.buildings[0].health = sim.buildings[2].health = 2 * SHOT_DAMAGE;
    sim.buildings[3].health = 1e6;
    std::vector<RobotIndex> attackers;
    for (i32 k = 0; k < 4; ++k) sim.unit_attack_building[attackers.emplace_back(add_robot(200.0 * k, 60))] = k;

    const log::Capture log;
    run(30 * TICKS_PER_SECOND);
    ASSERT_EQ(sim.buildings.size(), 2U);
    EXPECT_EQ(sim.obstacles.size(), 2U);
    EXPECT_TRUE(log.contains("БОЙ: уничтожено здание Reactor стороны 1"));
    for (i32 k = 0; k < 3; ++k) EXPECT_FALSE(sim.unit_attack_building[attackers[k]]) << k;
    EXPECT_EQ(sim.unit_attack_building[attackers[3]], 1);
    EXPECT_LT(sim.buildings[1].health, 1e6);
}

} // namespace
} // namespace vantrel::simulation
