#include "ai_commander/colony/build_order.h"
#include "ai_commander/colony/manager.h"
#include "ai_commander/colony/upkeep.h"
#include "ai_commander/colony/work_orders.h"
#include "scene.h"

#include <gtest/gtest.h>

namespace vantrel::ai_commander {
namespace {

using enum BuildingKind;
using Kinds = std::vector<BuildingKind>;

const Kinds BASICS = {MainBase, Extractor, Reactor, Fabricator, RoboFactory, Warehouse};

Kinds basics_and(Kinds more) {
    more.insert(more.begin(), BASICS.begin(), BASICS.end());
    return more;
}

// A colony at the origin whose stores are a tenth full and whose workshops have a carrier.
Scene colony_of(const Kinds& kinds, u32 robots) {
    Scene scene;
    scene.view.power_balance = 300;
    scene.view.resources = {100, 30};
    scene.ai.staffing_tick = ~u64{0};
    scene.add_colony(at(0));
    scene.add_robots(robots, at(20));
    for (const BuildingKind kind : kinds) {
        AiVisibleBuilding& building = scene.add_building(kind);
        building.carriers = 1;
        if (kind == MainBase || kind == Warehouse) building.store_frac = 0.1f;
    }
    return scene;
}

TEST(BuildOrder, RulesWeighStoresPowerDepositsAndStock) {
    const struct {
        const char* name;
        Kinds kinds;
        u32 robots;
        void (*change)(Scene&);
        std::optional<BuildingKind> expected;
    } cases[] = {
        {"content", BASICS, 5, [](Scene&) {}, {}},
        {"a site comes first", {MainBase}, 5, [](Scene& s) { s.view.buildings[0].construction = 0.5f; }, {}},
        {"first workshop", {MainBase}, 2, [](Scene&) {}, Fabricator},
        {"stores full", {MainBase}, 1, [](Scene& s) { s.view.buildings[0].store_frac = 0.9f; }, Warehouse},
        {"one store has room", BASICS, 1, [](Scene& s) { s.view.buildings[0].store_frac = 0.95f; }, {}},
        {"stock near the brim", BASICS, 1, [](Scene& s) { s.view.resources.regolith = 215; }, Warehouse},
        {"dark warehouse", BASICS, 5, [](Scene& s) { s.view.buildings[5].powered = false; }, Reactor},
        {"dark extractor", BASICS, 5, [](Scene& s) { s.view.buildings[1].powered = false; }, {}},
        {"little power to spare", BASICS, 5, [](Scene& s) { s.view.power_balance = 219; }, Reactor},
        {"second deposit", BASICS, 10, [](Scene& s) { s.add_deposit(at(50), 60); }, Extractor},
        {"second deposit, few hands", BASICS, 9, [](Scene& s) { s.add_deposit(at(50), 60); }, {}},
        {"tapped deposit", BASICS, 10, [](Scene& s) { s.add_deposit(at(40), 60); }, {}},
        {"third workshop at 12", basics_and({Fabricator}), 12, [](Scene& s) { s.view.resources.regolith = 170; },
         Fabricator},
        {"not at 11", basics_and({Fabricator}), 11, [](Scene& s) { s.view.resources.regolith = 170; }, {}},
        {"metal to spare", BASICS, 8, [](Scene& s) { s.view.resources.metal = 201; }, RoboFactory},
        {"much of both", BASICS, 5,
         [](Scene& s) {
             s.view.resources = {151, 139};
         },
         Warehouse},
    };
    for (const auto& c : cases) {
        Scene scene = colony_of(c.kinds, 0);
        c.change(scene);
        EXPECT_EQ(build_order_rules(scene.view, scene.view.buildings, c.robots, 0, at(0)), c.expected) << c.name;
    }
}

TEST(BuildOrder, SequenceIsUnlockedByHeadCount) {
    const struct {
        Kinds kinds;
        u32 robots;
        u8 given_up;
        std::optional<BuildingKind> expected;
    } cases[] = {
        {{}, 1, 0, MainBase},
        {{MainBase}, 1, 0, Extractor},
        {{}, 1, u8(given_up_bit(Compressor) | given_up_bit(Sabatier)), Reactor},
        {BASICS, 7, 0, {}},
        {BASICS, 9, 0, Reactor},
        {basics_and({Reactor}), 9, 0, {}},
        {basics_and({Reactor, Fabricator, Warehouse, RoboFactory}), 18, 0, LandingPad},
    };
    for (const auto& c : cases)
        EXPECT_EQ(build_order_sequence(colony_of(c.kinds, 0).view.buildings, c.robots, c.given_up), c.expected)
            << &c - cases;
}

TEST(FirstColony, PrefersRegolithAndShunsIcePoorGroundAndTheEnemy) {
    Scene scene;
    scene.put_camera(at(0), SEARCH_ALTITUDE_M);
    scene.add_robots(1, at(0));
    scene.add_deposit(at(100), 500, DepositKind::Ice);
    scene.add_deposit(at(150), 80);
    scene.add_deposit(at(200)).buildable = false;
    scene.add_deposit(at(300), 500, DepositKind::Ore);
    scene.add_deposit(at(-500));
    scene.add_building(Reactor, at(-759), 0);
    scene.add_deposit(at(900));

    const auto order = as<cmd::MatchOrder>(scene.run(found_first_colony));
    EXPECT_EQ(scene.ai.colonies.at(0).deposit_centre, at(900));
    EXPECT_NEAR(distance_m(order.target, at(900)), 55, 7);
}

TEST(FirstColony, LooksAroundWhenNothingIsInSight) {
    Scene scene;
    EXPECT_EQ(scene.await<cmd::AiCameraLook>(60)->focus, scene.ai.home);
    for (const f64 ring_m : {2'000, 3'000, 4'000, 5'000, 6'000, 7'000, 2'000})
        EXPECT_NEAR(distance_m(scene.await<cmd::AiCameraLook>(60)->focus, scene.ai.home), ring_m, 0.1);
}

TEST(Development, RefusedSpotIsNotTriedAgain) {
    Scene scene = colony_of({MainBase, Extractor}, 1);
    scene.view.resources = {80, 120};
    scene.view.site_grid = {{at(30), true}, {at(50), false}, {at(120), true}, {at(60), true}, {at(84), true}};
    const auto first = scene.await<cmd::PlaceBuilding>(1).value();
    EXPECT_EQ(first.kind, Reactor);
    EXPECT_EQ(first.normal, at(60));
    EXPECT_LT(first.heading.x, -0.99) << "it faces the centre";

    scene.view.build_deny = {scene.view.tick - 1, "СЛИШКОМ КРУТО"};
    EXPECT_EQ(scene.await<cmd::PlaceBuilding>(1).value().normal, at(120));
    scene.decide();
    EXPECT_EQ(scene.ai.colonies[0].failures, 1u) << "one refusal counts once";
}

TEST(Development, SiteIsCancelledOnlyWhenItStopsGrowing) {
    Scene scene = colony_of({MainBase, Reactor}, 1);
    auto& progress = scene.view.buildings[1].construction = 0.0f;
    for (int step = 0; step < 3; ++step, *progress += 0.01f) EXPECT_FALSE(scene.await<cmd::RemoveBuilding>(1'700));
    EXPECT_EQ(scene.await<cmd::RemoveBuilding>(1'830).value().idx, 1);
}

TEST(Development, KeepsMetalForRobotsButNotFromTheFirstFactory) {
    Scene scene = colony_of({MainBase, Extractor, Reactor, Fabricator}, 1);
    scene.view.resources = {100, 60};
    EXPECT_EQ(as<cmd::PlaceBuilding>(scene.run(develop_colony)).kind, RoboFactory);
    scene.add_building(RoboFactory);
    scene.view.resources.metal = 89.9f;
    EXPECT_FALSE(is<cmd::PlaceBuilding>(scene.run(develop_colony)));
    scene.view.resources.metal = 90;
    EXPECT_EQ(as<cmd::PlaceBuilding>(scene.run(develop_colony)).kind, Warehouse);
}

TEST(Development, HopelessOrOccupiedSiteIsLeft) {
    Scene scene = colony_of({}, 2);
    scene.add_colony(at(2'000));
    scene.ai.colonies[0].failures = 7;
    const auto recall = as<cmd::MatchOrder>(scene.run(develop_colony));
    EXPECT_EQ(recall.target, at(2'000));
    EXPECT_EQ(recall.ids.size(), 2u);

    scene.add_building(Warehouse, at(2'259), 0);
    EXPECT_FALSE(scene.run(develop_colony));
    EXPECT_TRUE(scene.ai.colonies.empty());
    EXPECT_EQ(scene.ai.phase, AiPhase::Start);
}

TEST(Development, MainBaseWaitsForItsFounder) {
    Scene scene = colony_of({}, 0);
    scene.view.resources = STARTING_RESOURCES;
    scene.add_robots(1, at(56));
    EXPECT_EQ(as<cmd::MatchOrder>(scene.run(develop_colony)).target, at(0));
    EXPECT_FALSE(scene.run(develop_colony)) << "called only once in a while";
    scene.view.units[0].normal = at(54);
    EXPECT_EQ(as<cmd::PlaceBuilding>(scene.run(develop_colony)).normal, at(0));
}

TEST(WorkOrders, CarriersFollowSpareRegolithAndLeaveAHandOver) {
    const struct {
        f32 spare;
        u32 gatherers, hands, workshops, expected;
    } cases[] = {{200, 0, 1, 1, 1}, {-20, 0, 1, 1, 0}, {119, 3, 9, 1, 3}, {400, 0, 4, 2, 3}, {1e30f, 9, 99, 2, 40}};
    for (const auto& c : cases)
        EXPECT_EQ(wanted_carriers(c.spare, c.gatherers, c.hands, c.workshops), c.expected) << &c - cases;
}

TEST(WorkOrders, GatherersRotateOverThreeDepositsWhileThereIsRoom) {
    Scene scene = colony_of({MainBase}, 5);
    for (const f64 east : {90, 60, 200, 120, 150}) scene.add_deposit(at(east));
    for (const f64 east : {60, 90, 120, 60}) {
        const auto order = as<cmd::GatherAt>(scene.run(gather_order, at(0)));
        EXPECT_EQ(order.normal, at(east));
        EXPECT_EQ(order.ids, (RobotList{0, 1, 2}));
    }
    scene.view.resources.regolith = 190;
    scene.view.units[0].role = UnitRole::Gathering;
    EXPECT_FALSE(scene.run(gather_order, at(0)));
}

TEST(Upkeep, QueueGrowsWithSpareMetal) {
    const struct {
        u32 alive, wanted;
        f32 metal;
        u32 expected;
    } cases[] = {{3, 6, 25, 1},    {4, 6, 139, 0},    {10, 12, 330, 4},     {10, 12, 520, 10},   {12, 12, 259, 0},
                 {12, 12, 320, 4}, {12, 12, 440, 10}, {100, 18, 2'000, 13}, {100, 18, 1e30f, 16}};
    for (const auto& c : cases) EXPECT_EQ(queue_goal(c.alive, c.wanted, c.metal), c.expected) << &c - cases;
}

TEST(Upkeep, OrdersRobotsOnlyWithAFactoryAndFewIdle) {
    const auto orders = [](const Kinds& kinds, u32 idle) {
        Scene scene = colony_of(kinds, idle);
        scene.view.resources.metal = 300;
        return scene.run(upkeep).size();
    };
    EXPECT_EQ(orders(BASICS, 12), 1u);
    EXPECT_EQ(orders(BASICS, 13), 0u);
    EXPECT_EQ(orders({MainBase}, 1), 0u);
}

TEST(Upkeep, RescuesRobotsFromColoniesThatMakeNoMetal) {
    Scene scene = colony_of({}, 1);
    scene.view.resources = {39, 210};
    scene.ai.colonies[0].kinds_present = kind_bit(Fabricator);
    for (const f64 east : {2'999, -3'001}) {
        scene.add_colony(at(east));
        scene.add_robots(1, at(east));
    }
    const auto order = std::get<cmd::MatchOrder>(scene.run(upkeep).at(0));
    EXPECT_EQ(order.ids, RobotList{1});
    EXPECT_EQ(order.target, at(0));
    EXPECT_TRUE(scene.run(upkeep).empty());
}

} // namespace
} // namespace vantrel::ai_commander
