#include "base/parallel.h"
#include "movement/arena_world.h"
#include "planet/scatter.h"
#include "runner/start/creation.h"
#include "simulation/movement/goal_walk.h"
#include "simulation/movement/group_move.h"
#include "simulation/movement/path_planning.h"
#include "simulation/movement/phases.h"
#include "simulation/robot_loop/robot_loop.h"
#include "simulation/world/activity.h"
#include "simulation/world/fingerprint.h"

#include <algorithm>
#include <numeric>

namespace vantrel::simulation {
namespace {

using namespace arena;

struct March : World {
    bool anyone_walks() const { return std::ranges::count(sim.has_move, 1) > 0; }

    // On its way east, round the other side of what its route avoids.
    RobotIndex add_robot_past_a_corner(f64 east_m) {
        const RobotIndex unit = add_robot(0, 0);
        order_move(sim, at(600, 0), std::array{unit});
        sim.groups[0].path = {at(0, 0), at(0, 80), at(600, 0)};
        sim.groups[0].length = angle_of_metres(685);
        sim.unit_pos[unit] = at(east_m, -60);
        return unit;
    }

    // Until all stand, failing at once when someone is inside one of the rocks.
    void march_among(std::span<const Obstacle> rocks, std::span<const RobotIndex> robots, u64 most_ticks) {
        while (anyone_walks()) {
            ASSERT_LT(sim.tick, most_ticks);
            run(1);
            for (const RobotIndex unit : robots) {
                for (const Obstacle& rock : rocks)
                    ASSERT_GE(chord(sim.unit_pos[unit], rock.centre), rock.radius)
                        << unit.value << " at tick " << sim.tick;
            }
        }
    }
};

TEST_F(March, TwoHundredCrossARockFieldAndFormUp) {
    sim.rock_field = 42;
    set_obstacles({rock(150, 0, 26), rock(150, 40, 26), rock(300, -20, 14), rock(330, 15, 9), rock(512, 0, 6)});
    const std::vector<Obstacle> rocks = obstacles_around(sim, at(250, 0), 500, 500);
    ASSERT_GT(rocks.size(), 60U);
    const std::vector<RobotIndex> robots = add_block(14, 15, -40);
    order_move(sim, at(500, 0), robots);
    EXPECT_GT(sim.groups.at(0).path.size(), 2U);

    ASSERT_NO_FATAL_FAILURE(march_among(rocks, robots, 200 * TICKS_PER_SECOND));
    run(10 * TICKS_PER_SECOND);
    EXPECT_TRUE(sim.groups.empty());
    for (const RobotIndex unit : robots) {
        EXPECT_LT(distance_m(sim.unit_pos[unit], at(500, 0)), 32) << unit.value;
        EXPECT_LT(distance_m(sim.unit_pos[unit], sim.unit_goal[unit]), 3) << unit.value;
    }
}

// These fields have a rock beside a lane, two that form a funnel, and one inside the formation.
TEST_F(March, NobodyIsLeftBehindAtARock) {
    for (const u64 seed : {2, 23, 25}) {
        sim = test::empty_world();
        sim.rock_field = seed;
        const std::vector<RobotIndex> robots = test::add_robots(sim, 200, at(0, 0));
        order_move(sim, at(500, 0), robots);
        EXPECT_TRUE(test::run_until(sim, 130 * TICKS_PER_SECOND, [&] { return !anyone_walks(); })) << seed;
        EXPECT_EQ(std::ranges::count(sim.unit_group_id, 1U), 200) << seed;
    }
}

TEST_F(March, RobotsCalledTogetherFromAfarMarchAsOne) {
    const std::array robots{add_robot(0, 0), add_robot(0, 300), add_robot(0, -300)};
    order_move(sim, at(2000, 0), robots);
    run(300 * TICKS_PER_SECOND);
    for (const RobotIndex unit : robots) EXPECT_NEAR(place(unit).y, 0, 10) << unit.value;
}

// The flow field of a march this long is too coarse for the streets of a colony.
TEST_F(March, AStragglerFindsItsWayOutOfAColony) {
    set_obstacles({rock(-30, -30, 11), rock(-30, 30, 11), rock(30, -30, 11), rock(30, 30, 11)});
    const RobotIndex straggler = add_robot(-13, -7), leader = add_robot(-147, -181);
    order_move(sim, at(-1176, -4000), std::array{straggler, leader});
    EXPECT_TRUE(test::run_until(sim, 200 * TICKS_PER_SECOND, [&] { return place(straggler).y < -500; }));
}

TEST_F(March, WhoIsAheadOfItsPlaceOnTheRouteIsNotLedBackThere) {
    const RobotIndex unit = add_robot_past_a_corner(400);
    rejoin_route(sim, unit);
    ASSERT_FALSE(sim.unit_waypoints[unit].empty());
    EXPECT_GT(place_of(sim.unit_waypoints[unit].back()).x, 400);
}

TEST_F(March, WhoPassedACornerAnotherWayWalksOnFromThere) {
    const RobotIndex unit = add_robot_past_a_corner(300);
    EXPECT_TRUE(test::run_until(sim, 90 * TICKS_PER_SECOND, [&] { return !sim.has_move[unit]; }));
    EXPECT_NEAR(place(unit).x, 600, 3);
}

TEST_F(March, ALoneRobotWalksFiveMetresASecondAndStopsAtItsGoal) {
    const RobotIndex unit = add_robot(0, 0);
    order_move(sim, at(0, 100), {&unit, 1});
    run(10 * TICKS_PER_SECOND);
    EXPECT_NEAR(place(unit).y, 50, 0.01);
    EXPECT_GT(dot(sim.unit_heading[unit], PLANE.axis_v), 0.9999);
    EXPECT_NEAR(sim.gait_speed[unit], 1, 0.01);
    EXPECT_EQ(sim.unit_activity[unit], Activity::ExecutingOrder);
    EXPECT_NEAR(sim.groups.at(0).progress * PLANET_RADIUS_M, 50, 0.5);

    run(15 * TICKS_PER_SECOND);
    EXPECT_NEAR(place(unit).y, 99.35, 0.05);
    EXPECT_EQ(sim.unit_activity[unit], Activity::AwaitingOrders);
    EXPECT_LT(sim.gait_speed[unit], 0.01);
}

TEST_F(March, ASecondOrderReplacesTheGroupAndCancelsAnAttack) {
    const std::vector<RobotIndex> robots = add_block(7, 1, 0);
    order_move(sim, at(200, 0), robots);
    sim.unit_attack_target[robots[0]] = add_robot(0, 50, 1);
    order_move(sim, at(-200, 0), robots);
    ASSERT_EQ(sim.groups.size(), 1U);
    EXPECT_EQ(sim.groups[0].id, 2U);
    EXPECT_FALSE(sim.unit_attack_target[robots[0]]);
    EXPECT_NEAR(sim.unit_lookahead[robots[0]], 53, 1e-3);
}

TEST_F(March, AWalkerSlowsAndQueuesBehindAMate) {
    const RobotIndex walker = add_robot(0, 0);
    const RobotIndex mate = add_robot(0, 0);
    const struct { f64 gap_m, pace; } cases[] = {{2.3, 1}, {2.0, 0.6}, {1.6, 0}, {2.0, 0}, {2.15, 0.9}};
    sim.tick = walker.value;
    for (const auto [gap_m, pace] : cases) {
        sim.unit_pos[walker] = at(0, 0);
        sim.unit_pos[mate] = at(gap_m, 0);
        send(walker, 50, 0);
        prepare_robot_loop(sim);
        run_robot_loop(sim, TICK_DT);
        EXPECT_NEAR(place(walker).x, pace * 5 / 30, 1e-4) << gap_m;
    }
}

TEST_F(March, MatesWhoseWaysCrossExchangeGoals) {
    const RobotIndex left = add_robot(0, 2), right = add_robot(0, -2);
    sim.unit_group_id[left] = sim.unit_group_id[right] = 9;
    send(left, 10, -4);
    send(right, 10, 4);
    run(10);
    EXPECT_EQ(sim.unit_goal[left], at(10, 4));
    EXPECT_EQ(sim.unit_goal[right], at(10, -4));
}

TEST_F(March, OverlappingRobotsPartButNotIntoARock) {
    set_obstacles({rock(53, 0, 2)});
    const RobotIndex a = add_robot(0, 0), b = add_robot(1, 0), at_rock = add_robot(50, 0);
    add_robot(49, 0);
    run(1);
    EXPECT_NEAR(place(a).x, -0.4, 1e-4);
    EXPECT_NEAR(place(b).x, 1.4, 1e-4);
    EXPECT_NEAR(place(at_rock).x, 50.1, 1e-4);
}

TEST_F(March, APlannedPathLeadsAroundAWall) {
    set_obstacles({rock(50, -15, 12), rock(50, 0, 12), rock(50, 15, 12)});
    const RobotIndex unit = add_robot(0, 0);
    plan_unit_path(sim, unit, at(0, 100), sim.counters);
    EXPECT_TRUE(sim.unit_waypoints[unit].empty());

    plan_unit_path(sim, unit, at(100, 0), sim.counters);
    ASSERT_GE(sim.unit_waypoints[unit].size(), 2U);
    EXPECT_EQ(sim.unit_waypoints[unit].front(), at(100, 0));
    EXPECT_GT(std::abs(place_of(sim.unit_waypoints[unit].back()).y), 25);
}

TEST_F(March, ARobotThatIsWalledInTriesDetoursAndThenGivesUp) {
    std::vector<Obstacle> ring;
    for (i32 k = 0; k < 12; ++k) ring.push_back({point_on_ring(at(0, 0), 16, k * TAU / 12), angle_of_metres(5)});
    set_obstacles(ring);
    const RobotIndex unit = add_robot(0, 0);
    send(unit, 100, 0);

    bool broke_free = false;
    while (sim.has_move[unit] && sim.tick < 120 * TICKS_PER_SECOND) {
        run(1);
        broke_free |= sim.unit_activity[unit] == Activity::BreakingFree;
        ASSERT_LT(length(place(unit)), 16);
    }
    EXPECT_TRUE(broke_free);
    EXPECT_FALSE(sim.has_move[unit]);
    EXPECT_EQ(sim.unit_activity[unit], Activity::PathBlocked);
}

// Such as one on its way to its parking place.
TEST_F(March, ARobotWithoutAnOrderGetsOutOfADeadEnd) {
    set_obstacles({rock(50, -12, 12), rock(50, 12, 12)});
    const RobotIndex unit = add_robot(0, 3);
    send(unit, 100, 0);
    EXPECT_TRUE(test::run_until(sim, 60 * TICKS_PER_SECOND, [&] { return place(unit).x > 98; }));
}

TEST_F(March, ATaskWithoutHeadwayIsGivenUpUnlessTheRobotQueuesOrIsSelected) {
    const struct {
        KeptBy kept_by;
        bool selected, match_mode, gives_up;
    } cases[] = {{KeptBy::Nothing, false, false, true},
                 {KeptBy::LoadingQueue, false, false, false},
                 {KeptBy::Nothing, true, false, false},
                 {KeptBy::Nothing, true, true, true}};
    for (const auto [kept_by, selected, match_mode, gives_up] : cases) {
        sim = test::empty_world();
        sim.match_mode = match_mode;
        const RobotIndex unit = add_robot(0, 0);
        order_move(sim, at(100, 0), {&unit, 1});
        sim.unit_selected[unit] = selected;
        for (; sim.tick < 26 * TICKS_PER_SECOND; ++sim.tick) {
            ASSERT_TRUE(sim.has_move[unit] || sim.tick >= 25 * TICKS_PER_SECOND);
            keep(sim, unit, kept_by);
            handle_stuck_robots(sim, TICK_DT);
        }
        EXPECT_EQ(!sim.has_move[unit], gives_up);
        EXPECT_EQ(sim.gave_up_count[0], gives_up);
        EXPECT_EQ(sim.unit_busy_until[unit] > sim.tick + 1700, gives_up);
    }
}

// Whoever has made no headway may plan a path at the end of its window.
TEST_F(March, RobotsThatBeganTogetherDoNotAllEndTheirWindowsInOneTick) {
    test::add_robots(sim, 600, at(0, 0));
    run(1);
    std::vector<u64> begun;
    for (u64 tick = 0; tick < 600; ++tick) {
        run(1);
        begun.push_back(u64(std::ranges::count(sim.window_start, sim.tick - 1)));
    }
    EXPECT_LE(std::ranges::max(begun), 20u);
    EXPECT_EQ(std::accumulate(begun.end() - 150, begun.end(), u64{}), 600u); // every robot has one in five seconds
}

TEST_F(March, ARobotFallsFromALedgeUnderMarsGravity) {
    const RobotIndex off_ledge = add_robot(0, 0), off_step = add_robot(10, 0), misplaced = add_robot(20, 0);
    sim.ground_height[off_ledge] = 2;
    sim.ground_height[off_step] = 0.3;
    sim.ground_height[misplaced] = 31;
    run(1);
    EXPECT_EQ(sim.unit_air[off_step], 0);
    EXPECT_EQ(sim.unit_air[misplaced], 0);
    run(29);
    EXPECT_NEAR(sim.unit_air[off_ledge], 2 - 3.71 / 2, 0.07);
    run(2);
    EXPECT_EQ(sim.unit_air[off_ledge], 0);
}

TEST_F(March, ARampIsEnteredOnlyAtItsFoot) {
    sim.hoppers.push_back({.pos = at(0, 0), .heading = PLANE.axis_u, .ramp = 1, .ground_m = 0});
    const RobotIndex unit = add_robot(0, 0);
    const struct {
        DVec2 place;
        bool on_ramp;
    } walk[] = {{{5, 0}, false}, {{-12, 0}, false}, {{19.9, 0}, false}, {{19.7, 2}, true},
                {{5, 0}, true},  {{-3, 2}, true},   {{12, 2.2}, false}};
    for (const auto& [place, on_ramp] : walk) {
        sim.unit_pos[unit] = at(place.x, place.y);
        update_ramp_zones(sim);
        EXPECT_EQ(sim.unit_in_hopper_zone[unit], on_ramp) << place.x;
    }
}

TEST(Threads, OneEightAndTheStrictOrderGiveTheSameWorld) {
    const auto play = [](usize threads, bool strict_order) {
        set_thread_limit(threads);
        Simulation sim = make_simulation(4000, 42, to_f32(PLANE.centre));
        sim.config.movedbg = sim.config.jamdbg = strict_order; // these keep the robots' turns in order
        sim.config.parallel_from = 0;
        sim.rock_field = 42;
        sim.at_war = true;
        std::vector<RobotIndex> army;
        for (i32 unit = 0; unit < 3000; ++unit) army.push_back(unit);
        order_move(sim, at(90, 0), army);
        for (i32 unit = 0; unit < 3000; unit += 50) sim.unit_attack_target[unit] = 4000 + unit;
        for (i32 unit = 4000; unit < 8000; unit += 20) sim.unit_pos[unit] = at(unit % 97 - 48, unit % 89 - 44);
        test::run_ticks(sim, 90);
        set_thread_limit(0);
        EXPECT_GT(std::ranges::count(sim.unit_state, UnitState::Dead), 0);
        return world_hash(sim);
    };
    const u64 expected = play(1, true);
    EXPECT_EQ(play(1, false), expected);
    EXPECT_EQ(play(8, false), expected);
}

} // namespace
} // namespace vantrel::simulation
