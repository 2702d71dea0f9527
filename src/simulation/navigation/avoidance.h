#pragma once

#include "simulation/navigation/obstacle.h"

#include <bit>
#include <optional>
#include <span>

// How one walker gets around the obstacles near it. Nothing here knows the world; lengths are angles.
namespace vantrel {

// A walker slides along a rock below this size instead of backing off.
inline constexpr f64 SMALL_ROCK_RADIUS = angle_of_metres(2);

// What a robot is heading into: the obstacles that it may therefore enter.
struct MoveGoal {
    std::optional<DVec3> point; // obstacles centred within `radius_m` of it are ignored
    f64 radius_m = 0;
    i16 owner = -1;         // so is this owner's footprint
    bool all_parts = false; // and, with this, its legs too
};

// Some entries of a list of obstacles, a bit for each. Entries 64 apart share their bit.
struct ObstacleSet {
    u64 bits = ~u64{0};

    void add(usize index) { bits |= u64{1} << index % 64; }

    // In the list's order.
    void visit_in(std::span<const Obstacle> list, auto&& visit) const {
        for (usize block = 0; block < list.size(); block += 64)
            for (u64 left = bits; left != 0 && block + std::countr_zero(left) < list.size(); left &= left - 1)
                visit(list[block + std::countr_zero(left)]);
    }
};

struct Surroundings {
    std::span<const Obstacle> obstacles;
    f64 clearance = 0;
    MoveGoal goal;
};

struct Steering {
    DVec3 direction;
    bool sliding = false;
};

struct PushOutCost {
    u64 obstacle_tests = 0;
    u64 pushes = 0;
};

namespace simulation {

OpenGround open_ground_around(DVec3 position, std::span<const Obstacle> obstacles, f64 clearance);

// Those that can steer or touch a walker anywhere within `range` of `position`.
ObstacleSet obstacles_close_to(DVec3 position, f64 range, std::span<const Obstacle> obstacles, f64 clearance);

// A cheap test before a push-out; it may err toward true.
bool any_in_touch(DVec3 position, std::span<const Obstacle> obstacles, f64 clearance, ObstacleSet close = {});

// The first obstacle whose circle, widened by `gap`, holds `position`.
const Obstacle* circle_holding(DVec3 position, std::span<const Obstacle> obstacles, f64 gap);

// Bends the `wanted` tangent away from what lies ahead.
Steering steer_around_obstacles(DVec3 position, DVec3 wanted, const Surroundings& around, ObstacleSet close = {});

// Puts a grazing position on the obstacle's edge and eases one that is deep inside out a little.
DVec3 push_out_of_obstacles(DVec3 position, const Surroundings& around, PushOutCost& cost);

// The way past the nearest obstacle ahead, on the side nearer to `target`; `flip_on_tie` splits a crowd.
std::optional<DVec3> side_step_direction(DVec3 position, DVec3 target, const Surroundings& around, bool flip_on_tie);

// The direction with the longest free run, probed up to `probe_m`.
DVec3 detour_direction(DVec3 position, std::span<const Obstacle> obstacles, f64 clearance, i32 probe_m);

} // namespace simulation
} // namespace vantrel
