#include "simulation/logistics/logistics.h"
#include "simulation/logistics/store_choice.h"
#include "support/world.h"

#include <gtest/gtest.h>

namespace vantrel::test {
namespace {

using namespace simulation;
using enum BuildingKind;

// Stores 0 and 1 are home to the robot; 2 and 3 belong to other colonies, 600 and 800 m away.
struct StoreChoice : testing::Test {
    Simulation sim = empty_world();
    RobotIndex unit = add_robot(sim, at(0, 0));

    StoreChoice() {
        add_building(sim, MainBase, at(50, 0));
        add_building(sim, Warehouse, at(-80, 0));
        add_building(sim, MainBase, at(0, 600));
        add_building(sim, MainBase, at(0, -800));
        sim.sides[0].derived.warehouse_colonies = {1, 1, 2, 3};
        sim.unit_colony[unit] = 1;
    }
    void fill(StoreIndex store, Good good) {
        stock_of(sim.sides[0].resources, good) += put_into_store(sim, 0, store, good, 5000);
    }
    void crowd(StoreIndex store, u16 waiting) {
        for (const u32 port : store_ports(sim, 0, store).facing(true)) sim.port_waiting[port] = waiting;
    }
    StoreIndex chosen(Good good, decltype(choose_load_port) choose = choose_unload_port) {
        StoreSurvey survey;
        survey_stores(sim, 0, survey);
        return store_of_port(sim, 0, choose(sim, survey, unit, good));
    }
};

TEST_F(StoreChoice, WeighsTheWayAgainstTheQueue) {
    crowd(0, 1);
    EXPECT_EQ(chosen(Good::Metal), 0);
    sim.port_busy[1] = true;
    EXPECT_EQ(chosen(Good::Metal), 1);
}

TEST_F(StoreChoice, StraysFromACrowdedHomeButNotFar) {
    crowd(0, 4);
    crowd(1, 3);
    EXPECT_EQ(chosen(Good::Metal), 1);
    crowd(1, 4);
    EXPECT_EQ(chosen(Good::Metal), 2);
    crowd(2, 4);
    EXPECT_EQ(chosen(Good::Metal), 0);
}

TEST_F(StoreChoice, ADelivererBoundForAnotherColonyDoesNotTurnBackWhenHomeHasRoomAgain) {
    for (const StoreIndex at_home : {0, 1}) put_into_store(sim, 0, at_home, Good::Metal, 5000);
    sim.unit_deposit[unit] = add_deposit(sim, at(0, 100));
    sim.unit_load[unit] = FULL_LOAD;
    sim.unit_load_kind[unit] = LoadKind::StoreMetal;
    const auto bound_for = [&] {
        update_logistics(sim);
        return store_of_port(sim, 0, sim.endpoint[unit]);
    };
    EXPECT_EQ(bound_for(), 2);
    take_from_store(sim, 0, 0, Good::Metal, 100);
    EXPECT_EQ(bound_for(), 2);
    put_into_store(sim, 0, 2, Good::Metal, 5000);
    EXPECT_EQ(bound_for(), 0);
}

TEST_F(StoreChoice, PassesFullStoresForEachGoodByItself) {
    for (const Good good : ALL_GOODS) {
        for (i32 store = 0; store < 4; ++store) {
            EXPECT_EQ(chosen(good), store);
            put_into_store(sim, 0, store, good, 5000);
        }
        stock_of(sim.sides[0].resources, good) = side_capacity(sim.sides[0], good);
        EXPECT_FALSE(chosen(good));
    }
}

TEST_F(StoreChoice, FetchesWhereTheGoodsAre) {
    EXPECT_FALSE(chosen(Good::Water, choose_load_port));
    fill(3, Good::Water);
    fill(3, Good::Regolith);
    EXPECT_EQ(chosen(Good::Water, choose_load_port), 3);
    EXPECT_FALSE(chosen(Good::Regolith, choose_load_port));
    fill(1, Good::Water);
    EXPECT_EQ(chosen(Good::Water, choose_load_port), 1);
}

TEST_F(StoreChoice, StoresMoveOnlyWhatFitsOrIsThere) {
    EXPECT_EQ(put_into_store(sim, 0, 0, Good::Metal, 200), 200);
    EXPECT_EQ(put_into_store(sim, 0, 0, Good::Metal, 100), 50);
    EXPECT_EQ(put_into_store(sim, 0, 1, Good::Regolith, 10), 10);
    EXPECT_EQ(take_from_store(sim, 0, 1, Good::Regolith, 40), 10);
    EXPECT_EQ(take_from_store(sim, 0, 9, Good::Regolith, 40), 40);
}

struct BusyPort : testing::TestWithParam<BuildingKind> {};

TEST_P(BusyPort, QueueDrainsAndEveryLoadArrives) {
    Simulation sim = empty_world();
    add_building(sim, Reactor, at(0, 200));
    add_building(sim, GetParam(), at(0, 0));
    sim.sides[0].resources.regolith = 0;
    const DepositIndex spent = add_deposit(sim, at(150, 0), DepositKind::Regolith, 0);
    for (const RobotIndex unit : add_robots(sim, 30, at(60, 0))) {
        sim.unit_deposit[unit] = spent;
        sim.unit_load[unit] = 5;
    }
    const u64 ticks_per_robot = GetParam() == Warehouse ? 120 : 300;
    EXPECT_TRUE(run_until(sim, 30 * ticks_per_robot, [&] { return sim.sides[0].resources.regolith == 150; }))
        << sim.sides[0].resources.regolith;
    EXPECT_EQ(sim.gave_up_count[0], 0u);
}

INSTANTIATE_TEST_SUITE_P(Stores, BusyPort, testing::Values(MainBase, Warehouse));

struct BlockedDoor : testing::Test {
    Simulation sim = empty_world();

    BlockedDoor() { add_building(sim, MainBase, at(0, 0)); }

    bool takes_a_delivery() {
        sim.sides[0].resources.regolith = 0;
        const RobotIndex unit = add_robot(sim, at(0, 40));
        sim.unit_deposit[unit] = add_deposit(sim, at(0, 150));
        sim.unit_load[unit] = FULL_LOAD;
        return run_until(sim, 1000, [&] { return sim.sides[0].resources.regolith == FULL_LOAD; });
    }
};

TEST_F(BlockedDoor, IsServedWithTheQueuesPlaceTaken) {
    add_building(sim, Reactor, at(-21.5, 0));
    EXPECT_TRUE(takes_a_delivery());
}

TEST_F(BlockedDoor, IsServedWithARockOnTheSill) {
    sim.obstacles.push_back({.centre = port_approach_point(sim.ports[1]), .radius = angle_of_metres(1)});
    EXPECT_TRUE(takes_a_delivery());
}

// A rock lies on either side of the lane, where he steps aside.
TEST_F(BlockedDoor, WhoCannotStepAsideKeepsWhatHeHasFetched) {
    add_building(sim, Reactor, at(0, 200));
    apply_command(sim, cmd::SetBuildingCarriers{0, add_building(sim, Fabricator, at(90, 0)), 2});
    const BuildingIndex factory = add_building(sim, RoboFactory, at(-90, 0));
    FactionState& faction = sim.sides[0];
    faction.resources.metal = 200;
    for (const f64 across_m : {-6, 6}) {
        const Port& port = sim.ports[0];
        sim.obstacles.push_back(
            {.centre = port_point(port, port.radius + PORT_ENTRANCE_M + 1.5, across_m), .radius = angle_of_metres(4)});
    }
    add_robots(sim, 2, at(35, 30));
    apply_command(sim, cmd::QueueVantrel{0, sim.buildings[factory].normal, at(-130, 0)});
    EXPECT_TRUE(run_until(sim, 6000, [&] { return faction.factory_metal > 0; }));
}

TEST_F(BlockedDoor, IsServedWhenTheRobotIsKeptJustOffTheHeadOfTheQueue) {
    const DVec3 head = port_point(sim.ports[1], sim.ports[1].radius + PORT_FIRST_SPOT_M, 0);
    sim.obstacles.push_back({.centre = head, .radius = angle_of_metres(0.1)});
    EXPECT_TRUE(takes_a_delivery());
}

TEST(FullStore, RobotWaitsAMinuteAndThenGivesUpItsLoad) {
    Simulation sim = empty_world();
    add_building(sim, MainBase, at(0, 0));
    add_building(sim, MainBase, at(0, 300)); // has room, but adds none to the side's stock
    const RobotIndex unit = add_robot(sim, at(-40, 0));
    sim.unit_deposit[unit] = add_deposit(sim, at(-150, 0));
    sim.unit_gathering[unit] = true;
    sim.unit_load[unit] = FULL_LOAD;

    run_ticks(sim, 1790);
    EXPECT_EQ(sim.unit_activity[unit], Activity::WarehouseFull);
    EXPECT_LT(distance_m(sim.unit_pos[unit], at(-17, 11.9)), 1);
    run_ticks(sim, 20);
    EXPECT_EQ(sim.unit_load[unit], 0);
    EXPECT_FALSE(sim.unit_deposit[unit]);
    EXPECT_EQ(sim.sides[0].resources.regolith, 230);
}

TEST(FullStore, WhoGivesUpHisLoadFarFromHisMainBaseWalksHome) {
    Simulation sim = empty_world();
    add_building(sim, MainBase, at(0, 0));
    const RobotIndex unit = add_robot(sim, at(1100, 0));
    sim.load_wait_ticks[unit] = 1799;
    sim.unit_deposit[unit] = add_deposit(sim, at(1200, 0));
    sim.unit_load[unit] = FULL_LOAD;
    sim.unit_has_load[unit] = true;
    EXPECT_TRUE(run_until(sim, 15'000, [&] { return is_within(sim.unit_pos[unit], at(0, 0), 100); }));
    EXPECT_EQ(sim.unit_load[unit], 0);
}

} // namespace
} // namespace vantrel::test
