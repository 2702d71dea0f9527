#include "simulation/logistics/carriers.h"
#include "simulation/logistics/fuel_chain.h"
#include "simulation/logistics/jobs.h"
#include "support/world.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace vantrel::test {
namespace {

using namespace simulation;
using enum BuildingKind;
using Stores = std::array<f32, 4>;

TEST(FuelChain, EachRecipeKeepsItsRateAndRatio) {
    const struct {
        BuildingKind kind;
        Stores before, after_a_second;
        f32 water = 0;
    } cases[] = {
        {Compressor, {}, {0.8f}},
        {Compressor, {399.9f}, {400}},
        {Electrolyzer, {0, 0, 10}, {0.15f, 1.2f, 8.65f}},
        {Electrolyzer, {0, 599.9f, 0.9f}, {0.1f, 600, 0}},
        {Sabatier, {0, 0, 10, 10}, {0.35f, 0, 9.0375f, 9.825f}, 0.7875f},
        {Sabatier, {0, 0, 10, 0}, {0, 0, 10, 0}},
        {FuelPlant, {0, 0, 0.1f, 10}, {0.46f, 0, 0, 9.64f}},
        {FuelPlant, {0, 0, 10, 0}, {0.4f, 0, 9.82f, 0}},
    };
    for (const auto& [kind, before, after, water] : cases) {
        Simulation sim = empty_world();
        add_building(sim, Reactor, at(0, 0));
        Building& building = sim.buildings[add_building(sim, kind, at(50, 0))];
        building.stores = before;
        produce_fuel_chain(sim, 1);
        for (usize i = 0; i < 4; ++i) EXPECT_NEAR(building.stores[i], after[i], 1e-4) << name_of(kind) << i;
        EXPECT_NEAR(sim.sides[0].resources.water, water, 1e-4);
    }
}

struct FuelColony : testing::Test {
    Simulation sim = empty_world();
    BuildingIndex spare, compressor, electrolyzer, sabatier, plant, pad;

    FuelColony() {
        add_building(sim, MainBase, at(0, 0));
        spare = add_building(sim, Reactor, at(-100, -60));
        for (int i = 0; i < 4; ++i) add_building(sim, Reactor, at(-100, 40 * i));
        for (int i = 0; i < 8; ++i) add_building(sim, Warehouse, at(-60 + 60 * (i % 4), 60 + 50 * (i / 4)));
        compressor = add_building(sim, Compressor, at(0, -100));
        electrolyzer = add_building(sim, Electrolyzer, at(0, -50));
        sabatier = add_building(sim, Sabatier, at(55, -80));
        plant = add_building(sim, FuelPlant, at(70, -10));
        pad = add_building(sim, LandingPad, at(140, -50));
        add_robots(sim, 16, at(-45, -30));
    }
    Stores& stores(BuildingIndex building) { return sim.buildings[building].stores; }

    f32 carried(LoadKind kind) const {
        f32 sum = 0;
        for (u32 unit = 0; unit < unit_count(sim); ++unit) sum += carries(sim, unit, kind) ? sim.unit_load[unit] : 0;
        return sum;
    }
    f32 carried(Substance substance) const { return carried(load_kind_of(substance)); }

    bool has_no_fuel_carriers() const {
        return std::ranges::none_of(sim.unit_haul_job, [](FuelPlantIndex plant) { return bool(plant); });
    }

    RobotIndex loaded_carrier() {
        stores(compressor)[MAIN_OUTPUT] = 400;
        EXPECT_TRUE(run_until(sim, 2000, [&] { return carried(Substance::CO2) > 0; }));
        return std::ranges::max_element(sim.unit_load) - sim.unit_load.begin();
    }
};

TEST_F(FuelColony, TurnsWaterIntoFuelOnThePadAndMakesNothingFromNothing) {
    Resources& stock = sim.sides[0].resources;
    stock.water = 8000;
    ASSERT_TRUE(run_until(sim, 45'000, [&] { return stores(pad)[MAIN_OUTPUT] > 100; })) << stores(pad)[MAIN_OUTPUT];

    // Only a load that does not fit into its buffer is lost, so what is left can fall short but never exceed.
    const f32 methane_used = sim.fuel_made / 4.6f;
    EXPECT_LE(stock.water + carried(Substance::Water) + stores(electrolyzer)[FIRST_INPUT],
              8000 - 9 * sim.hydrogen_made + 2.25f * sim.methane_made + 2);
    EXPECT_NEAR(stores(electrolyzer)[MAIN_OUTPUT] + carried(Substance::H2) + stores(sabatier)[SECOND_INPUT],
                sim.hydrogen_made - 0.5f * sim.methane_made, 0.1);
    EXPECT_LE(stores(electrolyzer)[SECOND_OUTPUT] + carried(Substance::O2) + stores(plant)[SECOND_INPUT],
              8 * sim.hydrogen_made - 3.6f * methane_used + 0.1f);
    EXPECT_NEAR(stores(sabatier)[MAIN_OUTPUT] + carried(Substance::CH4) + stores(plant)[FIRST_INPUT],
                sim.methane_made - methane_used, 0.1);
    EXPECT_NEAR(stores(plant)[MAIN_OUTPUT] + carried(LoadKind::Fuel) + stores(pad)[MAIN_OUTPUT], sim.fuel_made, 0.1);
    EXPECT_EQ(stock.regolith, STARTING_RESOURCES.regolith);
    EXPECT_EQ(stock.metal, STARTING_RESOURCES.metal);
}

TEST_F(FuelColony, RefuelsItsHopperFromThePlant) {
    ASSERT_EQ(sim.hoppers.size(), 1u);
    Hopper& hopper = sim.hoppers[0];
    hopper.fuel_kg = 6600;
    stores(plant)[MAIN_OUTPUT] = 1500;
    ASSERT_TRUE(run_until(sim, 2000, [&] { return hopper.refuel_kg_s > 0; }));
    EXPECT_NEAR(hopper.refuel_kg_s, 20, 1e-3);
    ASSERT_TRUE(run_until(sim, 6000, [&] { return hopper.fuel_kg == HOPPER_TANK_KG; })) << hopper.fuel_kg;
    EXPECT_NEAR(stores(plant)[MAIN_OUTPUT] + carried(LoadKind::Fuel) + stores(pad)[MAIN_OUTPUT], 500, 0.5);
    EXPECT_EQ(std::ranges::count(sim.unit_haul_job, FuelPlantIndex{0}), 2);
}

TEST_F(FuelColony, FillsAPadBesideItsHopperAndStops) {
    stores(pad)[MAIN_OUTPUT] = 3500;
    stores(plant)[MAIN_OUTPUT] = 2000;
    run_ticks(sim, 4000);
    EXPECT_EQ(stores(pad)[MAIN_OUTPUT], PAD_TANK_KG);
    EXPECT_NEAR(stores(plant)[MAIN_OUTPUT] + carried(LoadKind::Fuel), 1700, 0.01);

    sim.hoppers[0].fuel_kg -= 1000;
    EXPECT_TRUE(run_until(sim, 6000,
                          [&] { return sim.hoppers[0].fuel_kg == HOPPER_TANK_KG && stores(pad)[MAIN_OUTPUT] > 3600; }));
}

TEST_F(FuelColony, ADistantColonyWithoutHandsNeitherTakesThemNorKeepsThemFromTheirWork) {
    const BuildingIndex abroad = add_building(sim, FuelPlant, at(5070, 0));
    add_building(sim, LandingPad, at(5140, 0));
    stores(plant)[MAIN_OUTPUT] = 500;
    stores(abroad)[MAIN_OUTPUT] = 4000;
    EXPECT_TRUE(run_until(sim, 3000, [&] { return stores(pad)[MAIN_OUTPUT] > 300; }));
    EXPECT_EQ(stores(abroad)[MAIN_OUTPUT], 4000);
}

// Over 3 km from home, and out of reach for the robots of both.
struct TwoFuelColonies : FuelColony {
    BuildingIndex store_abroad = add_building(sim, MainBase, at(5000, 0));
    BuildingIndex plant_abroad = add_building(sim, FuelPlant, at(5070, -10));
    BuildingIndex pad_abroad = add_building(sim, LandingPad, at(5140, -50));
    BuildingIndex electrolyzer_abroad = add_building(sim, Electrolyzer, at(5000, -50));
    std::vector<RobotIndex> settlers = add_robots(sim, 6, at(4955, -30));

    usize settlers_held_by(Holds holds) const {
        return usize(std::ranges::count_if(settlers, [&](RobotIndex unit) { return held_by(sim, unit, holds); }));
    }
    void put_water_into(BuildingIndex store, f32 kg) {
        stores(store)[STORED_WATER] += kg;
        sim.sides[0].resources.water += kg;
    }
};

TEST_F(TwoFuelColonies, FetchASubstanceOnlyWithinReach) {
    const BuildingIndex compressor_abroad = add_building(sim, Compressor, at(5000, -100));
    stores(compressor)[MAIN_OUTPUT] = 50;
    stores(compressor_abroad)[MAIN_OUTPUT] = 400;
    std::vector<SubstanceRequest> requests;
    list_substance_requests(sim, 0, requests);
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].source, compressor);

    stores(compressor)[MAIN_OUTPUT] = 0;
    list_substance_requests(sim, 0, requests);
    EXPECT_TRUE(requests.empty());
}

TEST_F(FuelColony, FetchesFromTheMakerBesideRatherThanFromAFullerOneFarAway) {
    stores(compressor)[MAIN_OUTPUT] = 50;
    stores(add_building(sim, Compressor, at(2900, 0)))[MAIN_OUTPUT] = 400;
    std::vector<SubstanceRequest> requests;
    list_substance_requests(sim, 0, requests);
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].source, compressor);
}

TEST_F(TwoFuelColonies, MakeFuelFromWaterWhereNoSabatierIsNear) {
    put_water_into(store_abroad, 200);
    EXPECT_TRUE(run_until(sim, 3000, [&] { return stores(plant_abroad)[MAIN_OUTPUT] > 3; }));
    EXPECT_EQ(stores(plant)[FIRST_INPUT], 0);
}

TEST_F(TwoFuelColonies, SendNobodyForWaterOutOfReach) {
    const BuildingIndex full_store = spare.value + 5;
    ASSERT_EQ(sim.buildings[full_store].kind, Warehouse);
    put_water_into(full_store, 900);
    run_ticks(sim, 60);
    EXPECT_EQ(settlers_held_by(hold::SubstanceJob), 0u);

    put_water_into(store_abroad, 60);
    run_ticks(sim, 2);
    EXPECT_GT(settlers_held_by(hold::SubstanceJob), 0u);
    put_water_into(store_abroad, -60);
    run_ticks(sim, 2);
    EXPECT_EQ(settlers_held_by(hold::SubstanceJob), 0u);
}

TEST_F(TwoFuelColonies, GiveEachPadItsCarriersUntilItIsFull) {
    stores(plant)[MAIN_OUTPUT] = 9000;
    stores(plant_abroad)[MAIN_OUTPUT] = 4000;
    EXPECT_TRUE(run_until(sim, 3000, [&] { return stores(pad_abroad)[MAIN_OUTPUT] > 300; }));
    EXPECT_EQ(settlers_held_by(hold::FuelJob), 2u);
    EXPECT_EQ(std::ranges::count(sim.unit_haul_job, FuelPlantIndex{0}), 2);

    ASSERT_TRUE(run_until(sim, 1000, [&] { return carried(LoadKind::Fuel) >= 380; }));
    stores(pad)[MAIN_OUTPUT] = stores(pad_abroad)[MAIN_OUTPUT] = PAD_TANK_KG;
    const auto fuel_left = [&] {
        return stores(plant)[MAIN_OUTPUT] + stores(plant_abroad)[MAIN_OUTPUT] + carried(LoadKind::Fuel);
    };
    const f32 before = fuel_left();
    EXPECT_TRUE(run_until(sim, 3000, [&] { return has_no_fuel_carriers(); }));
    EXPECT_EQ(carried(LoadKind::Fuel), 0);
    EXPECT_NEAR(fuel_left(), before, 0.01);
}

TEST_F(TwoFuelColonies, BringNoFuelToAPadOutOfReach) {
    stores(plant)[MAIN_OUTPUT] = 1000;
    ASSERT_TRUE(run_until(sim, 2000, [&] { return carried(LoadKind::Fuel) > 700; }));
    stores(pad)[MAIN_OUTPUT] = PAD_TANK_KG;
    EXPECT_TRUE(run_until(sim, 3000, [&] { return has_no_fuel_carriers(); }));
    EXPECT_NEAR(stores(plant)[MAIN_OUTPUT], 1000, 0.01);
}

TEST_F(FuelColony, FetchesFromAnotherPlantWhenItsOwnStaysEmpty) {
    stores(plant)[MAIN_OUTPUT] = 100;
    ASSERT_TRUE(run_until(sim, 2000, [&] { return stores(plant)[MAIN_OUTPUT] == 0; }));
    stores(add_building(sim, FuelPlant, at(70, 60)))[MAIN_OUTPUT] = 1000;
    EXPECT_TRUE(run_until(sim, 3000, [&] { return stores(pad)[MAIN_OUTPUT] > 800; }));
    EXPECT_TRUE(run_until(sim, 4000, [&] { return has_no_fuel_carriers(); })) << "no plant has fuel";
}

TEST_F(FuelColony, BringsFuelBackWhenItsPadIsGone) {
    stores(plant)[MAIN_OUTPUT] = 1000;
    ASSERT_TRUE(run_until(sim, 2000, [&] { return carried(LoadKind::Fuel) > 700; }));
    apply_command(sim, cmd::RemoveBuilding{0, pad});
    EXPECT_TRUE(run_until(sim, 3000, [&] { return has_no_fuel_carriers(); }));
    EXPECT_NEAR(stores(plant)[MAIN_OUTPUT], 1000, 0.01);
}

TEST_F(FuelColony, AsksOnlyForWhatIsWorthATrip) {
    const struct {
        BuildingIndex maker;
        Stores made;
        Substance asked;
    } cases[] = {{compressor, {37.4f}, Substance::None},
                 {compressor, {37.5f}, Substance::CO2},
                 {electrolyzer, {9.375f, 37}, Substance::H2},
                 {electrolyzer, {9, 37.5f}, Substance::O2},
                 {sabatier, {37.5f}, Substance::CH4}};
    std::vector<SubstanceRequest> requests;
    for (const auto& [maker, made, asked] : cases) {
        stores(maker) = made;
        list_substance_requests(sim, 0, requests);
        stores(maker) = {};
        ASSERT_EQ(requests.size(), asked == Substance::None ? 0u : 1u);
        if (!requests.empty()) {
            EXPECT_EQ(requests[0].substance, asked);
        }
    }
}

TEST_F(FuelColony, OrderToASubstanceCarrierHolds) {
    const RobotIndex unit = loaded_carrier();
    const DVec3 target = at(-20, -200);
    sim.unit_selected[unit] = true;
    apply_command(sim, cmd::Move{target});
    sim.unit_selected[unit] = false;

    EXPECT_TRUE(run_until(sim, 1500, [&] { return distance_m(sim.unit_pos[unit], target) < 3; }));
    EXPECT_FALSE(held_by(sim, unit, hold::Carrier));
    EXPECT_EQ(sim.unit_load[unit], 0);
}

TEST_F(FuelColony, CarrierBeforeAFullBufferGivesUpItsJob) {
    const RobotIndex unit = loaded_carrier();
    stores(sabatier)[FIRST_INPUT] = substance_capacity(*sim.specs, Sabatier);
    run_ticks(sim, 1800);
    EXPECT_TRUE(is_loaded(sim, unit));
    EXPECT_TRUE(run_until(sim, 1800, [&] { return !held_by(sim, unit, hold::Carrier); }));
    EXPECT_FALSE(is_loaded(sim, unit));
}

TEST_F(FuelColony, CarrierDeliversToTheSameBuildingAfterAnotherIsRemoved) {
    loaded_carrier();
    apply_command(sim, cmd::RemoveBuilding{0, spare});
    const BuildingIndex moved = sabatier.value - 1;
    EXPECT_TRUE(run_until(sim, 2000, [&] { return stores(moved)[FIRST_INPUT] >= 150; }));
}

} // namespace
} // namespace vantrel::test
