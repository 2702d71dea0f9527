#include "ai_commander/war.h"
#include "scene.h"

#include <gtest/gtest.h>

namespace vantrel::ai_commander {
namespace {

const DVec3 ENEMY_BASE = at(0, 4'000);

// Eight colonies and 100 robots against one MainBase.
Scene grown_side() {
    Scene scene;
    scene.view.vantrel_built = 1'000;
    scene.view.resources = {};
    for (int i = 0; i < 8; ++i) scene.add_colony(at(800 * i));
    scene.add_robots(100, at(20));
    scene.add_building(BuildingKind::MainBase, ENEMY_BASE, 0);
    return scene;
}

TEST(War, IsDeclaredAfterTwoGoodAssessmentsAndFollowedByAStrike) {
    Scene scene = grown_side();
    EXPECT_FALSE(scene.await<cmd::DeclareWar>(700));
    EXPECT_EQ(scene.ai.war_confirmations, 1);
    ASSERT_TRUE(scene.await<cmd::DeclareWar>(3'000));
    EXPECT_EQ(scene.ai.war_confirmations, 2);

    scene.view.war_mode = true;
    const auto attack = scene.await<cmd::MatchAttackBuilding>(200).value();
    EXPECT_EQ(attack.building, 0);
    EXPECT_EQ(attack.ids.size(), 40u);
    EXPECT_FALSE(scene.await<cmd::MatchAttackBuilding>(3'800));

    scene.add_robots(1, ENEMY_BASE, UnitRole::Free, 0);
    scene.ai.strike_all = true;
    const auto next = scene.await<cmd::MatchAttack>(2'200).value();
    EXPECT_EQ(next.enemy, 100);
    EXPECT_EQ(next.ids.size(), 100u);
}

TEST(War, IsNotDeclaredByASideThatIsYoungSmallOrWeak) {
    void (*const handicaps[])(Scene&) = {
        [](Scene& s) { s.view.vantrel_built = 999; },
        [](Scene& s) { s.ai.colonies.pop_back(); },
        [](Scene& s) { s.add_robots(70, ENEMY_BASE, UnitRole::Free, 0); },
    };
    for (const auto& handicap : handicaps) {
        Scene scene = grown_side();
        handicap(scene);
        EXPECT_FALSE(scene.await<cmd::DeclareWar>(20'000)) << &handicap - handicaps;
    }
}

TEST(War, DoesNotKeepASideFromFoundingItsFirstColony) {
    Scene scene;
    scene.view.war_mode = true;
    scene.add_robots(1, at(0));
    scene.add_deposit(at(500));
    EXPECT_TRUE(scene.await<cmd::MatchOrder>(60));
}

TEST(War, StrengthFadesWithAgeDamageAndDarkness) {
    Scene scene;
    scene.add_robots(2, at(900));
    AiVisibleBuilding& base = scene.add_building(BuildingKind::MainBase, at(900), 0);
    base.health = 600;
    base.max_health = 1'200;
    base.powered = false;
    remember(scene.ai.memory, scene.view);
    scene.view.tick += 2'700;
    const auto [own, enemy] = war_strengths(scene.ai.memory, scene.view);
    EXPECT_FLOAT_EQ(own, 2 * 1.4f * 0.5f);
    EXPECT_FLOAT_EQ(enemy, 0.5f * 0.95f * 3.5f * 0.7f);
}

TEST(War, FreeRobotsGuardUntilAnEnemyIsKnownThenHalfAdvance) {
    Scene scene;
    scene.add_robots(4, at(20));
    EXPECT_FALSE(scene.run(strike_or_guard, at(0))) << "at peace";

    scene.view.war_mode = true;
    const auto guard = as<cmd::MatchOrder>(scene.run(strike_or_guard, at(0)));
    EXPECT_EQ(guard.ids.size(), 4u);
    EXPECT_NEAR(distance_m(guard.target, at(0)), 120, 0.01);
    EXPECT_FALSE(scene.run(strike_or_guard, at(0))) << "too soon";

    scene.view.tick += 300;
    scene.add_building(BuildingKind::Reactor, ENEMY_BASE, 0);
    scene.add_robots(1, at(-2'000), UnitRole::Free, 0);
    const auto advance = as<cmd::MatchOrder>(scene.run(strike_or_guard, at(0)));
    EXPECT_EQ(advance.ids, (RobotList{1, 3}));
    EXPECT_LT(distance_m(advance.target, at(-1'200)), 0.01);
}

} // namespace
} // namespace vantrel::ai_commander
