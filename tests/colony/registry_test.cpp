#include "colony/base.h"
#include "simulation/colony/power.h"
#include "simulation/colony/registry.h"
#include "simulation/world/buildings.h"

namespace vantrel::test {
namespace {

using namespace simulation;
using Registry = ColonyTest;
using Construction = ColonyTest;

TEST(Power, GoesByPriorityThenByOrderAndPassesOverWhatDoesNotFit) {
    const struct {
        std::vector<objects::PowerEntry> entries;
        std::vector<bool> powered;
    } cases[] = {
        {{}, {}},
        {{{500, 0, 0}, {0, 300, 25}, {0, 200, 10}, {0, 100, 30}}, {true, true, false, true}},
        {{{100, 0, 50}, {0, 150, 20}, {0, 50, 30}}, {true, false, true}},
        {{{0.3f, 0, 0}, {0, 0.1f, 1}, {0, 0.1f, 1}, {0, 0.1f, 1}}, {true, true, true, true}},
        {{{130, 0, 0}, {0, 120, 24}, {0, 120, 24}}, {true, true, false}},
        {{{100, 0, 0}, {0, 150, 40}, {0, 100, 10}}, {true, false, true}},
        {{{0, 0, 50}, {0, 1, 40}}, {true, false}},
    };
    for (const auto& c : cases) EXPECT_EQ(objects::share_power(c.entries), c.powered) << &c - cases;
}

TEST_F(Registry, AWarehouseIsAStoreOnlyWhileItsOwnSidePowersIt) {
    add(MainBase, 0, 0);
    add(Warehouse, 50, 0);
    const BuildingIndex second = add(Warehouse, 100, 0);
    add(Reactor, 0, 400, 1);
    place(Reactor, at(-50, 0));
    EXPECT_FALSE(sim.buildings[second].powered);
    EXPECT_EQ(player.derived.warehouse_capacity, 1000);

    const BuildingIndex reactor = add(Reactor, 0, 50);
    EXPECT_EQ(player.derived.warehouse_flags, (std::vector<u8>{0, 1, 1}));
    EXPECT_EQ(player.derived.e_produce, 600);
    EXPECT_EQ(player.derived.e_consume, 200);
    apply(cmd::RemoveBuilding{0, reactor});
    EXPECT_EQ(player.derived.warehouse_capacity, 1000);
}

TEST_F(Registry, TheFirstPadBringsOneHopperWhoseLegsAreKeptApart) {
    add(LandingPad, 0, 0);
    add(LandingPad, 60, 0);
    ASSERT_EQ(sim.hoppers.size(), 1u);
    EXPECT_EQ(sim.hoppers[0].pos, sim.buildings[0].normal);
    ASSERT_EQ(sim.obstacles.size(), 3u);
    EXPECT_EQ(sim.obstacles[2].owner, 0);
    ASSERT_EQ(sim.building_part_obstacles.size(), 6u);
    EXPECT_NEAR(distance_m(sim.building_part_obstacles[0].centre, at(0, 0)), 3.4 * 0.85 + 4.35, 1e-3);
}

TEST_F(Registry, AHandSetCapacityMakesWarehousesOfTheLastStores) {
    const std::vector<DVec3> places{at(0, 0), at(50, 0), at(100, 0), at(150, 0)};
    const std::pair<f32, std::vector<u8>> cases[] = {
        {2500, {0, 1, 1, 1}}, {0.0005f, {0, 0, 0, 0}}, {9000, {1, 1, 1, 1}}, {500, {0, 0, 0, 1}}};
    for (const auto& [capacity, flags] : cases) {
        apply(cmd::SetWarehouses{0, places, capacity});
        EXPECT_EQ(player.derived.warehouse_flags, flags);
    }
}

TEST_F(Registry, SettingsKeepTheirLimitsAndTheirKinds) {
    const BuildingIndex extractor = add(Extractor, 0, 0), factory = add(RoboFactory, 50, 0);
    const auto carriers_after = [&](const WorldCommand& command) {
        return apply(command), sim.buildings[extractor].carriers;
    };
    EXPECT_EQ(carriers_after(cmd::SetBuildingCarriers{1, extractor, 9}), 4u);
    EXPECT_EQ(carriers_after(cmd::SetBuildingCarriers{0, extractor, 50}), 20u);
    EXPECT_EQ(carriers_after(cmd::AdjustBuildingCarriers{0, extractor, INT32_MAX}), 12u);
    EXPECT_EQ(carriers_after(cmd::AdjustBuildingCarriers{0, extractor, -50}), 0u);
    apply(cmd::SetBuildingEnabled{0, extractor, false});
    EXPECT_TRUE(sim.buildings[extractor].enabled);

    apply(cmd::SetBuildingRally{0, factory, at(90, 40) * 2.0});
    EXPECT_LT(distance_m(player.derived.factory_rallies[0], at(90, 40)), 1e-3);
    apply(cmd::SetBuildingRally{0, factory, std::nullopt});
    EXPECT_LT(distance_m(player.derived.factory_gates[0], at(50 + 9 + 2, 0)), 1e-3);
    EXPECT_LT(distance_m(player.derived.factory_rallies[0], at(50 + 9 + 12, 0)), 1e-3);
}

TEST_F(Construction, TakesItsBuildTimeFromTheBuildersArrivalAndFoundsAColony) {
    const RobotIndex builder = add_robot(sim, at(80, 0)), distant = add_robot(sim, at(0, 1050));
    place(MainBase, at(0, 0));
    ASSERT_TRUE(run_until(sim, 900, [&] { return sim.buildings[0].progress > 0; }));
    EXPECT_NEAR(distance_m(sim.unit_pos[builder], at(0, 0)), 9 + 4.5, 0.5);

    const u64 arrival = sim.tick;
    ASSERT_TRUE(run_until(sim, 900, [&] { return is_operational(sim.buildings[0]); }));
    EXPECT_NEAR(f64(sim.tick - arrival), 12 * 30, 2);
    EXPECT_FALSE(sim.unit_build_site[builder]);
    EXPECT_EQ(sim.unit_colony[builder], 1u);
    EXPECT_EQ(sim.unit_colony[distant], 0u);
}

TEST_F(Construction, TakesTheNearestIdleRobotThatMayWorkThere) {
    add_colony(0, 0);
    const DepositIndex deposit = add_deposit(sim, at(0, 150));
    const auto robot_at = [&](f64 metres) { return add_robot(sim, at(100 + metres, 0)); };
    apply(cmd::Gather{0, {robot_at(15)}, deposit});
    sim.unit_avatar[robot_at(20)] = true;
    sim.unit_aboard[robot_at(25)] = true;
    sim.unit_busy_until[robot_at(30)] = 100;
    sim.unit_colony[robot_at(61)] = sim.buildings[add_colony(3000, 0)].colony;
    const RobotIndex idle = robot_at(90);
    robot_at(120);
    player.resources.regolith += 120; // still full after paying, so nobody goes digging

    place(Reactor, at(100, 0));
    run_ticks(sim, 1);
    EXPECT_EQ(sim.unit_build_site[idle], 0);
    EXPECT_EQ(count_held(hold::Site), 1u);
}

TEST_F(Construction, ANeighbourBuildsWhereNobodyOfTheColonyCanCome) {
    enum Own : u8 { Nobody, NobodyAndTheNeighbourIsHired, Builds, Digs, FlewAway };
    const std::pair<Own, bool> cases[] = {
        {Nobody, true}, {NobodyAndTheNeighbourIsHired, true}, {Builds, false}, {Digs, false}, {FlewAway, true}};
    for (const auto& [own, neighbour_comes] : cases) {
        sim = empty_world();
        add_colony(0, 0);
        add_colony(1600, 0);
        player.resources = {.metal = 1000, .regolith = 1000};
        const RobotIndex neighbour = add_robot(sim, at(1640, 0));
        sim.unit_colony[neighbour] = 2;
        if (own == NobodyAndTheNeighbourIsHired) {
            add(Reactor, 1600, 60);
            apply(cmd::SetBuildingCarriers{0, add(Fabricator, 1660, 0), 1});
            player.resources.regolith = 0;
            run_ticks(sim, 10);
            ASSERT_TRUE(is_idle_crew(sim, neighbour));
            player.resources.regolith = objects::spec(*sim.specs, Reactor).regolith; // all of it is spent on the site
        } else if (own != Nobody) {
            sim.unit_colony[add_robot(sim, own == FlewAway ? at(0, 5000) : at(0, 50))] = 1;
        }
        if (own == Builds) {
            place(Warehouse, at(0, 100));
            run_ticks(sim, 1);
        }
        if (own == Digs) apply(cmd::Gather{0, {1}, add_deposit(sim, at(0, 150))});
        place(Reactor, at(60, 0));
        run_ticks(sim, 1);
        EXPECT_EQ(bool{sim.unit_build_site[neighbour]}, neighbour_comes) << int{own};
    }
}

// Between a wall and a stone a robot swings to and fro, far enough to count as headway.
TEST_F(Construction, BuildersAndCarriersGetOutOfAPocketOnTheirWay) {
    for (const bool builds : {true, false}) {
        for (f64 north_m = 2.5; north_m < 5; north_m += 0.25) {
            sim = empty_world();
            const DVec3 stone = at(std::sqrt(square(7.8) - square(north_m)), north_m);
            sim.start_obstacles = {{.centre = at(0, 0), .radius = angle_of_metres(7)},
                                   {.centre = stone, .radius = angle_of_metres(0.5)}};
            const RobotIndex unit = add_robot(sim, at(8.8, north_m - 1.5));
            if (builds) {
                place(MainBase, at(-80, 3));
            } else {
                add(MainBase, -80, -6);
                player.resources.regolith = 0;
                sim.unit_deposit[unit] = add_deposit(sim, at(100, 0));
                sim.unit_load[unit] = 40;
            }
            EXPECT_TRUE(run_until(sim, 1800, [&] { return is_within(sim.unit_pos[unit], at(-80, 0), 40); }))
                << builds << " " << north_m;
        }
    }
}

// The way straight to the site ends in the corner between an HQ and the ship. It is too deep for a step aside.
TEST_F(Construction, ABuilderWalksRoundWhatIsTooWideForADetour) {
    sim.start_obstacles = {{.centre = at(0, 0), .radius = angle_of_metres(9)},
                           {.centre = at(-16, 19), .radius = angle_of_metres(18.8)}};
    add_robot(sim, at(21, 26));
    place(MainBase, at(-35, 3));
    EXPECT_TRUE(run_until(sim, 3600, [&] { return is_operational(sim.buildings[0]); }));
}

TEST_F(Construction, ABuilderKeepsItsSiteWhenAnEarlierOneIsGivenUp) {
    add(MainBase, 0, 0);
    const RobotIndex first = add_robot(sim, at(100, 30)), second = add_robot(sim, at(-100, 30));
    place(Fabricator, at(100, 0));
    place(Warehouse, at(-100, 0));
    run_ticks(sim, 30);
    apply(cmd::RemoveBuilding{0, 1});
    EXPECT_FALSE(sim.unit_build_site[first]);
    EXPECT_EQ(sim.unit_build_site[second], 0);
}

} // namespace
} // namespace vantrel::test
