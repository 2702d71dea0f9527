#include "colony/base.h"
#include "simulation/colony/economy.h"
#include "simulation/colony/staffing.h"
#include "simulation/gathering/gather.h"
#include "simulation/sites/deposits.h"
#include "simulation/world/unit_task.h"

#include <algorithm>
#include <numeric>

namespace vantrel::test {
namespace {

using namespace simulation;

class Gathering : public ColonyTest {
protected:
    Gathering() { player.resources = {}; }

    u32 robots_on(DepositIndex deposit) const { return u32(std::ranges::count(sim.unit_deposit, deposit)); }

    // Everything that has left the deposits.
    f64 goods() const {
        const auto sum = [](const std::vector<f32>& amounts) {
            return std::accumulate(amounts.begin(), amounts.end(), 0.0);
        };
        f64 total = f64(player.resources.regolith) + player.resources.metal + player.resources.water;
        for (const BuildingIndex extractor : player.derived.extractor_buildings)
            total += sim.buildings[extractor].stores[MAIN_OUTPUT];
        return total + sum(sim.unit_load) + sum(player.workshop_regolith) + sum(player.workshop_metal);
    }

    // Steps, and returns how much was taken from the deposits meanwhile.
    f64 run_and_measure_yield(u64 ticks) {
        f64 yield = 0;
        for (u64 tick = 0; tick < ticks; ++tick) {
            for (const Deposit& deposit : sim.deposits) yield += amount_now(sim, deposit);
            run_ticks(sim, 1);
            for (const Deposit& deposit : sim.deposits) yield -= deposit.amount;
        }
        return yield;
    }
};

TEST_F(Gathering, TheMainBaseFillsTo230AndStaysFull) {
    add_colony(0, 0);
    apply(cmd::Gather{0, add_robots(sim, 4, at(-30, 0)), add_deposit(sim, at(-70, 0))});
    ASSERT_TRUE(run_until(sim, 4000, [&] { return player.resources.regolith >= 230; }));
    for (int tick = 0; tick < 4000; ++tick) {
        run_ticks(sim, 1);
        ASSERT_EQ(player.resources.regolith, 230);
        ASSERT_EQ(sim.buildings[0].stores[STORED_REGOLITH], 230);
    }
}

TEST_F(Gathering, NothingIsLostOrMadeBetweenDepositAndStore) {
    add_colony(0, 0);
    add(Reactor, 0, 50);
    add(Warehouse, 0, -50);
    add(Fabricator, 60, 0);
    apply(cmd::SetBuildingCarriers{0, 3, 2});
    add_deposit(sim, at(-70, 40), DepositKind::Ore, 300);
    add_deposit(sim, at(-70, -40), DepositKind::Regolith, 300);
    add(Extractor, -70, -40);
    apply(cmd::Gather{0, add_robots(sim, 2, at(-30, 20)), add_deposit(sim, at(-50, 90), DepositKind::Ice, 200)});
    add_robots(sim, 12, at(-30, -20));

    const f64 yield = run_and_measure_yield(7000);
    EXPECT_NEAR(goods(), yield, 0.1);
    EXPECT_GT(player.resources.metal, 100);
    EXPECT_GT(player.resources.water, 200);
    EXPECT_NEAR(sim.buildings[0].stores[STORED_REGOLITH] + sim.buildings[2].stores[STORED_REGOLITH],
                player.resources.regolith, 0.01);
}

TEST_F(Gathering, ALoadKeepsItsKindWhenItsRobotIsSentElsewhere) {
    add_colony(0, 0);
    const RobotIndex unit = add_robot(sim, at(-60, 0));
    sim.unit_load_kind[unit] = LoadKind::WorkshopMetal; // left over from an earlier job
    apply(cmd::Gather{0, {unit}, add_deposit(sim, at(-60, 0))});
    run_ticks(sim, 20);
    apply(cmd::Gather{0, {unit}, add_deposit(sim, at(-60, 40), DepositKind::Ice)});
    run_ticks(sim, 60);
    EXPECT_EQ(player.resources.regolith, 0) << "it has to be carried there";
    ASSERT_TRUE(run_until(sim, 3000, [&] { return player.resources.water > 0; }));
    EXPECT_NEAR(player.resources.regolith, 10, 0.01);
    EXPECT_NEAR(player.resources.water, 40, 0.01);
    EXPECT_EQ(player.resources.metal, 0);
}

TEST_F(Gathering, ARobotSentAwayFromAFullStoreDropsItsLoadAndGoes) {
    add_colony(0, 0);
    player.resources.regolith = 230;
    const RobotIndex unit = add_robot(sim, at(-60, 0));
    apply(cmd::Gather{0, {unit}, add_deposit(sim, at(-60, 0))});
    ASSERT_TRUE(run_until(sim, 300, [&] { return sim.port_hold[unit] != 0; }));
    apply(cmd::Gather{0, {unit}, add_deposit(sim, at(-60, 40), DepositKind::Ice)});
    EXPECT_TRUE(run_until(sim, 1200, [&] { return player.resources.water > 0; }));
}

TEST_F(Gathering, ACrowdAtOneMainBaseKeepsDelivering) {
    add_colony(0, 0);
    const DepositIndex spent = add_deposit(sim, at(150, 0), DepositKind::Regolith, 0);
    for (const RobotIndex unit : add_robots(sim, 150, at(70, 0))) {
        sim.unit_deposit[unit] = spent;
        sim.unit_load[unit] = 1;
    }
    EXPECT_TRUE(run_until(sim, 6000, [&] { return player.resources.regolith >= 20; })) << player.resources.regolith;
}

TEST_F(Gathering, AnExtractorEndsDiggingAndKeepsAsManyHaulersAsItAsksFor) {
    add_colony(0, 0);
    player.resources.metal = 40;
    const DepositIndex deposit = add_deposit(sim, at(-90, 0));
    const std::vector<RobotIndex> robots = add_robots(sim, 8, at(-50, 20));
    run_ticks(sim, 1);
    EXPECT_EQ(robots_on(deposit), 8u);

    place(Extractor, at(-90, 0));
    run_ticks(sim, 31);
    EXPECT_EQ(robots_on(deposit), 0u);
    apply(cmd::Gather{0, robots, deposit});
    EXPECT_TRUE(lines.contains("залежь #0 занята экстрактором — ручной сбор запрещён"));
    ASSERT_TRUE(run_until(sim, 1500, [&] { return robots_on(deposit) == 4; }));
    EXPECT_GE(mined_per_s(sim, 1), 4);

    ASSERT_TRUE(run_until(sim, 1500, [&] { return count_held(hold::Load) > 0; }));
    const f32 expected = player.resources.regolith + 40;
    apply(cmd::SetBuildingCarriers{0, 1, 0});
    ASSERT_TRUE(run_until(sim, 1500, [&] { return robots_on(deposit) == 0; }));
    EXPECT_NEAR(player.resources.regolith, expected, 0.01);
    take_from_deposit(sim, deposit, 1e9f);
    run_ticks(sim, 1);
    EXPECT_NEAR(run_and_measure_yield(300), 8, 0.01);
    EXPECT_FLOAT_EQ(mined_per_s(sim, 1), 0.8f);
}

TEST_F(Gathering, WhomAPlayerWalkedToAnIceMineWorkThere) {
    add_colony(0, 0);
    player.resources.regolith = 230; // as much as fits, which is no reason to leave the ice
    const DepositIndex ice = add_deposit(sim, at(-90, 0), DepositKind::Ice);
    add(Extractor, -90, 0);
    const std::vector<RobotIndex> settlers = add_robots(sim, 3, at(-60, 60));
    const RobotIndex outpost = add_robot(sim, at(-600, 0));
    apply(cmd::MatchOrder{.ids = settlers, .target = at(-60, 40)});
    apply(cmd::MatchOrder{.ids = {outpost}, .target = at(-620, 0)});
    EXPECT_TRUE(run_until(sim, 900, [&] { return robots_on(ice) == 3; }));
    EXPECT_TRUE(run_until(sim, 3000, [&] { return player.resources.water > 100; }));
    EXPECT_FALSE(sim.unit_deposit[outpost]);
}

TEST_F(Gathering, TwoExtractorsOnOneDepositDoNotTakeEachOthersHaulers) {
    add_colony(0, 0);
    add(Reactor, 0, 50);
    add_deposit(sim, at(-70, 0));
    apply(cmd::SetBuildingCarriers{0, add(Extractor, -70, -14), 4});
    apply(cmd::SetBuildingCarriers{0, add(Extractor, -70, 14), 5});
    add_robots(sim, 5, at(-40, 20));
    player.resources.regolith = 0;
    EXPECT_TRUE(run_until(sim, 9000, [&] { return player.resources.regolith > 180; })) << player.resources.regolith;
}

TEST_F(Gathering, HaulersWaitingForAnExtractorDoNotHoldEachOtherUp) {
    add_colony(0, 0);
    add_deposit(sim, at(-70, 0), DepositKind::Regolith, 50'000);
    apply(cmd::SetBuildingCarriers{0, add(Extractor, -70, 0), 12});
    add_robots(sim, 12, at(-40, 20));
    while (sim.tick < 9000) {
        player.resources.regolith = 0;
        run_ticks(sim, 1);
        for (u32 unit = 0; unit < unit_count(sim); ++unit)
            ASSERT_TRUE(!sim.exiting[unit] || sim.tick - sim.unit_trip_tick[unit] < 400) << sim.tick;
    }
}

TEST_F(Gathering, TheOnlyRobotSuppliesItsWorkshopAlsoWhileSelected) {
    add_colony(0, 0);
    add(Reactor, 0, 60);
    apply(cmd::SetBuildingCarriers{0, add(Fabricator, 60, 0), 4});
    const DepositIndex deposit = add_deposit(sim, at(-70, 0));
    apply(cmd::Select{{add_robot(sim, at(40, 20))}});
    EXPECT_TRUE(run_until(sim, 3000, [&] { return player.resources.regolith >= 40; }));

    add(Extractor, -70, 0);
    player.resources.regolith = 0;
    simulation::reset_unit_task(sim, 0);
    EXPECT_TRUE(run_until(sim, 3000, [&] { return robots_on(deposit) == 1; }));
}

// With or without an Extractor, a Warehouse that raises the stores' capacity, and a larger colony elsewhere.
TEST_F(Gathering, OneRobotKeepsAColonyAtWork) {
    for (int scene = 0; scene < 8; ++scene) {
        const bool extractor = scene & 1, warehouse = scene & 2, abroad = scene & 4;
        sim = empty_world();
        const BuildingIndex base = add_colony(0, 0);
        add(Reactor, 0, 60);
        const BuildingIndex workshop = add(Fabricator, 60, 0);
        add_deposit(sim, at(-70, 0), DepositKind::Regolith, 5000);
        if (extractor) add(Extractor, -70, 0);
        if (warehouse) add(Warehouse, 0, -60);
        if (abroad) {
            add_colony(1500, 0);
            add(Reactor, 1500, 60);
            apply(cmd::SetBuildingCarriers{0, add(Fabricator, 1560, 0), 4});
            for (const RobotIndex unit : add_robots(sim, 12, at(1540, 30))) sim.unit_colony[unit] = 2;
        }
        apply(cmd::SetBuildingCarriers{0, workshop, 4});
        player.resources = {.regolith = 100};
        const RobotIndex unit = add_robot(sim, at(40, 20));
        sim.unit_colony[unit] = sim.buildings[base].colony;
        apply(cmd::Select{{unit}});
        apply(cmd::Move{at(45, 40)}); // and once it is there, the workshop takes it on
        EXPECT_TRUE(run_until(sim, 27'000, [&] { return player.resources.metal >= 120; }))
            << scene << ": " << player.resources.metal;
    }
}

TEST_F(Gathering, AWorkshopHandWhomADeliveryTookAbroadComesBackToDig) {
    add_colony(0, 0);
    add_colony(700, 0);
    add(Reactor, 0, 60);
    apply(cmd::SetBuildingCarriers{0, add(Fabricator, 60, 0), 1});
    add_deposit(sim, at(-70, 0));
    const RobotIndex unit = add_robot(sim, at(650, 0));
    sim.unit_colony[unit] = 1;
    sim.unit_workshop_slot[unit] = 0;
    EXPECT_TRUE(run_until(sim, 6000, [&] { return player.resources.regolith > 0; }));
}

TEST_F(Gathering, APlayersRobotsStayInTheirColonyAndACommandersRoam) {
    sim.side1_economy = true;
    sim.sides[1].resources = {};
    std::vector<DepositIndex> home, away;
    for (const Side side : BOTH_SIDES) {
        const f64 north_m = side * 5000.0;
        add_colony(0, north_m, side);
        add_robots(sim, 20, at(40, north_m), side);
        home.push_back(add_deposit(sim, at(390, north_m)));
        away.push_back(add_deposit(sim, at(410, north_m + 60)));
        add_deposit(sim, at(100, north_m), DepositKind::Regolith, 40);
        add_deposit(sim, at(-100, north_m), DepositKind::Ice);
        auto_gather(sim, side);
    }
    EXPECT_EQ(robots_on(home[0]), 8u);
    EXPECT_EQ(robots_on(away[0]), 0u);
    EXPECT_EQ(robots_on(home[1]), 8u);
    EXPECT_EQ(robots_on(away[1]), 8u);
    EXPECT_EQ(count_held(hold::Deposit), 24u);
}

TEST_F(Gathering, OnlyRobotsThatWentByThemselvesAreCalledBack) {
    add_colony(0, 0);
    const DepositIndex distant = add_deposit(sim, at(900, 0));
    const std::vector<RobotIndex> robots = add_robots(sim, 2, at(40, 0));
    gather(sim, 0, {&robots[0], 1}, distant, false);
    gather(sim, 0, {&robots[1], 1}, distant, true);
    run_ticks(sim, 150);
    EXPECT_EQ(robots_on(distant), 2u);
    run_ticks(sim, 1);
    EXPECT_FALSE(sim.unit_deposit[robots[0]]);
    EXPECT_EQ(sim.unit_deposit[robots[1]], distant);
}

TEST_F(Gathering, ADepositInUseOutlivesItsListAndAWorkedOneRefills) {
    sim.deposit_seed = 42;
    const Deposit known = generate_deposits(sim, at(0, 0), 1000).back();
    const RobotIndex unit = add_robot(sim, at(0, 0));
    apply(cmd::GatherAt{0, {unit}, known.cell, point_on_ring(known.normal, known.radius_m + 1, 0)});
    EXPECT_TRUE(sim.deposits.empty());
    apply(cmd::GatherAt{0, {unit}, known.cell, known.normal});
    take_from_deposit(sim, sim.unit_deposit[unit], 1e9f);

    for (const DVec3 focus : {at(50'000, 0), at(0, 0)}) {
        apply(cmd::RegenDeposits{focus, 3000});
        ASSERT_EQ(sim.deposits.at(sim.unit_deposit[unit]).cell, known.cell);
        EXPECT_EQ(sim.deposits[sim.unit_deposit[unit]].amount, 0);
    }
    EXPECT_EQ(std::ranges::count(sim.deposits, known.cell, &Deposit::cell), 1);

    sim.tick += 300;
    EXPECT_NEAR(amount_now(sim, known), 8, 0.001);
    sim.tick += u64(37.5 * known.max);
    sync_deposit_amounts(sim);
    EXPECT_TRUE(sim.deposit_changes.empty());
}

using IdleRobots = ColonyTest;

TEST_F(IdleRobots, ParkOnRingsAndTwentyFourOfACommandersStandGuardInAWar) {
    sim.side1_economy = sim.at_war = true;
    add_colony(0, 0);
    add_colony(3000, 0, 1);
    const std::vector<RobotIndex> own = add_robots(sim, 6, at(30, 0));
    add_robots(sim, 30, at(3040, 0), 1);
    run_ticks(sim, 2400);
    for (const RobotIndex unit : own)
        EXPECT_NEAR(distance_m(sim.unit_pos[unit], at(0, 0)), 55 + 20 * (unit.value % 3), 12);
    EXPECT_EQ(count_held(hold::Guard), 24u);
}

TEST_F(IdleRobots, WhomAPlayerFlewOutBuildThereAndStay) {
    add_colony(0, 0);
    add(Reactor, 0, 60);
    add(Warehouse, 0, -60);
    add(LandingPad, 120, 0);
    const BuildingIndex plant = add(FuelPlant, 60, 0);
    add_deposit(sim, at(5600, 200), DepositKind::Regolith, 5000);
    player.resources = {.metal = 1000, .regolith = 500};
    const RobotIndex at_home = add_robot(sim, at(0, 100));
    const std::vector<RobotIndex> settlers = add_robots(sim, 5, at(5600, 0));
    sim.unit_colony.assign(unit_count(sim), 1);
    apply(cmd::Select{settlers});
    apply(cmd::Move{at(5600, 30)});
    apply(cmd::ClearSelection{});
    place(MainBase, at(5600, 90));
    run_ticks(sim, 1);
    ASSERT_TRUE(sim.unit_build_site[at_home]); // while the others walk

    sim.buildings[plant].stores[MAIN_OUTPUT] = 1000;
    const Building& base = sim.buildings.back();
    EXPECT_TRUE(run_until(sim, 3000, [&] { return is_operational(base); }));
    run_ticks(sim, 15'000);
    EXPECT_EQ(base.stores[STORED_REGOLITH], 230);
    for (const RobotIndex unit : settlers) EXPECT_LT(distance_m(sim.unit_pos[unit], base.normal), 500) << unit.value;
    EXPECT_LT(distance_m(sim.unit_pos[at_home], at(0, 0)), 500);
}

TEST_F(IdleRobots, ParkOnAnotherRingWhereABuildingStandsInTheWay) {
    add_colony(0, 0);
    add(Reactor, 55, 0);
    const RobotIndex unit = add_robot(sim, at(30, 80));
    ASSERT_TRUE(run_until(sim, 600, [&] { return sim.has_move[unit] != 0; }));
    EXPECT_EQ(sim.unit_activity[unit], Activity::ExecutingOrder);
    ASSERT_TRUE(run_until(sim, 1200, [&] { return sim.has_move[unit] == 0; }));
    EXPECT_LT(distance_m(sim.unit_pos[unit], at(75, 0)), 12);
}

TEST_F(IdleRobots, APlayersArmyKeepsTheGroundItHasWon) {
    add_colony(0, 0);
    const std::vector<RobotIndex> army = add_robots(sim, 8, at(600, 0));
    const BuildingIndex enemy = add(Reactor, 640, 0, 1);
    sim.buildings[enemy].health = 50;
    apply(cmd::Select{army});
    apply(cmd::AttackBuilding{.building = enemy});
    apply(cmd::ClearSelection{});
    ASSERT_TRUE(run_until(sim, 900, [&] { return count_held(hold::Attack) == 0; }));
    run_ticks(sim, 900);
    for (const RobotIndex unit : army) EXPECT_GT(distance_m(sim.unit_pos[unit], at(0, 0)), 550) << unit.value;
}

TEST_F(IdleRobots, MoveToTheColonyThatLacksHandsOnlyWhenTheGapIsWide) {
    const u32 cases[][3] = {{0, 8, 8}, {0, 7, 0}, {4, 10, 3}, {5, 10, 0}, {4, 20, 8}, {2, 30, 8}};
    for (const auto& [few, many, moved] : cases) {
        sim = empty_world();
        add_colony(0, 0);
        add_colony(1000, 0);
        add_robots(sim, few, at(50, 0));
        add_robots(sim, many, at(1050, 0));
        rebalance_colonies(sim, 0);
        EXPECT_EQ(count_held(hold::Order), moved) << few << " and " << many;
        EXPECT_EQ(std::ranges::count(sim.unit_colony, 1u), few + moved);
    }
}

} // namespace
} // namespace vantrel::test
