#pragma once

#include "simulation/navigation/obstacle.h"

#include <span>
#include <vector>

// Great-circle arcs and the polylines made of them. All lengths are angles.
namespace vantrel::simulation {

// The point of the arc from `a` to `b` that is closest to `point`.
DVec3 closest_point_on_arc(DVec3 a, DVec3 b, DVec3 point);

// Whether any of `points` lies less than `angle` from the arc from `a` to `b`.
bool arc_within(DVec3 a, DVec3 b, std::span<const DVec3> points, f64 angle);

struct RouteCost {
    u64 checks = 0;
    u64 obstacle_tests = 0;
};

// Whether a walker that keeps `clearance` meets an obstacle between `a` and `b`.
bool arc_blocked(DVec3 a, DVec3 b, std::span<const Obstacle> obstacles, f64 clearance, RouteCost& cost);

// The same way with fewer points, each leg clear of the obstacles where that is possible.
std::vector<DVec3> simplify_path(std::span<const DVec3> path, std::span<const Obstacle> obstacles, f64 clearance,
                                 RouteCost& cost);

struct PolylinePoint {
    DVec3 position;
    DVec3 direction;
};

// Where one stands, and faces, after walking `distance` along `points` (at least one).
PolylinePoint walk_polyline(std::span<const DVec3> points, f64 distance);

f64 polyline_length(std::span<const DVec3> points);

// How far along `points` their nearest place to `point` lies, of those that are not before `from`.
f64 nearest_along_polyline(std::span<const DVec3> points, f64 from, DVec3 point);

} // namespace vantrel::simulation
