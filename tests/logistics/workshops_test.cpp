#include "simulation/logistics/jobs.h"
#include "support/world.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <numeric>

namespace vantrel::test {
namespace {

using namespace simulation;
using enum BuildingKind;

struct Workshops : testing::Test {
    Simulation sim = empty_world();
    FactionState& faction = sim.sides[0];
    BuildingIndex first;
    BuildingIndex second;

    Workshops() {
        add_building(sim, MainBase, at(0, 0));
        add_building(sim, Reactor, at(0, 60));
        add_building(sim, Reactor, at(0, 100));
        add_building(sim, Warehouse, at(0, -60));
        first = add_building(sim, Fabricator, at(70, 0));
        second = add_building(sim, Fabricator, at(70, -60));
        faction.resources = {.metal = 0, .regolith = 600};
    }
    void ask_for_crew(BuildingIndex workshop, u32 crew) {
        apply_command(sim, cmd::SetBuildingCarriers{0, workshop, crew});
    }
    i64 crew_of(WorkshopIndex workshop) const { return std::ranges::count(sim.unit_workshop_slot, workshop); }

    // A unit of regolith becomes a unit of metal, so their sum never changes.
    f32 all_goods() const {
        const auto sum = [](const std::vector<f32>& list) { return std::accumulate(list.begin(), list.end(), 0.0f); };
        return faction.resources.regolith + faction.resources.metal + faction.factory_metal + sum(sim.unit_load) +
               sum(faction.workshop_regolith) + sum(faction.workshop_metal);
    }
};

TEST_F(Workshops, AreSuppliedAndEmptiedAndNothingIsLost) {
    add_robots(sim, 8, at(35, 30));
    ask_for_crew(first, 3);
    ask_for_crew(second, 3);
    const bool smelted =
        run_until(sim, 20'000, [&] { return faction.resources.metal > 400 || std::abs(all_goods() - 600) > 0.2f; });
    EXPECT_TRUE(smelted) << faction.resources.metal;
    EXPECT_NEAR(all_goods(), 600, 0.2);
    EXPECT_EQ(sim.gave_up_count[0], 0u);
}

TEST_F(Workshops, CrewCarriesMetalToAFactoryThatHasOrders) {
    const BuildingIndex factory = add_building(sim, RoboFactory, at(-70, 0));
    faction.resources = {.metal = 100};
    add_robots(sim, 2, at(35, 30));
    ask_for_crew(first, 2);
    run_ticks(sim, 300);
    EXPECT_EQ(faction.resources.metal, 100);

    sim.buildings[factory].queued = 1;
    EXPECT_TRUE(run_until(sim, 5000, [&] { return unit_count(sim) == 3; }));
    EXPECT_NEAR(all_goods(), 100 - METAL_PER_ROBOT, 0.01);
}

TEST_F(Workshops, CrewSuppliesAFactoryAbroadThatHasMetalButNoCrewOfItsOwn) {
    const BuildingIndex abroad = add_building(sim, MainBase, at(1500, 0));
    add_building(sim, Reactor, at(1500, 60));
    sim.buildings[add_building(sim, RoboFactory, at(1430, 0))].queued = 1;
    const BuildingIndex workshop = add_building(sim, Fabricator, at(1570, 0));
    sim.buildings[0].colony = 1;
    sim.buildings[abroad].colony = 2;
    faction.resources = {.metal = 300};
    const RobotIndex at_home = add_robot(sim, at(35, 30)), beside_factory = add_robot(sim, at(1535, 30));
    sim.unit_colony[at_home] = 1;
    sim.unit_colony[beside_factory] = 2;
    ask_for_crew(first, 1);
    ask_for_crew(workshop, 1);
    run_ticks(sim, 10);
    EXPECT_EQ(sim.unit_dest_kind[beside_factory], Job::FetchStoreMetal);
    EXPECT_EQ(sim.unit_dest_kind[at_home], Job::None);

    sim.unit_state[beside_factory] = UnitState::Dead;
    run_ticks(sim, 1);
    EXPECT_EQ(sim.unit_dest_kind[at_home], Job::FetchStoreMetal);
}

TEST_F(Workshops, CrewIsSpreadEvenlyAndShrinksWithoutLosingLoads) {
    add_robots(sim, 5, at(70, 40));
    const RobotIndex too_far = add_robot(sim, at(70, 1010));
    ask_for_crew(first, 3);
    ask_for_crew(second, 3);
    run_ticks(sim, 1);
    EXPECT_EQ(crew_of(0), 3);
    EXPECT_EQ(crew_of(1), 2);
    EXPECT_FALSE(sim.unit_workshop_slot[too_far]);

    ASSERT_TRUE(run_until(sim, 2000, [&] { return is_loaded(sim, 4); }));
    ask_for_crew(first, 1);
    ask_for_crew(second, 0);
    EXPECT_TRUE(run_until(sim, 3000, [&] { return crew_of(0) + crew_of(1) == 1; }));
    EXPECT_NEAR(all_goods(), 600, 0.2);
}

TEST_F(Workshops, CrewAndGoodsStayWithTheirWorkshopWhenAnotherIsRemoved) {
    add_robots(sim, 2, at(35, -30));
    ask_for_crew(second, 2);
    ASSERT_TRUE(run_until(sim, 3000, [&] { return faction.workshop_regolith[1] > 0; }));
    const f32 waiting = faction.workshop_regolith[1];

    apply_command(sim, cmd::RemoveBuilding{0, first});
    const Resources refunded = faction.resources;
    const f32 goods = all_goods();
    EXPECT_EQ(crew_of(0), 2);
    EXPECT_EQ(faction.workshop_regolith, std::vector{waiting});
    EXPECT_TRUE(run_until(sim, 5000, [&] { return faction.resources.metal > refunded.metal + 50; }));
    EXPECT_NEAR(all_goods(), goods, 0.2);
}

TEST_F(Workshops, CrewTurnsToTheMetalWhenOnlyAnotherColonyHasRegolithLeft) {
    const BuildingIndex abroad = add_building(sim, MainBase, at(2000, 0));
    faction.derived.warehouse_colonies = {1, 1, 2};
    const RobotIndex unit = add_robot(sim, at(35, 30));
    sim.unit_colony[unit] = 1;
    faction.workshop_crew[0] = 1;
    run_ticks(sim, 5);
    ASSERT_EQ(sim.unit_dest_kind[unit], Job::FetchRegolith);

    for (Building& building : sim.buildings) content_of(building, Good::Regolith) = 0;
    faction.resources.regolith = content_of(sim.buildings[abroad], Good::Regolith) = 200;
    faction.workshop_metal[0] = 30;
    EXPECT_TRUE(run_until(sim, 2000, [&] { return faction.resources.metal == 30; }));
}

TEST_F(Workshops, NoMoreAreSentThanTheirOwnColonyCanLoad) {
    add_building(sim, RoboFactory, at(-70, 0));
    const BuildingIndex abroad = add_building(sim, Warehouse, at(2000, 0));
    faction.derived.warehouse_colonies = {1, 1, 2};
    for (const RobotIndex unit : add_robots(sim, 10, at(35, 30))) sim.unit_colony[unit] = 1;
    faction.workshop_crew = {5, 5};
    faction.queue_count = 1;
    faction.resources = {.metal = 550, .regolith = 600};
    for (const auto& [good, at_home] : {std::pair{Good::Metal, 50.0f}, {Good::Regolith, 100.0f}}) {
        content_of(sim.buildings[0], good) = at_home;
        content_of(sim.buildings[abroad], good) = 500;
    }
    run_ticks(sim, 5);
    EXPECT_EQ(std::ranges::count(sim.unit_dest_kind, Job::FetchStoreMetal), 2);
    EXPECT_EQ(std::ranges::count(sim.unit_dest_kind, Job::FetchRegolith), 3);
}

TEST_F(Workshops, NoMoreMetalIsFetchedThanTheFactoriesTakeAndNobodyTurnsBackWithIt) {
    const BuildingIndex factory = add_building(sim, RoboFactory, at(-70, 0));
    sim.buildings[factory].queued = 100;
    add_robots(sim, 10, at(35, 30));
    faction.workshop_crew = {5, 5};
    faction.resources = {.metal = 1000};
    faction.factory_metal = FACTORY_METAL_CAPACITY - 2 * FULL_LOAD;
    run_ticks(sim, 5);
    EXPECT_EQ(std::ranges::count(sim.unit_dest_kind, Job::FetchStoreMetal), 3);

    const bool returned = run_until(sim, 6000, [&] {
        faction.factory_metal = max(faction.factory_metal, FACTORY_METAL_CAPACITY - FULL_LOAD);
        return std::ranges::count(sim.unit_dest_kind, Job::DeliverStoreMetal) != 0;
    });
    EXPECT_FALSE(returned);
}

TEST_F(Workshops, LeaveTheRegolithAloneWhileThereIsNoRoomForTheirMetal) {
    add_deposit(sim, at(-60, 0), DepositKind::Regolith, 5000);
    sim.buildings[0].colony = 1;
    faction.resources = {.metal = 1250, .regolith = 200};
    add_robots(sim, 6, at(35, 30));
    ask_for_crew(first, 3);
    ask_for_crew(second, 3);
    EXPECT_TRUE(run_until(sim, 20'000, [&] { return faction.resources.regolith >= 1000; }));

    faction.resources.metal = 600;
    EXPECT_TRUE(run_until(sim, 20'000, [&] { return faction.resources.metal >= 1200; }));
}

TEST_F(Workshops, IdleHandsAreKeptByTheFullStoreWhileTheirMetalHasNoRoom) {
    const RobotIndex unit = add_robot(sim, at(105, 0));
    ask_for_crew(first, 1);
    const struct {
        f32 metal, regolith, waiting_metal;
        KeptBy reason;
    } cases[] = {{1250, 1230, FULL_LOAD, KeptBy::FullStore},
                 {1250, 0, FULL_LOAD - 1, KeptBy::MissingRegolith},
                 {0, 0, 0, KeptBy::MissingRegolith}};
    for (const auto& [metal, regolith, waiting_metal, reason] : cases) {
        faction.resources = {.metal = metal, .regolith = regolith};
        faction.workshop_metal[0] = waiting_metal;
        run_ticks(sim, 5);
        EXPECT_EQ(sim.unit_kept_by[unit], reason) << metal << " " << regolith << " " << waiting_metal;
    }
}

TEST_F(Workshops, NobodyIsMovedWithHisRegolithToOneThatTakesNone) {
    faction.resources.metal = 1250;
    faction.workshop_metal = {100, 0};
    faction.workshop_crew = {1, 1};
    for (const RobotIndex unit : add_robots(sim, 2, at(35, 30))) {
        sim.unit_workshop_slot[unit] = 1;
        sim.unit_load[unit] = FULL_LOAD;
        sim.unit_load_kind[unit] = LoadKind::Regolith;
    }
    run_ticks(sim, 1);
    EXPECT_EQ(crew_of(1), 2);
}

TEST_F(Workshops, LeaveAPlayerWithMetalInPlentyTheRegolithForAnyBuilding) {
    add_building(sim, RoboFactory, at(-70, 0));
    add_deposit(sim, at(-60, 60), DepositKind::Regolith, 5000);
    sim.buildings[0].colony = 1;
    faction.resources = {.metal = 500, .regolith = 60};
    add_robots(sim, 2, at(35, 30));
    ask_for_crew(first, 2);
    EXPECT_TRUE(run_until(sim, 9000, [&] { return faction.resources.regolith >= 300; }));
    EXPECT_TRUE(run_until(sim, 9000, [&] { return faction.resources.metal >= 580; }));
    EXPECT_GE(faction.resources.regolith, 299);
}

TEST_F(Workshops, BeginWithTheRegolithAtWhichDiggingEndsAndGoOnDownToFifty) {
    add_deposit(sim, at(-200, 0));
    ask_for_crew(first, 1);
    const std::pair<f32, bool> steps[] = {{189, false}, {190, true}, {50, true}, {49, false}, {150, false}};
    for (const auto& [stock, open] : steps) {
        faction.resources.regolith = stock;
        run_ticks(sim, 1);
        EXPECT_EQ(faction.workshop_shift, open) << stock;
    }
}

} // namespace
} // namespace vantrel::test
