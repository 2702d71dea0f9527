#include "movement/arena.h"
#include "simulation/navigation/arcs.h"
#include "simulation/navigation/avoidance.h"
#include "simulation/navigation/formation.h"
#include "simulation/navigation/short_range.h"

#include <gtest/gtest.h>

namespace vantrel::simulation {
namespace {

using namespace arena;

constexpr f64 CLEARANCE = angle_of_metres(0.9);

TEST(Obstacle, AnEllipseIsMeasuredTowardThePoint) {
    Obstacle hall = rock(0, 0, 9);
    hall.half_a = angle_of_metres(4);
    hall.half_b = angle_of_metres(10);
    hall.axis = PLANE.axis_v;
    EXPECT_NEAR(hall.radius_toward(at(0, -50)) * PLANET_RADIUS_M, 10, 1e-6);
    EXPECT_NEAR(hall.radius_toward(at(50, 0)) * PLANET_RADIUS_M, 4, 1e-6);
    EXPECT_EQ(hall.radius_toward(hall.centre), hall.half_a);
    hall.half_a = 0;
    EXPECT_EQ(hall.radius_toward(at(50, 0)), hall.radius);
}

TEST(Arcs, DistanceIsToTheArcAndNotToItsCircle) {
    const struct {
        f64 arc_m;
        DVec2 point, closest;
    } cases[] = {{100, {40, 7}, {40, 0}},
                 {100, {130, 1}, {100, 0}},
                 {100, {-3, -4}, {0, 0}},
                 {0.5, {0.25, 2}, {0.25, 0}},
                 {0, {3, 4}, {0, 0}}};
    for (const auto& [arc_m, point, closest] : cases) {
        const DVec3 a = at(0, 0), b = at(arc_m, 0), p = at(point.x, point.y);
        const f64 apart_m = length(point - closest);
        EXPECT_LT(distance_m(closest_point_on_arc(a, b, p), at(closest.x, closest.y)), 1e-3) << point.x;
        EXPECT_TRUE(arc_within(a, b, {&p, 1}, angle_of_metres(apart_m + 1e-3))) << point.x;
        EXPECT_FALSE(arc_within(a, b, {&p, 1}, angle_of_metres(apart_m - 1e-3))) << point.x;
    }
    const DVec3 opposite = -at(50, 0);
    EXPECT_FALSE(arc_within(at(0, 0), at(100, 0), {&opposite, 1}, angle_of_metres(10)));
}

TEST(Arcs, WalkingAPolylineTurnsItsCornersAndStopsAtItsEnd) {
    const DVec3 line[] = {at(0, 0), at(100, 0), at(100, 50)};
    const struct {
        f64 walked_m;
        DVec2 place;
        DVec3 direction;
    } cases[] = {{-5, {0, 0}, PLANE.axis_u},
                 {30, {30, 0}, PLANE.axis_u},
                 {120, {100, 20}, PLANE.axis_v},
                 {999, {100, 50}, PLANE.axis_v}};
    for (const auto& expected : cases) {
        const PolylinePoint point = walk_polyline(line, angle_of_metres(expected.walked_m));
        EXPECT_LT(length(place_of(point.position) - expected.place), 1e-3) << expected.walked_m;
        EXPECT_GT(dot(point.direction, expected.direction), 0.9999) << expected.walked_m;
    }
}

TEST(TurnLimit, AgreesWithTheGeneralTurn) {
    const DVec3 position = at(0, 0);
    const TurnLimit limit(0.3);
    for (f64 angle = -3.1; angle < 3.14; angle += 0.07) {
        const DVec3 wanted = PLANE.axis_u * exact::cos(angle) + PLANE.axis_v * exact::sin(angle);
        EXPECT_LT(chord(limit.turn(position, PLANE.axis_u, wanted), turn_toward(position, PLANE.axis_u, wanted, 0.3)),
                  1e-9)
            << angle;
    }
}

TEST(Avoidance, SmallRocksDeflectLargeOnesRepelAndNothingBehindCounts) {
    const auto steer = [](Obstacle obstacle) {
        return steer_around_obstacles(at(0, 0), PLANE.axis_u, {{&obstacle, 1}, CLEARANCE});
    };
    const Steering past_small = steer(rock(2.5, -0.2, 1));
    EXPECT_TRUE(past_small.sliding);
    EXPECT_GT(dot(past_small.direction, PLANE.axis_v), 0.4);

    const Steering stalemate = steer(rock(6, -0.01, 5));
    EXPECT_FALSE(stalemate.sliding);
    EXPECT_GT(dot(stalemate.direction, PLANE.axis_v), 0.99);

    EXPECT_LT(chord(steer(rock(-2.5, 0.2, 1)).direction, PLANE.axis_u), 1e-12);
}

TEST(Avoidance, PushOutEasesTheDeepAndSparesTheGoal) {
    Obstacle hull = rock(0, 0, 10);
    hull.owner = 3;
    Obstacle leg = hull;
    leg.is_leg = true;
    const struct {
        const char* name;
        Obstacle obstacle;
        MoveGoal goal;
        f64 from_m, to_m;
    } cases[] = {
        {"grazing", hull, {}, 10.4, 10.9},
        {"deep", hull, {}, 7.9, 8.7},
        {"in the goal's zone", hull, {at(0, 0), 0.2}, 7.9, 7.9},
        {"the goal's hull", hull, {.owner = 3}, 7.9, 7.9},
        {"another's hull", hull, {.owner = 2}, 10.4, 10.9},
        {"the goal's leg", leg, {.owner = 3}, 10.4, 10.9},
        {"the leg of what is towed", leg, {.owner = 3, .all_parts = true}, 10.4, 10.4},
    };
    for (const auto& [name, obstacle, goal, from_m, to_m] : cases) {
        PushOutCost cost;
        EXPECT_NEAR(place_of(push_out_of_obstacles(at(from_m, 0), {{&obstacle, 1}, CLEARANCE, goal}, cost)).x, to_m,
                    1e-5)
            << name;
    }
}

TEST(Avoidance, ADetourLeavesAPocketByItsOpening) {
    const Obstacle pocket[] = {rock(4, 0, 3), rock(0, 4.5, 3), rock(-4.5, 0, 3)};
    EXPECT_LT(dot(detour_direction(at(0, 0), pocket, CLEARANCE, 10), PLANE.axis_v), -0.8);
}

TEST(Formation, FillsRingsAroundObstaclesAndKeepsWaysFromCrossing) {
    const std::vector<FormationSlot> seven = formation_slots(at(0, 0), 7, {}, CLEARANCE);
    EXPECT_EQ(seven[0].position, at(0, 0));
    EXPECT_LT(distance_m(seven[2].position, at(1.5, 2.598)), 1e-3);

    const Obstacle boulder = rock(0, 0, 5.5);
    for (const FormationSlot& slot : formation_slots(at(0, 0), 18, {&boulder, 1}, CLEARANCE))
        EXPECT_NEAR(distance_m(slot.position, at(0, 0)), 9, 1e-3);

    const DVec3 walkers[] = {at(-103, 0), at(-100, 0), at(-106, 0), at(-102, 0), at(-104, 0), at(-101, 0), at(-105, 0)};
    const std::vector<u32> slot_of = match_slots(at(0, 0), at(-103, 0), walkers, seven);
    EXPECT_NEAR(place_of(seven[slot_of[1]].position).x, 3, 1e-3);
    EXPECT_NEAR(place_of(seven[slot_of[2]].position).x, -3, 1e-3);
}

} // namespace
} // namespace vantrel::simulation
