#include "base/log.h"
#include "simulation/hoppers/hoppers.h"
#include "simulation/world/hopper_stance.h"
#include "support/world.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace vantrel::simulation {
namespace {

using namespace test;

class Crew : public testing::Test {
protected:
    Crew() { add_building(sim, BuildingKind::LandingPad, at(0, 0)); }

    Hopper& hopper() { return sim.hoppers[0]; }
    f64 from_hopper(RobotIndex unit) { return distance_m(sim.unit_pos[unit], hopper().pos); }
    auto towing() const { return std::ranges::count(sim.unit_tow_hopper, HopperIndex{0}); }

    void strand_hopper(f64 east_m) {
        hopper().pos = at(east_m, 0);
        hopper().state = HopperState::LandedWild;
    }

    // They stand in the cabin, about to walk down the ramp.
    std::vector<RobotIndex> unload_fresh_crew(u32 count) {
        const std::vector<RobotIndex> robots = add_robots(sim, count, at(0, 40));
        EXPECT_TRUE(run_until(sim, 900, [&] { return ramp_is_open(hopper()); }));
        apply_command(sim, cmd::HopperBoard{.ids = robots});
        apply_command(sim, cmd::HopperUnload{0});
        return robots;
    }

    Simulation sim = empty_world();
};

TEST_F(Crew, OnlyListedRobotsOfTheSideWithinSixtyMetresBoard) {
    const std::vector<RobotIndex> listed{add_robot(sim, at(0, 59)), add_robot(sim, at(0, 61)),
                                         add_robot(sim, at(30, 0), 1)};
    const RobotIndex selected = add_robot(sim, at(0, 30));
    apply_command(sim, cmd::Select{.ids = {selected}});

    apply_command(sim, cmd::HopperBoard{.ids = listed});
    EXPECT_EQ(hopper().passengers, std::vector{listed[0]});
    EXPECT_TRUE(sim.unit_selected[selected]);

    apply_command(sim, cmd::HopperBoard{});
    EXPECT_EQ(hopper().passengers, (std::vector{listed[0], selected}));
    EXPECT_FALSE(sim.unit_selected[selected]);
}

TEST_F(Crew, WhoWasSentToAHopperIsLeftThereForTwoMinutes) {
    for (const BuildingKind work : {BuildingKind::Fabricator, BuildingKind::Extractor}) {
        sim = empty_world();
        add_building(sim, BuildingKind::LandingPad, at(0, 0));
        add_building(sim, BuildingKind::MainBase, at(0, -70));
        add_building(sim, BuildingKind::Reactor, at(0, -120));
        add_deposit(sim, at(70, -70));
        sim.sides[0].resources.regolith = 100; // no mine is emptied into full stores
        apply_command(sim, cmd::SetBuildingCarriers{0, add_building(sim, work, at(70, -70)), 2});
        const RobotIndex called = add_robot(sim, at(0, 90)), moved = add_robot(sim, at(0, 100));
        apply_command(sim, cmd::MatchOrder{0, {called}, at(0, 50)});
        apply_command(sim, cmd::MatchOrder{0, {moved}, at(0, 70)});
        ASSERT_TRUE(run_until(sim, 1200, [&] { return !sim.has_move[called]; }));
        run_ticks(sim, 3590);
        EXPECT_EQ(sim.unit_role_changes[called], 0u) << name_of(work);
        EXPECT_GT(sim.unit_role_changes[moved], 0u) << name_of(work);
        sim.sides[0].resources.regolith = 100;
        run_ticks(sim, 40);
        EXPECT_GT(sim.unit_role_changes[called], 0u) << name_of(work);
    }
}

TEST_F(Crew, WhoWasSentToAHopperAndThenElsewhereMayBeTakenOnAtOnce) {
    add_building(sim, BuildingKind::MainBase, at(0, -70));
    add_building(sim, BuildingKind::Reactor, at(0, -120));
    apply_command(sim, cmd::SetBuildingCarriers{0, add_building(sim, BuildingKind::Fabricator, at(70, -70)), 2});
    const RobotIndex unit = add_robot(sim, at(0, 60));
    apply_command(sim, cmd::MatchOrder{0, {unit}, at(0, 50)});
    run_ticks(sim, 300);
    apply_command(sim, cmd::Gather{0, {unit}, add_deposit(sim, at(0, 60), DepositKind::Regolith, 10)});
    EXPECT_TRUE(run_until(sim, 1800, [&] { return bool{sim.unit_workshop_slot[unit]}; }));
}

TEST_F(Crew, ASideThatBoardsAllItsRobotsKeepsThemAboard) {
    const std::vector<RobotIndex> robots = add_robots(sim, 3, at(0, 40));
    ASSERT_TRUE(run_until(sim, 900, [&] { return hopper().ramp_opened; }));
    apply_command(sim, cmd::HopperBoard{.ids = robots});
    run_ticks(sim, 60);
    EXPECT_EQ(hopper().passengers, robots);
}

TEST_F(Crew, TheLastOfASideGetOutOnceTheirPadIsLost) {
    const struct {
        HopperState state;
        bool has_pad, others_outside, get_out;
    } cases[] = {{HopperState::LandedWild, false, false, true}, {HopperState::Crashed, false, false, true},
                 {HopperState::Ready, false, false, true},      {HopperState::Manual, false, false, false},
                 {HopperState::Ready, true, false, false},      {HopperState::Ready, false, true, false}};
    for (const auto& [state, has_pad, others_outside, get_out] : cases) {
        sim = empty_world();
        add_building(sim, BuildingKind::LandingPad, at(0, 0));
        const std::vector<RobotIndex> robots = add_robots(sim, 3, at(0, 40));
        if (others_outside) add_robot(sim, at(0, 100));
        run_ticks(sim, 900);
        apply_command(sim, cmd::HopperBoard{.ids = robots});
        if (!has_pad) apply_command(sim, cmd::RemoveBuilding{0, 0});
        hopper().state = state;
        run_ticks(sim, 3500);
        EXPECT_EQ(hopper().passengers, robots) << "they may be about to take off";
        run_ticks(sim, 200);
        EXPECT_EQ(hopper().passengers.empty(), get_out) << int(state) << has_pad << others_outside;
    }
}

TEST_F(Crew, TenRideAndAllWalkDownTheRampAtTheOtherEnd) {
    const std::vector<RobotIndex> robots = add_robots(sim, 12, at(0, 40));
    add_building(sim, BuildingKind::LandingPad, at(0, 2000));
    for (const DVec3 target : {at(0, 2000), at(2000, 2000)}) {
        log::Capture log;
        apply_command(sim, cmd::HopperBoard{.ids = robots});
        EXPECT_TRUE(log.contains("погружено 10 (на борту 10)"));
        apply_command(sim, cmd::HopperLaunch{0, target});
        apply_command(sim, cmd::HopperUnload{0});
        ASSERT_TRUE(run_until(sim, 9000, [&] { return hopper().ramp_opened; }));
        ASSERT_EQ(hopper().passengers.size(), 10u); // two stayed at home, so these wait for the order

        apply_command(sim, cmd::HopperUnload{0});
        const HopperAxes axes = hopper_axes(hopper());
        for (int tick = 0; tick < 450; ++tick) {
            run_ticks(sim, 1);
            for (usize unit = 0; unit < 10; ++unit) {
                const DVec3 offset = (sim.unit_pos[unit] - hopper().pos) * PLANET_RADIUS_M;
                if (dot(offset, axes.forward) > 15) continue;
                ASSERT_LT(std::abs(dot(offset, axes.side)), 4.3) << unit << " at " << tick;
            }
        }
        for (usize unit = 0; unit < 10; ++unit) EXPECT_NEAR(from_hopper(unit), 36, 8) << unit;
    }
}

TEST_F(Crew, NobodyGetsOutInTheAir) {
    const std::vector<RobotIndex> robots = add_robots(sim, 3, at(0, 40));
    run_ticks(sim, 1);
    apply_command(sim, cmd::HopperBoard{.ids = robots});
    apply_command(sim, cmd::HopperCockpit{0});
    apply_command(sim, cmd::HopperCtl{.throttle = 1});
    run_ticks(sim, 150);
    for (const bool autopilot : {false, true}) {
        if (autopilot) apply_command(sim, cmd::HopperAutoLand{0});
        apply_command(sim, cmd::HopperUnload{0});
        EXPECT_EQ(hopper().passengers, robots) << autopilot;
    }
    hopper().fuel_kg = 0;
    ASSERT_TRUE(run_until(sim, 900, [&] { return hopper().state == HopperState::Crashed; }));
    apply_command(sim, cmd::HopperUnload{0});
    EXPECT_TRUE(hopper().passengers.empty());
}

TEST_F(Crew, AMoveOrderGivenOnTheRampIsCarriedOutAtItsFoot) {
    const std::vector<RobotIndex> robots = unload_fresh_crew(4);
    const DVec3 target = at(-150, 60); // behind the hopper
    apply_command(sim, cmd::MatchOrder{.ids = robots, .target = target});

    run_ticks(sim, 90);
    for (const RobotIndex unit : robots) EXPECT_TRUE(sim.unit_in_hopper_zone[unit]) << unit.value;
    run_ticks(sim, 2400);
    for (const RobotIndex unit : robots) EXPECT_LT(distance_m(sim.unit_pos[unit], target), 8) << unit.value;
}

TEST_F(Crew, AnAttackOrderGivenOnTheRampIsKept) {
    const std::vector<RobotIndex> robots = unload_fresh_crew(4);
    const RobotIndex enemy = add_robot(sim, at(80, 40), 1);
    apply_command(sim, cmd::SetMatchMode{true}); // the enemy stays where it is
    apply_command(sim, cmd::MatchAttack{.ids = robots, .enemy = enemy});
    EXPECT_TRUE(run_until(sim, 900, [&] { return !is_alive(sim, enemy); }));
}

TEST_F(Crew, AHopperIsTowedOffABuildingThatHoldsItsCrewBack) {
    add_building(sim, BuildingKind::RoboFactory, at(86, 0));
    strand_hopper(80);
    add_robots(sim, 5, at(120, 30));
    EXPECT_TRUE(run_until(sim, 6000, [&] { return hopper().state == HopperState::Ready; }));
}

TEST_F(Crew, FiveRobotsTowAStrandedHopperOntoItsPad) {
    strand_hopper(80);
    add_robots(sim, 4, at(120, 30));
    run_ticks(sim, 600);
    EXPECT_EQ(towing(), 0) << "four cannot move it";
    EXPECT_EQ(hopper().pos, at(80, 0));

    add_robots(sim, 3, at(120, -30));
    ASSERT_TRUE(run_until(sim, 1500, [&] { return distance_m(hopper().pos, at(0, 0)) < 50; }));
    EXPECT_EQ(towing(), 5);
    const auto footprint = std::ranges::find(sim.obstacles, 0, &Obstacle::owner);
    EXPECT_LT(distance_m(footprint->centre, hopper().pos), 1.1);

    // One who is called away is replaced.
    apply_command(sim, cmd::MatchOrder{.ids = {0}, .target = at(300, 300)});
    ASSERT_TRUE(run_until(sim, 2000, [&] { return hopper().state == HopperState::Ready; }));
    EXPECT_GT(from_hopper(0), 100);
    EXPECT_EQ(towing(), 0);
    run_ticks(sim, 1);
    EXPECT_EQ(hopper().pos, sim.buildings[0].normal);
    EXPECT_EQ(hopper().altitude_m, 0);
}

TEST_F(Crew, GatherersAndThoseWhomThePlayerSentThereTowToo) {
    strand_hopper(80);
    apply_command(sim, cmd::Gather{0, add_robots(sim, 3, at(120, 60)), add_deposit(sim, at(150, 60))});
    apply_command(sim, cmd::Select{.ids = add_robots(sim, 2, at(200, 0))});
    apply_command(sim, cmd::Move{.target = at(100, 10)});
    EXPECT_TRUE(run_until(sim, 6000, [&] { return hopper().state == HopperState::Ready; }));
}

TEST_F(Crew, TheTowingCrewIsFreeOnceAPilotTakesOver) {
    strand_hopper(80);
    add_robots(sim, 5, at(120, 30));
    run_ticks(sim, 10);
    ASSERT_EQ(towing(), 5);

    apply_command(sim, cmd::HopperCockpit{0});
    run_ticks(sim, 1);
    EXPECT_EQ(towing(), 0);
}

TEST_F(Crew, AHopperThatLandedByHandIsTowedIfItHasTooLittleFuelForAnyLaunch) {
    const struct {
        f32 fuel_kg;
        f64 from_pad_m;
        HopperState state;
        int towing;
    } cases[] = {{0, 80, HopperState::LandedWild, 5}, {300, 80, HopperState::LandedWild, 5},
                 {320, 80, HopperState::Ready, 0},    {0, 29, HopperState::Ready, 0}, // the pad fills its tank there
                 {0, 31, HopperState::LandedWild, 5}, {300, 799, HopperState::LandedWild, 5},
                 {300, 801, HopperState::Ready, 0}, // may be boarded
                 {0, 801, HopperState::LandedWild, 0}};
    add_robots(sim, 5, at(400, 30));
    for (const auto& [fuel_kg, from_pad_m, state, crew] : cases) {
        hopper().pos = at(from_pad_m, 0);
        hopper().fuel_kg = fuel_kg;
        hopper().state = HopperState::Ready;
        run_ticks(sim, 1);
        EXPECT_EQ(hopper().state, state) << fuel_kg << " kg at " << from_pad_m;
        EXPECT_EQ(towing(), crew) << fuel_kg << " kg at " << from_pad_m;
        release_tow_crew(sim, 0);
    }
}

TEST_F(Crew, NobodyTowsToAPadBeyondEightHundredMetres) {
    strand_hopper(801);
    add_robots(sim, 5, at(850, 0));
    run_ticks(sim, 10);
    EXPECT_EQ(towing(), 0);
}

} // namespace
} // namespace vantrel::simulation
