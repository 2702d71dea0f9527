#include "movement/arena.h"
#include "simulation/navigation/arcs.h"
#include "simulation/navigation/flow_field.h"

#include <gtest/gtest.h>

namespace vantrel::simulation {
namespace {

using namespace arena;

constexpr f64 CLEARANCE = angle_of_metres(0.9);

TEST(FlowField, ItsGridFollowsTheLengthOfTheWay) {
    EXPECT_FALSE(FlowField::build(at(20, 0), at(-20, 0), {}, CLEARANCE, 0));
    const Obstacle on_goal = rock(500, 0, 3);
    EXPECT_FALSE(FlowField::build(at(500, 0), at(-500, 0), {&on_goal, 1}, CLEARANCE, 40));
    EXPECT_TRUE(FlowField::build(at(504, 0), at(-500, 0), {&on_goal, 1}, CLEARANCE, 40)) << "beside the rock";

    const FlowField field = FlowField::build(at(500, 0), at(-500, 0), {}, CLEARANCE, 40).value();
    EXPECT_NEAR(field.grid.half_extent, 680, 1e-3);
    EXPECT_EQ(field.grid.cells_per_side, 227);
    EXPECT_FALSE(field.direction_at(at(0, 681)));
}

TEST(FlowField, LeadsOutOfADeadEndAndTheShortenedRouteStaysClear) {
    std::vector<Obstacle> cup;
    for (f64 along = -60; along <= 60; along += 10)
        cup.insert(cup.end(), {rock(0, along, 9), rock(along / 2 - 30, 60, 9), rock(along / 2 - 30, -60, 9)});
    const FlowField field = FlowField::build(at(150, 0), at(-30, 0), cup, CLEARANCE, 40).value();

    RouteCost cost;
    const std::vector<DVec3> route = simplify_path(field.trace_path(at(-30, 0)), cup, CLEARANCE, cost);
    EXPECT_LE(route.size(), 6U);
    EXPECT_EQ(route.back(), at(150, 0));
    for (usize k = 0; k + 1 < route.size(); ++k) EXPECT_FALSE(arc_blocked(route[k], route[k + 1], cup, 0, cost)) << k;
    EXPECT_TRUE(field.direction_at(at(0, 0))) << "a blocked cell leads to a free one";
}

TEST(FlowField, AVeryLongWayStillEndsAtItsGoal) {
    const Obstacle boulder = rock(0, 100, 5);
    const FlowField field = FlowField::build(at(7000, 0), at(-7000, 0), {&boulder, 1}, CLEARANCE, 40).value();
    EXPECT_EQ(field.grid.cells_per_side, 400);
    EXPECT_GT(dot(field.direction_at(at(5000, 10)).value(), PLANE.axis_u), 0.7);
    EXPECT_LT(dot(field.direction_at(at(7100, 10)).value(), PLANE.axis_u), -0.7);
}

} // namespace
} // namespace vantrel::simulation
