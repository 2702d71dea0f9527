#include "simulation/navigation/avoidance.h"

#include "base/exact_math.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr f64 REPULSION = 1.6;
constexpr f64 SLIDE = 1.3;
constexpr f64 STALEMATE_SQ = 0.05;
constexpr f64 DEEP_INSIDE = angle_of_metres(1);
constexpr i32 PUSH_OUT_PASSES = 4;
constexpr f64 EASE_OUT = angle_of_metres(0.8);
constexpr f64 EASE_OUT_OF_A_WEDGE = angle_of_metres(2);
constexpr f64 SIDE_STEP_SIGHT = angle_of_metres(18);
constexpr i32 PROBE_DIRECTIONS = 24;
constexpr i32 SHORTEST_DETOUR_M = 2;

bool exempt(const Obstacle& obstacle, const MoveGoal& goal) {
    if (goal.point && chord_squared(obstacle.centre, *goal.point) < square(angle_of_metres(goal.radius_m))) return true;
    return goal.owner >= 0 && obstacle.owner == goal.owner && (goal.all_parts || !obstacle.is_leg);
}

f64 steering_margin(const Obstacle& obstacle) {
    const f64 widest = obstacle.owner >= 0 ? max(obstacle.radius, angle_of_metres(12)) : angle_of_metres(12);
    return clamp(1.6 * obstacle.radius, angle_of_metres(1.2), widest);
}

// The obstacle's extent plus `gap`, when `position` lies within that.
inline std::optional<f64> reach_over(const Obstacle& obstacle, DVec3 position, f64 gap) {
    const f64 chord_sq = chord_squared(position, obstacle.centre);
    if (chord_sq >= square(obstacle.outer_radius() + gap)) return std::nullopt;
    const f64 reach = obstacle.radius_toward(position) + gap;
    return chord_sq < reach * reach ? std::optional(reach) : std::nullopt;
}

DVec3 sideways(DVec3 position, DVec3 toward, DVec3 wanted) {
    const DVec3 side = cross(position, toward);
    return dot(side, wanted) < 0 ? -side : side;
}

bool deep_inside(DVec3 position, const Surroundings& around) {
    return std::ranges::any_of(around.obstacles, [&](const Obstacle& obstacle) {
        const std::optional<f64> reach = reach_over(obstacle, position, around.clearance);
        return reach && *reach - chord(position, obstacle.centre) > DEEP_INSIDE && !exempt(obstacle, around.goal);
    });
}

// Rounding can leave a point that was put on an edge just inside it. That does not count as being wedged.
bool push_to_edges(DVec3& position, const Surroundings& around, PushOutCost& cost) {
    constexpr f64 ON_THE_EDGE = angle_of_metres(1e-6);
    const u64 pushes_before = cost.pushes;
    cost.obstacle_tests += around.obstacles.size();
    for (const Obstacle& obstacle : around.obstacles) {
        const std::optional<f64> reach = reach_over(obstacle, position, around.clearance - ON_THE_EDGE);
        if (!reach || exempt(obstacle, around.goal)) continue;
        position = great_circle_step(obstacle.centre, tangent_toward(obstacle.centre, position), *reach + ON_THE_EDGE);
        ++cost.pushes;
    }
    return cost.pushes != pushes_before;
}

DVec3 push_out_of_wedge(DVec3 position, const Surroundings& around) {
    DVec3 away{};
    for (const Obstacle& obstacle : around.obstacles) {
        if (chord_squared(position, obstacle.centre) >= square(obstacle.radius + around.clearance)) continue;
        if (!exempt(obstacle, around.goal)) away -= tangent_toward(position, obstacle.centre);
    }
    away = reject(away, position);
    return length_squared(away) > 1e-18 ? great_circle_step(position, normalize(away), 2 * around.clearance) : position;
}

const Obstacle* nearest_obstacle_ahead(DVec3 position, DVec3 ahead, const Surroundings& around) {
    const Obstacle* nearest = nullptr;
    f64 nearest_gap = 0;
    for (const Obstacle& obstacle : around.obstacles) {
        if (!reach_over(obstacle, position, around.clearance + SIDE_STEP_SIGHT)) continue;
        if (exempt(obstacle, around.goal)) continue;
        if (dot(tangent_toward(position, obstacle.centre), ahead) <= -0.15) continue;
        const f64 gap = chord(position, obstacle.centre) - obstacle.radius;
        if (nearest != nullptr && gap >= nearest_gap) continue;
        nearest = &obstacle;
        nearest_gap = gap;
    }
    return nearest;
}

i32 free_run_m(DVec3 position, DVec3 direction, std::span<const Obstacle> obstacles, f64 clearance, i32 probe_m) {
    for (i32 metres = 1; metres <= probe_m; ++metres) {
        if (circle_holding(position + direction * angle_of_metres(metres), obstacles, clearance) != nullptr)
            return metres - 1;
    }
    return probe_m;
}

} // namespace

OpenGround open_ground_around(DVec3 position, std::span<const Obstacle> obstacles, f64 clearance) {
    OpenGround open{position, PI, PI};
    for (const Obstacle& obstacle : obstacles) {
        const f64 gap = chord(position, obstacle.centre) - obstacle.outer_radius() - clearance;
        open.steering_radius = clamp(gap - steering_margin(obstacle), 0.0, open.steering_radius);
        open.touching_radius = clamp(gap - angle_of_metres(1), 0.0, open.touching_radius);
    }
    return open;
}

ObstacleSet obstacles_close_to(DVec3 position, f64 range, std::span<const Obstacle> obstacles, f64 clearance) {
    ObstacleSet close{0};
    for (usize index = 0; index < obstacles.size(); ++index) {
        const Obstacle& obstacle = obstacles[index];
        const f64 reach = obstacle.outer_radius() + clearance + steering_margin(obstacle) + range;
        if (chord_squared(position, obstacle.centre) < square(reach)) close.add(index);
    }
    return close;
}

bool any_in_touch(DVec3 position, std::span<const Obstacle> obstacles, f64 clearance, ObstacleSet close) {
    bool touches = false;
    close.visit_in(obstacles, [&](const Obstacle& obstacle) {
        touches |= chord_squared(position, obstacle.centre) < square(obstacle.outer_radius() + clearance);
    });
    return touches;
}

const Obstacle* circle_holding(DVec3 position, std::span<const Obstacle> obstacles, f64 gap) {
    for (const Obstacle& obstacle : obstacles) {
        if (chord_squared(position, obstacle.centre) < square(obstacle.radius + gap)) return &obstacle;
    }
    return nullptr;
}

Steering steer_around_obstacles(DVec3 position, DVec3 wanted, const Surroundings& around, ObstacleSet close) {
    DVec3 steered = wanted;
    bool sliding = false;
    std::optional<DVec3> toward_nearest;
    f64 nearest = 0;
    close.visit_in(around.obstacles, [&](const Obstacle& obstacle) {
        const std::optional<f64> reach = reach_over(obstacle, position, around.clearance + steering_margin(obstacle));
        if (!reach || exempt(obstacle, around.goal)) return;

        const f64 distance = chord(position, obstacle.centre);
        const DVec3 toward = tangent_toward(position, obstacle.centre);
        if (!toward_nearest || distance < nearest) {
            toward_nearest = toward;
            nearest = distance;
        }
        if (dot(toward, wanted) <= 0) return;

        const f64 weight = clamp((*reach - distance) / *reach, 0.0, 1.0);
        steered -= toward * (REPULSION * weight);
        if (obstacle.owner < 0 && obstacle.radius >= SMALL_ROCK_RADIUS) return;
        steered += sideways(position, toward, wanted) * (SLIDE * weight);
        sliding = true;
    });

    steered = reject(steered, position);
    if (toward_nearest && length_squared(steered) < STALEMATE_SQ)
        return {sideways(position, *toward_nearest, wanted), sliding};
    return {normalize_or(steered, wanted), sliding};
}

DVec3 push_out_of_obstacles(DVec3 position, const Surroundings& around, PushOutCost& cost) {
    DVec3 pushed = position;
    i32 moving_passes = 0;
    while (moving_passes < PUSH_OUT_PASSES && push_to_edges(pushed, around, cost)) ++moving_passes;
    if (moving_passes == 0) return position;

    const bool wedged = moving_passes == PUSH_OUT_PASSES;
    if (wedged) pushed = push_out_of_wedge(pushed, around);
    const f64 limit = wedged ? EASE_OUT_OF_A_WEDGE : EASE_OUT;
    if (chord_squared(position, pushed) <= limit * limit || !deep_inside(position, around)) return pushed;
    return great_circle_step(position, tangent_toward(position, pushed), limit);
}

std::optional<DVec3> side_step_direction(DVec3 position, DVec3 target, const Surroundings& around, bool flip_on_tie) {
    constexpr f64 PROBE = angle_of_metres(4);
    constexpr f64 TIE = 1e-12;
    const Obstacle* obstacle = nearest_obstacle_ahead(position, tangent_toward(position, target), around);
    if (obstacle == nullptr) return std::nullopt;

    const DVec3 side = normalize(cross(position, tangent_toward(position, obstacle->centre)));
    const f64 this_side = chord(great_circle_step(position, side, PROBE), target);
    const f64 other_side = chord(great_circle_step(position, -side, PROBE), target);
    const bool flip = other_side <= this_side + TIE && (other_side < this_side - TIE || flip_on_tie);
    return flip ? -side : side;
}

DVec3 detour_direction(DVec3 position, std::span<const Obstacle> obstacles, f64 clearance, i32 probe_m) {
    const auto [east, north] = tangent_basis(position);
    if (obstacles.empty()) return east;
    const auto nearest = std::ranges::min_element(
        obstacles, {}, [&](const Obstacle& obstacle) { return chord_squared(position, obstacle.centre); });
    const DVec3 away = -tangent_toward(position, nearest->centre);

    DVec3 best{};
    i32 best_run_m = -1;
    for (i32 k = 0; k < PROBE_DIRECTIONS; ++k) {
        const f64 angle = k * TAU / PROBE_DIRECTIONS;
        const DVec3 direction = normalize(east * exact::cos(angle) + north * exact::sin(angle));
        const i32 run_m = free_run_m(position, direction, obstacles, clearance, probe_m);
        if (run_m < best_run_m || (run_m == best_run_m && dot(direction, away) <= dot(best, away))) continue;
        best = direction;
        best_run_m = run_m;
    }
    return best_run_m >= SHORTEST_DETOUR_M ? best : away;
}

} // namespace vantrel::simulation
