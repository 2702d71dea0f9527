#include "simulation/movement/path_planning.h"

#include "planet/scatter.h"
#include "simulation/movement/obstacle_list.h"
#include "simulation/navigation/arcs.h"
#include "simulation/navigation/short_range.h"
#include "simulation/world/simulation.h"

namespace vantrel::simulation {
namespace {

constexpr f64 ROCK_BORDER_M = 120;
// A flow field reaches no farther from its centre, and the rocks of half a planet would stall the tick.
constexpr f64 FARTHEST_ROCK_M = 12'000;
constexpr f64 WAYPOINT_REACHED_M = 3;

void book(RouteCost cost, TickCounters& counters) {
    counters.route_checks += cost.checks;
    counters.route_obstacle_tests += cost.obstacle_tests;
}

} // namespace

void plan_unit_path(Simulation& sim, u32 unit, DVec3 goal, TickCounters& counters) {
    sim.unit_waypoints[unit].clear();
    sim.unit_path_goal[unit] = goal;

    const DVec3 start = sim.unit_pos[unit];
    const f64 reach_m = min(distance_m(start, goal) / 2 + ROCK_BORDER_M, FARTHEST_ROCK_M);
    std::vector<Obstacle> obstacles = obstacles_around(sim, normalize_or(start + goal, start), reach_m, 0);
    // No way leads around what the goal lies in, such as the footprint of a building under attack.
    std::erase_if(obstacles, [&](const Obstacle& obstacle) {
        return chord_squared(obstacle.centre, goal) < square(obstacle.radius);
    });
    if (!way_blocked(start, goal, obstacles, counters)) return;
    const std::optional<FlowField> field =
        FlowField::build(goal, start, obstacles, UNIT_CLEARANCE, FlowField::MARGIN_M);
    if (!field) return;
    const std::vector<DVec3> route = route_through(*field, start, obstacles, counters);
    sim.unit_waypoints[unit].assign(route.rbegin(), std::prev(route.rend()));
}

std::optional<DVec3> next_waypoint(Simulation& sim, u32 unit, DVec3 goal, f64 drift_m) {
    std::vector<DVec3>& waypoints = sim.unit_waypoints[unit];
    if (waypoints.empty()) return std::nullopt;
    if (farther_than(sim.unit_path_goal[unit], goal, drift_m))
        waypoints.clear();
    else if (is_within(waypoints.back(), sim.unit_pos[unit], WAYPOINT_REACHED_M))
        waypoints.pop_back();
    return waypoints.empty() ? std::nullopt : std::optional(waypoints.back());
}

std::vector<Obstacle> obstacles_around(const Simulation& sim, DVec3 centre, f64 reach_m, f64 small_rock_reach_m) {
    std::vector<Obstacle> obstacles = sim.obstacles;
    if (!sim.rock_field) return obstacles;
    std::vector<RockDisc> rocks;
    scatter::obstacle_rocks(*sim.rock_field, centre, angle_of_metres(reach_m), rocks);
    if (small_rock_reach_m > 0)
        scatter::small_rocks(*sim.rock_field, centre, angle_of_metres(small_rock_reach_m), rocks);
    remove_cleared_rocks(sim, rocks);
    append_rocks(rocks, obstacles);
    return obstacles;
}

bool way_blocked(DVec3 from, DVec3 to, std::span<const Obstacle> obstacles, TickCounters& counters) {
    RouteCost cost;
    const bool blocked = arc_blocked(from, to, obstacles, UNIT_CLEARANCE, cost);
    book(cost, counters);
    return blocked;
}

std::vector<DVec3> route_through(const FlowField& field, DVec3 from, std::span<const Obstacle> obstacles,
                                 TickCounters& counters) {
    RouteCost cost;
    std::vector<DVec3> route = simplify_path(field.trace_path(from), obstacles, UNIT_CLEARANCE, cost);
    book(cost, counters);
    return route;
}

} // namespace vantrel::simulation
