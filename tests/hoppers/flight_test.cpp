#include "base/log.h"
#include "base/parallel.h"
#include "planet/terrain.h"
#include "simulation/hoppers/guidance.h"
#include "simulation/hoppers/hoppers.h"
#include "simulation/hoppers/landing_site.h"
#include "simulation/hoppers/orders.h"
#include "simulation/sites/placement.h"
#include "simulation/snapshot/snapshot.h"
#include "simulation/world/hopper_stance.h"
#include "support/world.h"
#include "vocabulary/hopper.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace vantrel::simulation {
namespace {

using namespace test;

Simulation world_with_pad() {
    Simulation sim = empty_world();
    add_building(sim, BuildingKind::LandingPad, at(0, 0));
    run_ticks(sim, 1);
    return sim;
}

Simulation world_with_wild_hopper() {
    Simulation sim = empty_world();
    const DVec3 place = at(0, 0);
    sim.hoppers.push_back({.pos = place,
                           .altitude_m = 2.6,
                           .heading = tangent_basis(place).first,
                           .body_up = place,
                           .state = HopperState::LandedWild});
    return sim;
}

bool run_to_touchdown(Simulation& sim, u64 most_ticks) {
    return run_until(sim, most_ticks, [&] {
        return sim.hoppers[0].state != HopperState::Flying && sim.hoppers[0].state != HopperState::Manual;
    });
}

bool is_in_the_way(const Simulation& sim) { return std::ranges::count(sim.obstacles, 0, &Obstacle::owner) > 0; }

// All of it falls to the south.
std::shared_ptr<const Terrain> steep_ground() {
    return std::make_shared<const Terrain>(Terrain{.levels = one_level({{1e6f, 0, -1e6f}, 1, 3}), .flat = false});
}

// Metres from its destination at which a hopper comes down.
f64 miss_m(usize passengers, f64 distance, f32 fuel_kg = HOPPER_TANK_KG) {
    const DVec3 start = at(0, 0);
    Hopper hopper{.passengers = std::vector<RobotIndex>(passengers),
                  .pos = start,
                  .launch_from = start,
                  .body_up = start,
                  .fuel_kg = fuel_kg,
                  .ground_m = 0};
    hopper.launch_to = great_circle_step(start, tangent_basis(start).first, angle_of_metres(distance));
    for (u64 tick = 0; tick < 3600 * TICKS_PER_SECOND; ++tick) {
        if (fly_hop(hopper, tick, TICK_DT)) return distance_m(hopper.pos, hopper.launch_to);
    }
    return INF;
}

TEST(Hop, EveryAcceptedFlightLandsWithinReachOfItsPad) {
    std::array<f64, HOPPER_SEATS + 1> worst{};
    parallel_for(worst.size(), 1, [&](usize begin, usize end) {
        for (usize passengers = begin; passengers < end; ++passengers) {
            for (f64 distance = 1000; distance <= hopper_range_m(HOPPER_TANK_KG, passengers); distance += 1000)
                worst[passengers] = max(worst[passengers], miss_m(passengers, distance));
        }
    });
    for (const f64 miss : worst) EXPECT_LT(miss, PAD_REACH_M);
}

TEST(Hop, APartFilledTankKeepsItsPromiseToo) {
    for (const f32 fuel_kg : {400, 600, 1000, 1400, 1885, 2127, 2200, 2300, 2400, 2600, 2800, 3000, 4000, 6000})
        for (const usize passengers : {0, 4, 10})
            for (const f64 share : {0.2, 0.6, 1.0}) {
                const f64 distance = share * hopper_range_m(fuel_kg, passengers);
                if (distance < SHORTEST_HOP_M) continue;
                EXPECT_LT(miss_m(passengers, distance, fuel_kg), PAD_REACH_M) << fuel_kg << " kg, " << distance << " m";
            }
}

// With little more than its landing reserve a hopper cannot boost, and takes twice as long.
TEST(Hop, TheShownTimeRunsDownToTheLanding) {
    const struct {
        f64 distance;
        f32 fuel_kg;
        u32 passengers;
    } cases[] = {{1'500, 7600, 0}, {9'000, 2250, 10}, {9'000, 2700, 10}, {20'000, 1885, 0}, {120'000, 5000, 4}};
    for (const auto& [distance, fuel_kg, passengers] : cases) {
        Simulation sim = world_with_pad();
        add_robot(sim, at(200, 0));
        apply_command(sim, cmd::HopperBoard{.ids = add_robots(sim, passengers, at(0, 40))});
        sim.hoppers[0].fuel_kg = fuel_kg;
        apply_command(sim, cmd::HopperLaunch{0, at(distance, 0)});
        std::vector<f32> shown_s;
        for (; sim.hoppers[0].state == HopperState::Flying; run_ticks(sim, TICKS_PER_SECOND))
            shown_s.push_back(snapshot(sim)->hoppers[0].lands_in_s);
        ASSERT_GT(shown_s.size(), 60u);
        for (usize second = 0; second < shown_s.size(); ++second)
            ASSERT_NEAR(shown_s[second], shown_s.size() - second, 3 + 0.05 * f64(shown_s.size()))
                << distance << " m, second " << second;
    }
}

TEST(Hop, RangeFollowsFuelAndLoad) {
    EXPECT_NEAR(hopper_range_m(7600, 0), 235e3, 1e3);
    EXPECT_NEAR(hopper_range_m(7600, 10), 169e3, 1e3);
    EXPECT_NEAR(hopper_range_m(1885, 0), 22e3, 100);
}

TEST(Hop, ALaunchCanBeRefused) {
    const struct {
        HopperState state;
        f64 east_m;
        const char* line;
    } cases[] = {{HopperState::Ready, 900, nullptr},
                 {HopperState::Ready, 240e3, "240 км не по силам — с этим запасом топлива дальность 235 км"},
                 {HopperState::LandedWild, 5000, "дикая посадка"}};
    for (const auto& [state, east_m, line] : cases) {
        Simulation sim = world_with_pad();
        sim.hoppers[0].state = state;
        log::Capture log;
        apply_command(sim, cmd::HopperLaunch{0, at(east_m, 0)});
        apply_command(sim, cmd::HopperLaunch{1, at(5000, 0)});
        EXPECT_EQ(sim.hoppers[0].state, state);
        EXPECT_TRUE(line ? log.contains(line) : log.lines.empty()) << east_m;
    }
}

TEST(Hop, EndsReadyOnlyOnAPadOfItsOwnSide) {
    for (const Side pad_side : BOTH_SIDES) {
        Simulation sim = world_with_pad();
        add_building(sim, BuildingKind::LandingPad, at(3000, 4000), pad_side);
        ASSERT_TRUE(is_in_the_way(sim));
        apply_command(sim, cmd::HopperLaunch{0, at(3000, 4000)});
        EXPECT_FALSE(is_in_the_way(sim));

        ASSERT_TRUE(run_to_touchdown(sim, 30'000));
        const Hopper& hopper = sim.hoppers[0];
        EXPECT_EQ(hopper.state, pad_side == 0 ? HopperState::Ready : HopperState::LandedWild);
        EXPECT_EQ(hopper.legs, 1);
        EXPECT_FALSE(ramp_is_open(hopper));
        EXPECT_TRUE(is_in_the_way(sim));
    }
}

TEST(Descent, BringsTheFirstRobotDownAndLetsItOut) {
    Simulation sim = empty_world();
    const RobotIndex crew = add_robot(sim, at(0, 0));
    orbital_descent(sim, 0, at(0, 0));
    orbital_descent(sim, 0, at(0, 0));
    orbital_descent(sim, 1, at(5000, 0)); // has nobody to send
    ASSERT_EQ(sim.hoppers.size(), 1u);
    EXPECT_TRUE(sim.unit_aboard[crew]);
    run_ticks(sim, 300);
    EXPECT_NEAR(snapshot(sim)->hoppers[0].lands_in_s, (458 - 300) * TICK_DT, 0.5);

    ASSERT_TRUE(run_to_touchdown(sim, 1000));
    const Hopper& hopper = sim.hoppers[0];
    EXPECT_NEAR(static_cast<f64>(sim.tick), 458, 5);
    EXPECT_NEAR(hopper.fuel_kg, 1885, 20);
    EXPECT_LT(distance_m(hopper.pos, hopper.launch_to), PAD_REACH_M);

    const u64 touchdown = sim.tick;
    ASSERT_TRUE(run_until(sim, 300, [&] { return !sim.unit_aboard[crew]; }));
    EXPECT_NEAR(static_cast<f64>(sim.tick - touchdown), 7.1 * 30, 2);
    EXPECT_TRUE(run_until(sim, 600, [&] { return distance_m(sim.unit_pos[crew], hopper.pos) > 31; }));
}

TEST(Descent, KeepsHullAndRampOffBoulders) {
    for (u64 seed = 1; seed <= 100; ++seed) {
        Simulation sim = empty_world();
        sim.rock_field = seed;
        add_robot(sim, at(0, 0));
        orbital_descent(sim, 0, at(0, 0));
        EXPECT_FALSE(boulder_within(sim, sim.hoppers[0].launch_to, HOPPER_REACH_M)) << "seed " << seed;
    }
}

TEST(Descent, TheSidesComeDownApart) {
    Simulation sim = empty_world();
    for (const Side side : BOTH_SIDES) add_robot(sim, at(0, 0), side);
    for (const Side side : BOTH_SIDES) orbital_descent(sim, side, at(0, 0));
    EXPECT_GE(distance_m(sim.hoppers[0].launch_to, sim.hoppers[1].launch_to), 2890);
}

TEST(GroundContact, OnFlatGround) {
    Simulation sim = world_with_wild_hopper();
    run_ticks(sim, 1);
    const Hopper& hopper = sim.hoppers[0];
    EXPECT_FLOAT_EQ(hopper.ground_m, 2.6f);
    for (const f32 leg : hopper.leg_lengths) EXPECT_FLOAT_EQ(leg, 5.35f);
    EXPECT_FLOAT_EQ(hopper.sill_m, 7.1f);
}

TEST(GroundContact, OnASlopeEveryFootAndTheRampMeetTheGround) {
    Simulation sim = world_with_wild_hopper();
    sim.terrain = steep_ground();
    run_ticks(sim, 1);
    const Hopper& hopper = sim.hoppers[0];
    const f64 base = sim.terrain->height_at(hopper.pos) + hopper.altitude_m;
    const auto ground = [&](DVec3 way, f64 metres) {
        return sim.terrain->height_at(great_circle_step(hopper.pos, way, angle_of_metres(metres)));
    };

    const HopperAxes axes = hopper_axes(hopper);
    EXPECT_GT(std::ranges::max(hopper.leg_lengths), std::ranges::min(hopper.leg_lengths) + 2);
    for (usize leg = 0; leg < 6; ++leg) {
        const f64 drop = hopper.leg_lengths[leg];
        EXPECT_NEAR(base + 3.05 - drop, ground(axes.leg_direction(leg), foot_distance_m(drop)) + 0.3, 0.2) << leg;
    }
    EXPECT_NEAR(base + 4.25 - hopper.sill_m, ground(axes.forward, ramp_end_m(hopper.sill_m)) - 0.25, 0.1);
}

TEST(Cockpit, TheAutopilotLandsSoftlyFromFortyMetres) {
    Simulation sim = world_with_wild_hopper();
    apply_command(sim, cmd::HopperCockpit{0});
    sim.hoppers[0].altitude_m = 40;
    sim.hoppers[0].velocity = sim.hoppers[0].heading * 15;
    log::Capture log;
    apply_command(sim, cmd::HopperAutoLand{0});
    apply_command(sim, cmd::HopperCtl{.throttle = 1}); // no longer heard

    ASSERT_TRUE(run_to_touchdown(sim, 900));
    EXPECT_EQ(sim.hoppers[0].state, HopperState::Ready);
    EXPECT_TRUE(log.contains("УСПЕШНАЯ посадка (грунт), наклон 1°, касание 2.0 м/с"));
    EXPECT_TRUE(is_in_the_way(sim));
}

// With its nose at the horizon and at full speed, as the cockpit's help has it fly.
TEST(Cockpit, TheAutopilotEndsItsDriftBeforeItTouchesDown) {
    const struct {
        f64 height_m, drift, pitch;
        f32 fuel_kg;
        u32 passengers;
    } cases[] = {{20, 98, 0, 7000, 0}, {3, 98, 0.2, 7600, 10}, {2, 0, -1, 3000, 0}, {100, 98, 0, 102, 0}};
    for (const bool steep : {false, true}) {
        for (const auto& [height_m, drift, pitch, fuel_kg, passengers] : cases) {
            Simulation sim = world_with_wild_hopper();
            if (steep) sim.terrain = steep_ground();
            run_ticks(sim, 1);
            Hopper& hopper = sim.hoppers[0];
            apply_command(sim, cmd::HopperCockpit{0});
            hopper.passengers.resize(passengers);
            hopper.altitude_m += height_m;
            hopper.velocity = hopper.heading * drift;
            hopper.pitch = pitch;
            hopper.fuel_kg = fuel_kg;
            apply_command(sim, cmd::HopperCockpitExit{0});
            ASSERT_TRUE(run_to_touchdown(sim, 3000));
            EXPECT_EQ(hopper.state, HopperState::Ready)
                << height_m << " m, " << drift << " m/s" << (steep ? ", steep" : "");
        }
    }
}

TEST(Cockpit, WhoTurnsOnTheSpotKeepsHisFuelAndHisSeat) {
    for (const bool on_pad : {false, true}) {
        Simulation sim = on_pad ? world_with_pad() : world_with_wild_hopper();
        if (!on_pad) sim.terrain = steep_ground();
        run_ticks(sim, 1);
        const Hopper& hopper = sim.hoppers[0];
        apply_command(sim, cmd::HopperCockpit{0});
        const auto turn = [&] {
            for (int tick = 0; tick < 90; ++tick) {
                apply_command(sim, cmd::HopperCtl{.turn = 0.03f});
                run_ticks(sim, 1);
            }
        };
        turn();
        EXPECT_EQ(hopper.fuel_kg, HOPPER_TANK_KG);
        EXPECT_EQ(hopper.altitude_m, hopper.ground_m);

        apply_command(sim, cmd::HopperCtl{.rcs = 1});
        run_ticks(sim, 3);
        EXPECT_GT(hopper.altitude_m, hopper.ground_m);
        turn();
        EXPECT_EQ(hopper.state, HopperState::Manual) << (on_pad ? "on a pad" : "on a slope");
    }
}

// Its pad lies lower than the ground on which the hopper stands elsewhere.
TEST(Cockpit, WhoHasBarelyTakenOffFliesAwayFromHisPad) {
    Simulation sim = world_with_pad();
    Hopper& hopper = sim.hoppers[0];
    apply_command(sim, cmd::HopperCockpit{0});
    hopper.altitude_m = 0.2;
    hopper.pitch = 0;
    apply_command(sim, cmd::HopperCtl{.throttle = 1});
    run_ticks(sim, 10 * TICKS_PER_SECOND);
    EXPECT_EQ(hopper.state, HopperState::Manual);
    EXPECT_GT(distance_m(hopper.pos, at(0, 0)), 100);
}

TEST(Cockpit, APilotRestsClimbsAndHovers) {
    Simulation sim = world_with_pad();
    const Hopper& hopper = sim.hoppers[0];
    apply_command(sim, cmd::HopperCockpit{0});
    run_ticks(sim, 30);
    EXPECT_EQ(hopper.altitude_m, 0);
    EXPECT_EQ(hopper.fuel_kg, HOPPER_TANK_KG);

    apply_command(sim, cmd::HopperCtl{.pitch = 1, .throttle = 1.7f});
    run_ticks(sim, 150);
    EXPECT_NEAR(hopper.altitude_m, 45, 2); // 3.6 m/s^2 for five seconds
    EXPECT_NEAR(hopper.fuel_kg, HOPPER_TANK_KG - 5 * 20.39, 1);

    apply_command(sim, cmd::HopperCtl{});
    run_ticks(sim, 600);
    EXPECT_NEAR(dot(hopper.velocity, hopper.pos), 0, 0.01);
    EXPECT_EQ(hopper.state, HopperState::Manual);
}

TEST(Cockpit, AHardOrTiltedTouchdownLeavesAWreckThatFallsOver) {
    const struct {
        f64 sink, drift, pitch;
        bool survives;
    } cases[] = {{11, 15, 1.3, true}, {13, 0, 1.553, false}, {5, 21, 1.553, false}, {1, 0, 1.2, false}};
    for (const auto& [sink, drift, pitch, survives] : cases) {
        Simulation sim = world_with_wild_hopper();
        Hopper& hopper = sim.hoppers[0];
        apply_command(sim, cmd::HopperCockpit{0});
        hopper.altitude_m += 0.01;
        hopper.pitch = pitch;
        hopper.velocity = hopper.heading * drift - hopper.pos * sink;
        run_ticks(sim, 200);
        EXPECT_EQ(hopper.state, survives ? HopperState::Ready : HopperState::Crashed);
        EXPECT_NEAR(degrees(exact::acos(min(dot(hopper.body_up, hopper.pos), 1.0))), survives ? 0 : 80, 0.1);
    }
}

} // namespace
} // namespace vantrel::simulation
