#include "colony/base.h"
#include "savegame/worlds.h"
#include "simulation/colony/registry.h"
#include "simulation/world/buildings.h"

#include <tuple>

namespace vantrel::test {
namespace {

using namespace simulation;

class Colonies : public ColonyTest {
protected:
    // With work for its robots, and a workshop that waits for regolith.
    Colonies() {
        add(Reactor, 0, 60);
        apply(cmd::SetBuildingCarriers{0, add(Fabricator, 60, 0), 3});
        add_deposit(sim, at(-70, 0), DepositKind::Regolith, 5000);
    }

    // Built by the robots, as a player has it done.
    BuildingIndex found(DVec3 site) {
        player.resources = {.metal = 100, .regolith = 100};
        place(MainBase, site);
        const BuildingIndex base = sim.buildings.size() - 1;
        EXPECT_TRUE(run_until(sim, 6000, [&] { return is_operational(sim.buildings[base]); }));
        return base;
    }

    [[nodiscard]] bool makes_metal() {
        player.resources = {};
        return run_until(sim, 20'000, [&] { return player.resources.metal >= 200; });
    }
};

TEST_F(Colonies, MainBasesOfAPlayerAreOneColonyUpToAKilometre) {
    const std::pair<f64, bool> cases[] = {{150, true}, {400, true}, {999, true}, {1001, false}};
    const Simulation start = sim;
    for (const auto& [metres, same] : cases) {
        sim = start;
        add_robots(sim, 5, at(30, 30));
        const BuildingIndex first = found(at(0, 0));
        sim.unit_colony[add_robot(sim, at(0, 30 - metres))] = sim.buildings[first].colony;
        const BuildingIndex second = found(at(0, -metres));
        EXPECT_EQ(sim.buildings[first].colony == sim.buildings[second].colony, same) << metres;
        EXPECT_EQ(std::ranges::count(sim.unit_colony, sim.buildings[first].colony) == 6, same) << metres;
        EXPECT_TRUE(makes_metal()) << metres;
    }
}

TEST_F(Colonies, StayOneWhenTheMainBaseBetweenThemIsLost) {
    const auto colony_at = [&](f64 east_m) { return nearest_colony(sim.buildings, 0, at(east_m, 0)); };
    add_colony(0, 0);
    add_colony(1800, 0);
    add_colony(2700, 0);
    const RobotIndex distant = add_robot(sim, at(2700, 30));
    rebuild_buildings(sim);
    ASSERT_NE(colony_at(0), colony_at(1800));

    const BuildingIndex between = add_colony(900, 0);
    rebuild_buildings(sim);
    apply(cmd::RemoveBuilding{0, between});
    for (const Simulation& world : {sim, loaded(file_of(sim))}) {
        for (const f64 east_m : {0, 1800, 2700})
            EXPECT_EQ(nearest_colony(world.buildings, 0, at(east_m, 0)), colony_at(0)) << east_m;
        EXPECT_EQ(world.unit_colony[distant], colony_at(0));
    }
    EXPECT_FALSE(lines.contains("ДУБЛИРУЮЩИЕСЯ"));
}

TEST_F(Colonies, GoOnWhenTheirMainBaseIsLostAndBuiltAnew) {
    const std::vector<RobotIndex> robots = add_robots(sim, 6, at(30, 30));
    const BuildingIndex lost = found(at(0, 0));
    ASSERT_TRUE(run_until(sim, 3000, [&] { return count_held(hold::Deposit) != 0; }));
    const RobotIndex distant = add_robot(sim, at(0, 210));
    sim.unit_colony[distant] = sim.buildings[lost].colony;
    apply(cmd::RemoveBuilding{0, lost});
    EXPECT_EQ(std::ranges::count(sim.unit_colony, 0u), 7);
    found(at(0, 0));
    EXPECT_TRUE(makes_metal());
}

TEST_F(Colonies, WhoBelongsToNoneJoinsTheOneWhoseWorkshopTakesHimOn) {
    const BuildingIndex home = add_colony(0, 0), abroad = add_colony(5000, 0);
    player.resources = {.regolith = 230};
    sim.buildings[home].stores = {};
    sim.buildings[abroad].stores[STORED_REGOLITH] = 230;
    rebuild_buildings(sim);
    const RobotIndex unit = add_robot(sim, at(60, 40));
    sim.unit_colony[unit] = 0;
    EXPECT_FALSE(run_until(sim, 6000, [&] { return !is_within(sim.unit_pos[unit], at(0, 0), 500); }));
    EXPECT_EQ(sim.unit_colony[unit], sim.buildings[home].colony);
}

// A workshop, a mine and a deposit all want hands, in peace and in war.
TEST_F(Colonies, CallWhoeverIsAtHomeAndNobodyWhomThePlayerHasTakenAway) {
    enum Stands : u8 { Idle, Sent, Won, CameTooLate };
    const std::tuple<f64, Stands, bool> cases[] = {
        {300, Idle, true},  {950, Idle, true},       {1100, Idle, false},      {250, Sent, true},
        {450, Sent, false}, {950, Sent, false},      {250, Won, true},         {450, Won, false},
        {950, Won, false},  {40, CameTooLate, true}, {290, CameTooLate, true}, {450, CameTooLate, false}};
    add_colony(0, 0);
    apply(cmd::SetBuildingCarriers{0, add(Extractor, -70, 0), 8});
    const Simulation start = sim;
    for (const bool war : {false, true}) {
        for (const auto& [metres, stands, called] : cases) {
            sim = start;
            sim.at_war = war;
            const RobotIndex unit = add_robot(sim, at(metres - 20, 0));
            sim.unit_selected[unit] = true;
            if (stands == Sent) apply(cmd::Move{at(metres, 0)});
            if (stands == Won || stands == CameTooLate) {
                const RobotIndex enemy = add_robot(sim, at(stands == Won ? metres : 900, 0), 1);
                sim.unit_health[enemy] = 1;
                apply(cmd::Attack{enemy});
                if (stands == CameTooLate) {
                    run_ticks(sim, 90);
                    sim.unit_state[enemy] = UnitState::Dead;
                }
            }
            sim.unit_selected[unit] = false;
            const auto leaves = [&] { return !is_within(sim.unit_pos[unit], at(metres, 0), 60); };
            EXPECT_EQ(run_until(sim, 3000, leaves), called) << metres << " m, war " << war << ", " << int{stands};
            if (called || !sim.at_war) continue;
            Simulation resumed = loaded(file_of(sim));
            run_ticks(resumed, 3000);
            EXPECT_TRUE(is_within(resumed.unit_pos[unit], at(metres, 0), 60)) << metres << " m, loaded";
        }
    }
}

// Only one of them, and nobody as long as anybody works.
TEST_F(Colonies, CallOneBackWhenAllHaveStoodElsewhereForFiveMinutes) {
    add_colony(0, 0);
    add_colony(1500, 0);
    player.resources = {.regolith = 230};
    const Simulation start = sim;
    const std::tuple<f64, bool, i64> cases[] = {
        {450, false, 1}, {1500, false, 1}, {9900, false, 1}, {10'200, false, 0}, {450, true, 0}};
    for (const auto& [metres, worker, called] : cases) {
        sim = start;
        if (worker) add_robot(sim, at(40, 30));
        const std::vector<RobotIndex> army = add_robots(sim, 4, at(metres - 20, 0));
        apply(cmd::Select{army});
        apply(cmd::Move{at(metres, 0)});
        apply(cmd::ClearSelection{});
        const auto count_away = [&] {
            return std::ranges::count_if(
                army, [&](RobotIndex unit) { return !is_within(sim.unit_pos[unit], at(metres, 0), 60); });
        };
        EXPECT_FALSE(run_until(sim, 8500, [&] { return count_away() != 0; })) << metres;
        run_ticks(sim, 12'000);
        EXPECT_EQ(count_away(), called) << metres << " m, worker " << worker;
    }
}

// Everybody lives abroad, and the workshop at home stands empty.
TEST_F(Colonies, CallAHandWhateverTheOthersDo) {
    enum Do : u8 { DigIceBesideAWorkshop, CarryFuel, WaitForARobotWithFullStores, WaitWithFullStores };
    const BuildingIndex home = add_colony(0, 0), abroad = add_colony(1500, 0);
    for (const f64 north_m : {60, 100, 140}) add(Reactor, 1500, north_m);
    const BuildingIndex factory = add(RoboFactory, 0, -60);
    const DepositIndex ice = add_deposit(sim, at(1570, 0), DepositKind::Ice, 50'000);
    player.resources = {.regolith = 230};
    sim.buildings[home].stores[STORED_REGOLITH] = 230;
    const std::vector<RobotIndex> robots = add_robots(sim, 4, at(1520, 20));
    for (const RobotIndex unit : robots) sim.unit_colony[unit] = sim.buildings[abroad].colony;
    const Simulation start = sim;
    for (const Do what : {DigIceBesideAWorkshop, CarryFuel, WaitForARobotWithFullStores, WaitWithFullStores}) {
        sim = start;
        BuildingIndex plant, pad;
        if (what == DigIceBesideAWorkshop) {
            apply(cmd::SetBuildingCarriers{0, add(Fabricator, 1500, -60), 3});
            apply(cmd::Gather{0, robots, ice});
        } else if (what == CarryFuel) {
            plant = add(FuelPlant, 1560, -10);
            pad = add(LandingPad, 1640, -50);
        } else {
            player.resources.metal = sim.buildings[home].stores[STORED_METAL] = 250;
            if (what == WaitForARobotWithFullStores) apply(cmd::QueueVantrel{0, sim.buildings[factory].normal});
        }
        const auto hands = [&] {
            player.resources.water = 0;
            if (plant) sim.buildings[plant].stores[MAIN_OUTPUT] = 1000;
            if (pad) sim.buildings[pad].stores[MAIN_OUTPUT] = 0;
            return std::ranges::count_if(robots, [&](RobotIndex unit) { return sim.unit_workshop_slot[unit] == 0; });
        };
        EXPECT_FALSE(run_until(sim, 8900, [&] { return hands() != 0; })) << int{what};
        EXPECT_EQ(run_until(sim, 5000, [&] { return hands() != 0; }), what != WaitWithFullStores) << int{what};
        EXPECT_FALSE(run_until(sim, 12'000, [&] { return hands() > 1; })) << int{what};
    }
}

// All stores are empty, but beside it stands an Extractor.
TEST_F(Colonies, CallAHandAlsoToAWorkshopWhoseMainBaseIsLost) {
    const ColonyId abroad = sim.buildings[add_colony(1500, 0)].colony;
    player.resources = {};
    for (const RobotIndex unit : add_robots(sim, 3, at(1540, 0))) sim.unit_colony[unit] = abroad;
    rebuild_buildings(sim);
    const Simulation start = sim;
    for (const bool extractor : {true, false}) {
        sim = start;
        if (extractor) add(Extractor, -70, 0);
        EXPECT_EQ(run_until(sim, 20'000, [&] { return count_held(hold::Deposit) == 1; }), extractor);
    }
}

// The mine at which he stands lacks haulers, too.
TEST_F(Colonies, DoNotTakeBackWhoIsOnHisWayToADistantWorkshop) {
    const std::pair<f64, bool> cases[] = {{1100, false}, {950, true}};
    for (const f64 east_m : {0, 900}) add_colony(east_m, 0);
    sim.buildings.back().colony = 1;
    const Simulation start = sim;
    for (const auto& [metres, taken] : cases) {
        sim = start;
        const DepositIndex mine = add_deposit(sim, at(metres, 0), DepositKind::Regolith, 5000);
        add(Reactor, 900, 60);
        add(Extractor, metres, 0);
        player.resources = {};
        const RobotIndex unit = add_robot(sim, at(metres - 30, 30));
        sim.unit_colony[unit] = 1;
        sim.unit_workshop_slot[unit] = 0;
        EXPECT_EQ(run_until(sim, 300, [&] { return sim.unit_deposit[unit] == mine; }), taken) << metres;
        EXPECT_TRUE(run_until(sim, 20'000, [&] { return is_within(sim.unit_pos[unit], at(0, 0), 150); })) << metres;
    }
}

TEST_F(Colonies, KnowTheirDepositsWhereverThePlayerLooks) {
    const Deposit deposit = generate_deposits(sim, at(0, 0), 1000).back();
    const auto is_listed = [&](const Simulation& world) {
        return std::ranges::count(world.deposits, deposit.cell, &Deposit::cell) == 1;
    };
    const Simulation start = sim;
    for (const auto& [metres, known] : {std::pair{390.0, true}, {410.0, false}}) {
        sim = start;
        sim.deposits.clear();
        player.resources = {.metal = 100, .regolith = 100};
        add_robot(sim, deposit.normal);
        place(MainBase, point_on_ring(deposit.normal, metres, 1));
        ASSERT_TRUE(sim.last_refusal[0].reason.empty()) << sim.last_refusal[0].reason;
        EXPECT_EQ(is_listed(sim), known) << metres;
        apply(cmd::RegenDeposits{at(50'000, 0), 3000});
        EXPECT_EQ(is_listed(sim), known) << metres;
        EXPECT_EQ(is_listed(loaded(file_of(sim))), known) << metres;
    }
}

TEST_F(Colonies, LeaveTheOnlyRobotForFiveMinutesWhereItWasSent) {
    add_colony(0, 0);
    player.resources = {.regolith = 230};
    const RobotIndex unit = add_robot(sim, at(40, 30));
    run_ticks(sim, 300);
    for (const f64 metres : {1200, 1300}) { // he is sent back as soon as he has been called
        apply(cmd::Select{{unit}});
        apply(cmd::Move{at(metres, 0)});
        apply(cmd::ClearSelection{});
        ASSERT_TRUE(run_until(sim, 20'000, [&] { return !sim.has_move[unit]; }));
        EXPECT_FALSE(run_until(sim, 8900, [&] { return held_by(sim, unit, hold::Workshop); })) << metres;
        EXPECT_TRUE(run_until(sim, 200, [&] { return held_by(sim, unit, hold::Workshop); })) << metres;
    }
}

// The workshop at home has nobody. Those who dig earn metal only where another workshop stands near enough to them.
TEST_F(Colonies, CallOneHomeWhenAllDigWhereNoMetalIsMade) {
    add_colony(0, 0);
    const BuildingIndex abroad = add_colony(1500, 0);
    add_deposit(sim, at(1570, 0), DepositKind::Regolith, 50'000);
    player.resources = {.regolith = 230};
    const Simulation start = sim;
    const std::tuple<f64, u32, bool> cases[] = {{0, 0, true}, {900, 1, false}, {900, 0, true}};
    for (const auto& [workshop_m, porters, called] : cases) {
        sim = start;
        if (workshop_m != 0) apply(cmd::SetBuildingCarriers{0, add(Fabricator, 1500 + workshop_m, 0), porters});
        add(Reactor, 1500, 60);
        for (const RobotIndex unit : add_robots(sim, 3, at(1540, 0)))
            sim.unit_colony[unit] = sim.buildings[abroad].colony;
        const auto home_is_manned = [&] {
            player.resources.regolith = min(player.resources.regolith, 150.0f); // so that they go on digging
            return std::ranges::count(sim.unit_workshop_slot, WorkshopIndex{0}) != 0;
        };
        EXPECT_FALSE(run_until(sim, 8900, home_is_manned)) << workshop_m << porters;
        EXPECT_EQ(run_until(sim, 1000, home_is_manned), called) << workshop_m << porters;
    }
}

// All regolith that the side has room for lies in another colony. They dig, or empty the Extractor.
TEST_F(Colonies, KeepTheirWorkshopAtWorkWhileAllStoresAreFullElsewhere) {
    const BuildingIndex home = add_colony(0, 0), abroad = add_colony(1500, 0);
    rebuild_buildings(sim);
    const Simulation start = sim;
    for (const auto& [robots, extractor] : {std::pair{1, false}, {1, true}, {16, false}, {16, true}}) {
        sim = start;
        if (extractor) add(Extractor, -70, 0);
        player.resources = {.regolith = 230};
        sim.buildings[home].stores = {};
        sim.buildings[abroad].stores[STORED_REGOLITH] = 230;
        for (const RobotIndex unit : add_robots(sim, u32(robots), at(40, 30)))
            sim.unit_colony[unit] = sim.buildings[home].colony;
        EXPECT_TRUE(run_until(sim, 20'000, [&] { return player.resources.metal >= 100; })) << robots << extractor;
    }
}

// In one colony the hands would fetch what little is left at home, again and again: whenever they take some, the second
// MainBase fills up. With a third colony, the first idle hand is one to whom nobody brings anything.
TEST_F(Colonies, TakeTheRegolithFromWhoWaitsWithIt) {
    const BuildingIndex home = add_colony(0, 0);
    add(Extractor, -70, 0);
    const Simulation start = sim;
    for (const bool one_colony : {true, false}) {
        sim = start;
        const f64 abroad_m = one_colony ? 950 : 1500;
        const BuildingIndex abroad = add_colony(abroad_m, 0);
        add_deposit(sim, at(abroad_m + 70, 0), DepositKind::Regolith, 50'000);
        if (one_colony) {
            sim.buildings[abroad].colony = sim.buildings[home].colony;
        } else {
            const BuildingIndex third = add_colony(3000, 0);
            add(Reactor, 3000, 60);
            apply(cmd::SetBuildingCarriers{0, add(Fabricator, 3060, 0), 1});
            sim.unit_colony[add_robot(sim, at(3040, 0))] = sim.buildings[third].colony;
        }
        for (const auto& [count, base] : {std::pair{4, abroad}, {16, home}})
            for (const RobotIndex unit : add_robots(sim, u32(count), point_beside(sim.buildings[base].normal, 40, 30)))
                sim.unit_colony[unit] = sim.buildings[base].colony;
        player.resources = {.regolith = 230};
        sim.buildings[home].stores[STORED_REGOLITH] = 0.5f;
        sim.buildings[abroad].stores[STORED_REGOLITH] = 229.5f;
        EXPECT_TRUE(run_until(sim, 20'000, [&] { return player.resources.metal >= 100; })) << one_colony;
    }
}

TEST_F(Colonies, CallNobodyAwayFromAWorkshopThatOnlyWaitsForRoom) {
    const BuildingIndex home = add_colony(0, 0);
    add_colony(1500, 0);
    add(Reactor, 1500, 60);
    apply(cmd::SetBuildingCarriers{0, add(Fabricator, 1560, 0), 3});
    player.resources = {.metal = 250, .regolith = 230};
    player.workshop_metal[0] = 40;
    const RobotIndex unit = add_robot(sim, at(40, 30));
    sim.unit_colony[unit] = sim.buildings[home].colony;
    EXPECT_FALSE(run_until(sim, 20'000, [&] { return sim.unit_workshop_slot[unit] == 1; }));
    EXPECT_EQ(sim.unit_workshop_slot[unit], 0);
}

// All but one keep a post, and he lives beside two workshops. They share a crew, and regolith lies only by the one
// where he is not; or they belong to two colonies, whose regolith is kept for buildings.
TEST_F(Colonies, CallSomebodyHomeWhenTheLastHandWouldOnlyGoToAndFro) {
    add_colony(0, 0);
    const std::vector<RobotIndex> posted = add_robots(sim, 3, at(1350, 0));
    apply(cmd::Select{posted});
    apply(cmd::Move{at(1400, 0)});
    apply(cmd::ClearSelection{});
    const BuildingIndex first = add_colony(-2000, 0);
    sim.unit_colony[add_robot(sim, at(-1960, 0))] = sim.buildings[first].colony;
    const Simulation start = sim;
    for (const bool one_crew : {true, false}) {
        sim = start;
        const f64 second_m = one_crew ? -2930 : -3100;
        const BuildingIndex second = add_colony(second_m, 0);
        for (const f64 east_m : {-2000.0, second_m}) {
            add(Reactor, east_m, 60);
            apply(cmd::SetBuildingCarriers{0, add(Fabricator, east_m, -60), 2});
        }
        player.resources = {.regolith = 100};
        if (one_crew) {
            sim.buildings[second].colony = sim.buildings[first].colony;
            add_deposit(sim, at(-3200, 0), DepositKind::Regolith, 5000);
        } else {
            for (const BuildingIndex base : {first, second}) sim.buildings[base].stores[STORED_REGOLITH] = 50;
        }
        EXPECT_TRUE(run_until(sim, 40'000, [&] { return player.resources.metal >= 100; })) << one_crew;
    }
}

// Abroad they dig on, since the stores at home have room for regolith, and bring it to a workshop that has no room for
// its metal. Whoever is called takes his load along.
TEST_F(Colonies, CallOneHandHomeForAnOrderBesideFullStores) {
    const BuildingIndex home = add_colony(0, 0), abroad = add_colony(3500, 0);
    const BuildingIndex warehouse = add(Warehouse, 0, 100), factory = add(RoboFactory, 0, -60);
    add(Reactor, 3500, 60);
    for (const f64 east_m : {120, 3560}) apply(cmd::SetBuildingCarriers{0, add(Fabricator, east_m, 0), 1});
    add_deposit(sim, at(3430, 0), DepositKind::Regolith, 50'000);
    player.resources = {.metal = 1250, .regolith = 230};
    sim.buildings[home].stores[STORED_METAL] = 250;
    sim.buildings[warehouse].stores[STORED_METAL] = 1000;
    sim.buildings[abroad].stores[STORED_REGOLITH] = 230;
    for (const RobotIndex unit : add_robots(sim, 3, at(3540, 30))) sim.unit_colony[unit] = sim.buildings[abroad].colony;
    run_ticks(sim, 9000);
    apply(cmd::QueueVantrel{0, sim.buildings[factory].normal});
    const auto called = [&] { return std::ranges::count(sim.unit_colony, sim.buildings[home].colony); };
    EXPECT_FALSE(run_until(sim, 8900, [&] { return called() != 0; }));
    std::ranges::fill(sim.unit_load, 40.0f);
    EXPECT_TRUE(run_until(sim, 60'000, [&] { return unit_count(sim) == 4 || called() > 1; }));
    EXPECT_EQ(unit_count(sim), 4u);
}

TEST_F(Colonies, LetTheHandsOfAWorkshopDigThatHasOutlivedItsMainBase) {
    add(Extractor, -70, 0);
    add_colony(1100, 0);
    rebuild_buildings(sim);
    const RobotIndex unit = add_robot(sim, at(40, 30));
    sim.unit_workshop_slot[unit] = 0;
    EXPECT_TRUE(run_until(sim, 1000, [&] { return held_by(sim, unit, hold::Deposit); }));
}

TEST_F(Colonies, TakeInWhoeverStandsIdleBesideTheirMainBase) {
    const ColonyId home = sim.buildings[add_colony(0, 0)].colony, abroad = sim.buildings[add_colony(1500, 0)].colony;
    const std::pair<f64, ColonyId> cases[] = {{1210, abroad}, {1190, home}};
    for (const auto& [metres, colony] : cases) {
        const RobotIndex unit = add_robot(sim, at(metres, 0));
        sim.unit_colony[unit] = home;
        run_ticks(sim, 451); // the first time after ten seconds
        EXPECT_EQ(sim.unit_colony[unit], colony) << metres;
    }
}

TEST_F(Colonies, SendOneBuilderForAllSitesWhereNobodyLives) {
    add_colony(0, 0);
    const ColonyId abroad = sim.buildings[add_colony(1500, 0)].colony;
    player.resources = {.metal = 1000, .regolith = 1000};
    const std::vector<RobotIndex> robots = add_robots(sim, 5, at(40, 30));
    run_ticks(sim, 300);
    for (const f64 north_m : {-60, 60, 100}) place(Reactor, at(1500, north_m));
    const auto all_stand = [&] {
        return std::ranges::all_of(sim.buildings, [](const Building& building) { return is_operational(building); });
    };
    ASSERT_TRUE(run_until(sim, 60'000, [&] {
        EXPECT_LE(count_held(hold::Site), 1u);
        return all_stand() || HasFailure();
    }));
    EXPECT_EQ(std::ranges::count(sim.unit_colony, abroad), 1);
}

TEST_F(Colonies, DoNotCallAnArmyBackOneByOneToItsDeath) {
    add_colony(0, 0);
    player.resources = {.regolith = 230};
    sim.at_war = true;
    const std::vector<RobotIndex> army = add_robots(sim, 4, at(430, 0));
    apply(cmd::Select{army});
    apply(cmd::Move{at(450, 0)});
    apply(cmd::ClearSelection{});
    sim.side_home[1] = at(250, 20); // where he stays
    const RobotIndex enemy = add_robot(sim, sim.side_home[1], 1);
    const auto is_called = [&] { return count_held(hold::Workshop) != 0; };
    EXPECT_FALSE(run_until(sim, 20'000, is_called));
    sim.unit_state[enemy] = UnitState::Dead;
    ASSERT_TRUE(run_until(sim, 30, is_called));
    for (const RobotIndex unit : army)
        if (sim.unit_workshop_slot[unit]) sim.unit_state[unit] = UnitState::Dead;
    run_ticks(sim, 1);
    EXPECT_FALSE(run_until(sim, 8900, is_called));
    EXPECT_TRUE(run_until(sim, 200, is_called));
}

// Who lives abroad comes before a soldier on his post, unless an enemy stands in his way. Who was flown out and let go
// is on a post, too.
TEST_F(Colonies, CallASoldierWhenNobodyElseCanCome) {
    const std::tuple<bool, bool, bool> cases[] = {{true, false, false}, {true, true, true}, {false, false, true}};
    const BuildingIndex home = add_colony(0, 0);
    player.resources = {.regolith = 230};
    sim.at_war = true;
    const RobotIndex soldier = add_robot(sim, at(0, 440));
    apply(cmd::Select{{soldier}});
    apply(cmd::Move{at(0, 450)});
    apply(cmd::ClearSelection{});
    const Simulation start = sim;
    for (const auto& [lives_there, blocked, calls_soldier] : cases) {
        sim = start;
        const RobotIndex abroad = add_robot(sim, at(1540, 0));
        sim.unit_colony[abroad] = sim.buildings[lives_there ? add_colony(1500, 0) : home].colony;
        sim.side_home[1] = at(750, 0); // where he stays
        if (blocked) add_robot(sim, sim.side_home[1], 1);
        run_ticks(sim, 3000); // until all stand
        sim.ticks_since_told[abroad] = sim.ticks_since_told[soldier] = player.ticks_unserved = 9000;
        ASSERT_TRUE(run_until(sim, 30, [&] { return count_held(hold::Workshop) != 0; }));
        EXPECT_EQ(held_by(sim, soldier, hold::Workshop), calls_soldier) << lives_there << blocked;
    }
}

TEST_F(Colonies, LeaveNewRobotsAtAMarkedSpawnPointInAWar) {
    add_colony(0, 0);
    add_robot(sim, at(40, 30));
    const BuildingIndex factory = add(RoboFactory, 0, -60);
    const Simulation start = sim;
    const std::tuple<f64, bool, bool> cases[] = {{450, true, true}, {450, false, false}, {280, true, false}};
    for (const auto& [metres, war, stays] : cases) {
        sim = start;
        sim.at_war = war;
        player.factory_metal = METAL_PER_ROBOT;
        apply(cmd::SetBuildingRally{0, factory, at(metres, 0)});
        apply(cmd::QueueVantrel{0});
        run_ticks(sim, 10'000);
        ASSERT_EQ(unit_count(sim), 2u);
        EXPECT_EQ(is_within(sim.unit_pos[1], at(metres, 0), 20), stays) << metres << " m, war " << war;
    }
}

TEST_F(Colonies, LeaveWhomThePlayerHasSentAwayThereWhileSomebodyElseCanBuild) {
    add_colony(0, 0);
    player.resources = {.metal = 1000, .regolith = 1000};
    const RobotIndex worker = add_robot(sim, at(40, 30)), sent = add_robot(sim, at(440, 0));
    ASSERT_TRUE(run_until(sim, 900, [&] { return held_by(sim, worker, hold::Workshop | hold::Deposit); }));
    apply(cmd::Select{{sent}});
    apply(cmd::Move{at(450, 0)});
    run_ticks(sim, 300);
    place(Reactor, at(0, -60));
    run_ticks(sim, 1);
    EXPECT_TRUE(sim.unit_build_site[worker]);
    sim.unit_state[worker] = UnitState::Dead;
    run_ticks(sim, 1);
    EXPECT_TRUE(sim.unit_build_site[sent]);
}

} // namespace
} // namespace vantrel::test
