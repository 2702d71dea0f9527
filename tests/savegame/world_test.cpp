#include "base/log.h"
#include "simulation/colony/registry.h"
#include "simulation/hoppers/landing_site.h"
#include "simulation/logistics/stores.h"
#include "simulation/world/fingerprint.h"
#include "vocabulary/hopper.h"
#include "worlds.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace vantrel::test {
namespace {

using namespace simulation;
using enum BuildingKind;

Simulation armies(f64 apart_m) {
    Simulation sim = empty_world();
    sim.side1_economy = true;
    add_robots(sim, 40, at(0, 0));
    add_robots(sim, 40, at(apart_m, 0), 1);
    return sim;
}

Simulation marching() {
    Simulation sim = armies(2000);
    apply_command(sim, cmd::MatchOrder{.ids = {0, 1, 2, 3, 4, 5}, .target = at(0, 500)});
    run_ticks(sim, 200);
    return sim;
}

Simulation fighting() {
    Simulation sim = armies(30);
    apply_command(sim, cmd::DeclareWar{0});
    EXPECT_TRUE(run_until(sim, 600, [&] { return std::ranges::count(sim.unit_state, UnitState::Dead) > 3; }));
    return sim;
}

Simulation towing() {
    Simulation sim = empty_world();
    add_building(sim, LandingPad, at(0, 0));
    sim.hoppers[0].pos = at(80, 0);
    sim.hoppers[0].state = HopperState::LandedWild;
    add_robots(sim, 5, at(120, 30));
    EXPECT_TRUE(run_until(sim, 2000, [&] { return distance_m(sim.hoppers[0].pos, at(0, 0)) < 70; }));
    return sim;
}

Simulation launched(f64 distance) {
    Simulation sim = empty_world();
    add_building(sim, LandingPad, at(0, 0));
    add_robot(sim, at(500, 0));
    sim.unit_state[0] = UnitState::Dead;
    apply_command(sim, cmd::HopperBoard{.ids = add_robots(sim, 3, at(0, 40))});
    apply_command(sim, cmd::HopperLaunch{.target = at(distance, 0)});
    EXPECT_EQ(sim.hoppers[0].state, HopperState::Flying);
    return sim;
}

Simulation in_flight() {
    Simulation sim = launched(3000);
    run_ticks(sim, 600);
    return sim;
}

Simulation in_orbit() {
    Simulation sim = empty_world();
    add_robot(sim, at(0, 0));
    orbital_descent(sim, 0, at(0, 0));
    return sim;
}

Simulation in_descent() {
    Simulation sim = in_orbit();
    run_ticks(sim, 200);
    return sim;
}

Simulation half_built() {
    Simulation sim = empty_world();
    add_robots(sim, 3, at(0, 60));
    apply_command(sim, cmd::PlaceBuilding{.kind = MainBase, .normal = at(0, 0), .heading = {1, 0, 0}});
    EXPECT_TRUE(run_until(sim, 3000, [&] { return sim.buildings.at(0).progress > 0.5f; }));
    return sim;
}

Simulation returning_fuel() {
    Simulation sim = empty_world();
    add_building(sim, Reactor, at(0, 100));
    add_building(sim, FuelPlant, at(0, 0));
    const RobotIndex unit = add_robot(sim, at(60, 60));
    sim.unit_haul_job[unit] = 0;
    sim.unit_load_kind[unit] = LoadKind::Fuel;
    sim.unit_load[unit] = 300;
    run_ticks(sim, 10);
    EXPECT_EQ(sim.unit_dest_kind[unit], Job::ReturnFuel);
    return sim;
}

// The one thing that a load numbers anew.
std::vector<u8> file_without_deposit_numbers(const Simulation& sim) {
    SaveGame save = to_save_game(sim);
    for (SavedUnit& unit : save.units) unit.deposit = NO_INDEX;
    return savegame::encode_save(save);
}

class SavedWorld : public testing::TestWithParam<std::pair<std::string, Simulation (*)()>> {
    log::Capture quiet_;
};

TEST_P(SavedWorld, ComesBackWholeAndGoesOnAlikeEveryTime) {
    const Simulation original = GetParam().second();
    Simulation first = loaded(file_of(original)), second = loaded(file_of(original));
    EXPECT_EQ(file_without_deposit_numbers(first), file_without_deposit_numbers(original));
    EXPECT_EQ(file_of(loaded(file_of(first))), file_of(first));
    run_ticks(first, 3000);
    run_ticks(second, 3000);
    EXPECT_EQ(world_hash(first), world_hash(second));
}

INSTANTIATE_TEST_SUITE_P(, SavedWorld,
                         testing::ValuesIn(std::vector<SavedWorld::ParamType>{{"Working", busy_world},
                                                                              {"Marching", marching},
                                                                              {"Fighting", fighting},
                                                                              {"Towing", towing},
                                                                              {"InFlight", in_flight},
                                                                              {"InDescent", in_descent},
                                                                              {"HalfBuilt", half_built}}),
                         [](const auto& world) { return world.param.first; });

TEST(Load, WhateverASideHasInStoreComesBack) {
    const log::Capture quiet;
    Simulation sim = busy_world();
    f32 amount = 0;
    for (Building& building : sim.buildings)
        for (f32& held : building.stores) held = ++amount;
    for (FactionState& side : sim.sides) side.resources = {.metal = ++amount, .regolith = ++amount, .water = ++amount};
    const Simulation back = loaded(file_of(sim));
    for (usize i = 0; i < sim.buildings.size(); ++i)
        EXPECT_EQ(back.buildings.at(i).stores, sim.buildings[i].stores) << name_of(sim.buildings[i].kind);
    for (const Side side : BOTH_SIDES)
        for (const Good good : ALL_GOODS)
            EXPECT_EQ(stock_of(back.sides[side].resources, good), stock_of(sim.sides[side].resources, good));
}

bool is_down(const Simulation& sim) { return sim.hoppers.at(0).state != HopperState::Flying; }

TEST(Load, AHopperSavedAtAnyMomentOfItsFlightStillArrives) {
    const log::Capture quiet;
    for (Simulation sim :
         {launched(1100), launched(20'000), launched(0.99 * hopper_range_m(HOPPER_TANK_KG, 3)), in_orbit()}) {
        const bool from_orbit = sim.hoppers[0].orbit_alt > 0;
        for (; !is_down(sim); run_ticks(sim, from_orbit ? 13 : 151)) {
            Simulation resumed = loaded(file_of(sim));
            ASSERT_TRUE(run_until(resumed, from_orbit ? 900 : 40'000, [&] { return is_down(resumed); })) << sim.tick;
            EXPECT_LT(distance_m(resumed.hoppers[0].pos, sim.hoppers[0].launch_to), 30) << sim.tick;
        }
    }
}

TEST(Load, AHopperFlownByHandIsLandedWithoutItsPilot) {
    const log::Capture quiet;
    const struct {
        cmd::HopperCtl hands;
        u64 ticks, most_ticks;
    } cases[] = {{{.throttle = 0.9f}, 900, 9000},
                 {{.pitch = -1.5, .rcs = 1}, 30, 900}, // low, and leaning far over
                 {{.pitch = -1.5}, 30, 1}};            // on the pad, its nose lowered
    for (const auto& [hands, ticks, most_ticks] : cases) {
        Simulation sim = empty_world();
        add_building(sim, LandingPad, at(0, 0));
        run_ticks(sim, 1);
        apply_command(sim, cmd::HopperBoard{.ids = add_robots(sim, 3, at(0, 40))});
        apply_command(sim, cmd::HopperCockpit{0});
        apply_command(sim, hands);
        run_ticks(sim, ticks);
        ASSERT_EQ(sim.hoppers[0].state, HopperState::Manual);

        Simulation resumed = loaded(file_of(sim));
        const Hopper& hopper = resumed.hoppers[0];
        EXPECT_TRUE(run_until(resumed, most_ticks, [&] { return hopper.state != HopperState::Manual; })) << ticks;
        EXPECT_EQ(hopper.state, HopperState::Ready) << ticks;
        EXPECT_EQ(hopper.passengers.size(), 3u);
    }
}

TEST(Load, InterruptedWorkIsFinished) {
    Simulation site = loaded(file_of(half_built()));
    EXPECT_TRUE(run_until(site, 3000, [&] { return is_operational(site.buildings[0]); }));
    Simulation tow = loaded(file_of(towing()));
    EXPECT_TRUE(run_until(tow, 3000, [&] { return tow.hoppers[0].state == HopperState::Ready; }));
    Simulation fuel = loaded(file_of(returning_fuel()));
    EXPECT_TRUE(run_until(fuel, 3000, [&] { return fuel.buildings[1].stores[MAIN_OUTPUT] == 300; }));
}

TEST(Load, AColonyFarFromTheStartFindsItsDepositsAgain) {
    Simulation sim = empty_world();
    regen_deposits_near(sim, at(90'000, 0), 1500);
    const Deposit drilled = sim.deposits.front(), dug = sim.deposits.back();
    add_building(sim, Reactor, at(90'000, 0));
    add_building(sim, Extractor, drilled.normal);
    sim.unit_deposit[add_robot(sim, dug.normal)] = sim.deposits.size() - 1;
    take_from_deposit(sim, 0, 100);
    sim.tick += 300;

    const Simulation resumed = loaded(file_of(sim));
    const Deposit& found = resumed.deposits.at(resumed.sides[0].derived.extractor_deposits.at(0));
    EXPECT_EQ(found.cell, drilled.cell);
    EXPECT_NEAR(found.amount, drilled.max - 100 + 8, 1e-3);
    EXPECT_EQ(resumed.deposits.at(resumed.unit_deposit[0]).cell, dug.cell);
}

TEST(Load, RepairsColonyIdsAndIndicesThatPointNowhere) {
    const log::Capture log;
    SaveGame save;
    for (const f64 east_m : {0, 5000})
        save.buildings.push_back(
            {.kind = 200, .pos = at(east_m, 0), .heading = {1, 0, 0}, .progress = 1, .health = 1, .colony = 7});
    for (const ColonyId colony : {7, 3})
        save.units.push_back({.pos = at(4000, 0),
                              .heading = {1, 0, 0},
                              .colony = colony,
                              .workshop_slot = 0,
                              .dest_kind = Job::DeliverFuel,
                              .dest_index = 0,
                              .build_site = 4,
                              .haul_job = -9,
                              .isru_job = 2});
    save.unit_tow_hopper = {0};

    const Simulation sim = loaded(save);
    EXPECT_EQ(sim.buildings[1].colony, 8u);
    EXPECT_TRUE(log.contains("ЗАГРУЗКА: 1 штабов"));
    EXPECT_EQ(sim.unit_colony[0], 8u);
    EXPECT_EQ(sim.unit_colony[1], 0u);
    for (const i32 index : {sim.unit_workshop_slot[0].value, sim.unit_dest_index[0], sim.unit_build_site[0].value,
                            sim.unit_haul_job[0].value, sim.unit_isru_job[0].value, sim.unit_tow_hopper[0].value})
        EXPECT_EQ(index, NO_INDEX);
}

} // namespace
} // namespace vantrel::test
