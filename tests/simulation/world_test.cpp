#include "runner/start/creation.h"
#include "simulation/world/fingerprint.h"
#include "simulation/world/spawn.h"
#include "simulation/world/unit_task.h"
#include "support/world.h"
#include "vocabulary/for_each_field.h"

#include <gtest/gtest.h>

namespace vantrel::simulation {
namespace {

using test::at;

TEST(Creation, TwoArmiesFaceTheStartAcrossAWall) {
    for (const Vec3 start : {to_f32(at(0, 0)), Vec3{0, 3, 0}}) {
        const Simulation sim = make_simulation(50, 7, start);
        const DVec3 middle = normalize(to_f64(start));
        ASSERT_EQ(unit_count(sim), 100u);
        for (u32 unit = 0; unit < 100; ++unit) {
            const Side side = unit >= 50;
            EXPECT_EQ(sim.unit_side[unit], side);
            EXPECT_LT(distance_m(sim.unit_pos[unit], point_on_ring(middle, 90, side ? 0 : PI)), 110.001);
            EXPECT_NEAR(dot(sim.unit_heading[unit], normalize(middle - sim.unit_pos[unit])), 1, 1e-6);
        }
        ASSERT_EQ(sim.obstacles.size(), 5u);
        EXPECT_LT(distance_m(sim.obstacles[4].centre, point_on_ring(middle, 80, PI / 2)), 1e-3);
    }
}

TEST(Spawning, TakesThreeDrawsAndGrowsEveryArray) {
    Simulation sim = make_simulation(0, 42, to_f32(at(0, 0)));
    const RobotIndex unit = spawn_unit(sim, at(5, 0), at(5, 9), 1, 0);
    EXPECT_EQ(unit, 1);
    EXPECT_LT(distance_m(sim.unit_pos[unit], at(5, 0)), 1e-6);
    EXPECT_EQ(sim.unit_phase[unit], TAU_F * (f32(3811751534u >> 8) * 0x1p-24f));
    for_each_field(static_cast<Robots&>(sim),
                   [](std::string_view name, const auto& array) { EXPECT_EQ(array.size(), 2u) << name; });
}

TEST(Spawning, FactoryRobotsWalkOutIntoRowsOfSix) {
    Simulation sim = test::empty_world();
    test::add_building(sim, BuildingKind::RoboFactory, at(0, 0));
    for (int k = 0; k < 7; ++k) spawn_factory_unit(sim, at(11, 0), at(21, 0), 0, false);
    EXPECT_LT(distance_m(sim.unit_pos[0], at(7.5, 0)), 1e-3);
    EXPECT_LT(distance_m(sim.unit_goal[0], at(15, 0)), 1e-3);
    EXPECT_LT(distance_m(sim.exit_slot[0], at(21, 8.5)), 1e-3);
    EXPECT_LT(distance_m(sim.exit_slot[5], at(21, -8.5)), 1e-3);
    EXPECT_LT(distance_m(sim.exit_slot[6], at(24.4, 8.5)), 1e-3);
}

TEST(Spawning, ASecondBatchGoesOnWithTheSpiral) {
    Simulation sim = test::empty_world();
    apply_command(sim, cmd::DebugSpawn{at(0, 0), 10, 0});
    apply_command(sim, cmd::DebugSpawn{at(0, 0), 1'000'000, 1});
    EXPECT_EQ(unit_count(sim), 10u + 4096u);
    EXPECT_NEAR(distance_m(sim.unit_pos[10], at(0, 0)), std::sqrt(10.0) * 3.2, 1e-3);
}

TEST(UnitTask, ResetDropsOnlyACarriersLoad) {
    Simulation sim = test::empty_world();
    test::add_robots(sim, 3, at(0, 0));
    sim.unit_load.assign(3, 40);
    sim.unit_deposit[0] = 0;
    sim.unit_workshop_slot[1] = 0;
    sim.unit_isru_job[2] = WATER_STOCK;
    sim.unit_load_kind[2] = load_kind_of(Substance::Water);
    for (u32 unit = 0; unit < 3; ++unit) reset_unit_task(sim, unit);
    EXPECT_EQ(sim.unit_load, (std::vector<f32>{40, 0, 0}));
    EXPECT_EQ(sim.unit_isru_job[2], NO_INDEX);
}

TEST(WorldHash, SeesEveryKindOfFieldAndTheDumpNamesIt) {
    Simulation original = make_simulation(2, 42, to_f32(at(0, 0)));
    test::add_building(original, BuildingKind::MainBase, at(300, 0));
    const std::pair<void (*)(Simulation&), const char*> changes[] = {
        {[](Simulation& sim) { sim.rng.state = 5; }, "rng.state = 5\n"},
        {[](Simulation& sim) { sim.unit_air[3] = -0.0f; }, "unit_air[3] = -0\n"},
        {[](Simulation& sim) {
             sim.unit_waypoints[1] = {{1, 2, 3}};
         },
         "unit_waypoints[1][0] = 1 2 3\n"},
        {[](Simulation& sim) { sim.buildings[0].rally = DVec3{}; }, "buildings[0].rally.present = 1\n"},
        {[](Simulation& sim) { sim.sides[1].derived.e_consume = 2; }, "sides[1].derived.e_consume = 2\n"},
        {[](Simulation& sim) {
             sim.deposit_changes[{4, -5}];
         },
         "deposit_changes[0].key.lat = -5\n"},
        {[](Simulation& sim) { sim.hoppers.emplace_back(); }, "hoppers[0].fuel_kg = 7600\n"},
    };
    for (const auto& [change, line] : changes) {
        Simulation changed = original;
        ASSERT_EQ(world_hash(changed), world_hash(original));
        change(changed);
        EXPECT_NE(world_hash(changed), world_hash(original)) << line;
        EXPECT_NE(dump_world(changed).find(line), std::string::npos) << line;
    }
}

TEST(WorldHash, InAMatchTheLocalSelectionChangesNothing) {
    Simulation here = test::empty_world();
    apply_command(here, cmd::SetMatchMode{true});
    const std::vector<RobotIndex> robots = test::add_robots(here, 6, at(0, 40));
    test::add_building(here, BuildingKind::MainBase, at(0, 0));
    test::add_building(here, BuildingKind::Fabricator, at(-50, 0));
    test::add_deposit(here, at(90, 0));
    Simulation there = here;
    apply_command(here, cmd::Select{robots});
    for (Simulation* sim : {&here, &there}) {
        apply_command(*sim, cmd::PlaceBuilding{0, BuildingKind::Reactor, at(0, -60), at(9, -60) - at(0, -60)});
        test::run_ticks(*sim, 600);
    }
    EXPECT_EQ(world_hash(here), world_hash(there));
}

TEST(Verdict, ComesAtTheLimitWhenBothSidesLive) {
    Simulation sim = make_simulation(3, 42, to_f32(at(0, 0)), {.match_limit = 600});
    apply_command(sim, cmd::SetMatchMode{true});
    test::run_ticks(sim, 599);
    EXPECT_FALSE(sim.verdict);
    test::run_ticks(sim, 5);
    EXPECT_EQ(sim.verdict, (Verdict{600, {3, 3}}));
}

TEST(Verdict, ASideLosesOnlyAfterItHasBeenSeen) {
    Simulation sim = test::empty_world();
    test::add_robot(sim, at(0, 0));
    apply_command(sim, cmd::SetMatchMode{true});
    test::run_ticks(sim, 10);
    const RobotIndex enemy = test::add_robot(sim, at(100, 0), 1);
    test::run_ticks(sim, 10);
    EXPECT_FALSE(sim.verdict);
    sim.unit_state[enemy] = UnitState::Dead;
    test::run_ticks(sim, 1);
    test::add_robot(sim, at(100, 0), 1);
    test::run_ticks(sim, 10);
    EXPECT_EQ(sim.verdict, (Verdict{21, {1, 0}}));
}

} // namespace
} // namespace vantrel::simulation
