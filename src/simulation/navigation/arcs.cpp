#include "simulation/navigation/arcs.h"

#include "base/exact_math.h"

#include <algorithm>
#include <cmath>

namespace vantrel::simulation {
namespace {

constexpr f64 DEGENERATE = 1e-12;
constexpr usize THINNED_POINTS = 24;

// What all tests against one arc share.
class Arc {
public:
    Arc(DVec3 from, DVec3 to) : from_(from), to_(to) {
        // Crossing with the difference keeps the pole precise for arcs of a few metres.
        const DVec3 normal = cross(from, to - from);
        const f64 sine = length(normal);
        degenerate_ = sine < DEGENERATE;
        if (!degenerate_) pole_ = normal / sine;
    }

    // A lower bound of the distance from the arc.
    f64 off_plane(DVec3 point) const { return std::abs(dot(point, pole_)); }

    DVec3 closest_point(DVec3 point) const {
        if (!spans(point)) return nearer_end(point);
        return normalize_or(point - pole_ * dot(point, pole_), from_);
    }

    bool passes_near(DVec3 point, f64 angle) const {
        if (spans(point)) return exact::sin(angle) > off_plane(point);
        return square(2 * exact::sin(angle / 2)) > chord_squared(nearer_end(point), point);
    }

private:
    bool spans(DVec3 point) const {
        return !degenerate_ && dot(point - from_, cross(pole_, from_)) >= 0 && dot(point - to_, cross(pole_, to_)) <= 0;
    }

    DVec3 nearer_end(DVec3 point) const {
        return !degenerate_ && chord_squared(to_, point) < chord_squared(from_, point) ? to_ : from_;
    }

    DVec3 from_;
    DVec3 to_;
    DVec3 pole_{};
    bool degenerate_ = false;
};

std::vector<DVec3> thinned(std::span<const DVec3> path) {
    const usize stride = max(path.size() / THINNED_POINTS, usize{1});
    std::vector<DVec3> kept;
    for (usize k = 0; k < path.size(); k += stride) kept.push_back(path[k]);
    if (kept.back() != path.back() || kept.size() < 2) kept.push_back(path.back());
    return kept;
}

} // namespace

DVec3 closest_point_on_arc(DVec3 a, DVec3 b, DVec3 point) { return Arc(a, b).closest_point(point); }

bool arc_within(DVec3 a, DVec3 b, std::span<const DVec3> points, f64 angle) {
    const Arc arc(a, b);
    return std::ranges::any_of(
        points, [&](DVec3 point) { return arc.off_plane(point) < angle && arc.passes_near(point, angle); });
}

bool arc_blocked(DVec3 a, DVec3 b, std::span<const Obstacle> obstacles, f64 clearance, RouteCost& cost) {
    if (obstacles.empty()) return false;
    ++cost.checks;
    const Arc arc(a, b);
    for (const Obstacle& obstacle : obstacles) {
        ++cost.obstacle_tests;
        if (arc.off_plane(obstacle.centre) >= obstacle.outer_radius() + clearance) continue;
        const f64 radius =
            obstacle.is_ellipse() ? obstacle.radius_toward(arc.closest_point(obstacle.centre)) : obstacle.radius;
        if (arc.passes_near(obstacle.centre, radius + clearance)) return true;
    }
    return false;
}

std::vector<DVec3> simplify_path(std::span<const DVec3> path, std::span<const Obstacle> obstacles, f64 clearance,
                                 RouteCost& cost) {
    if (path.size() <= 2) return {path.begin(), path.end()};
    const std::vector<DVec3> points = thinned(path);

    std::vector<DVec3> pulled{points.front()};
    for (usize anchor = 0; anchor + 1 < points.size();) {
        usize farthest = points.size() - 1;
        while (farthest > anchor + 1 && arc_blocked(points[anchor], points[farthest], obstacles, clearance, cost))
            --farthest;
        pulled.push_back(points[farthest]);
        anchor = farthest;
    }
    return pulled;
}

PolylinePoint walk_polyline(std::span<const DVec3> points, f64 distance) {
    f64 left = max(distance, 0.0);
    for (usize k = 0; k + 1 < points.size(); ++k) {
        const f64 leg = central_angle(points[k], points[k + 1]);
        if (left <= leg || leg <= DEGENERATE) {
            const f64 t = leg <= DEGENERATE ? 0 : left / leg;
            const DVec3 position = normalize(points[k] * (1 - t) + points[k + 1] * t);
            return {position, tangent_toward(position, points[k + 1])};
        }
        left -= leg;
    }
    const DVec3 before_last = points[points.size() > 1 ? points.size() - 2 : 0];
    return {points.back(), tangent_toward(before_last, points.back())};
}

f64 polyline_length(std::span<const DVec3> points) {
    f64 total = 0;
    for (usize k = 0; k + 1 < points.size(); ++k) total += central_angle(points[k], points[k + 1]);
    return total;
}

f64 nearest_along_polyline(std::span<const DVec3> points, f64 from, DVec3 point) {
    f64 nearest = from, least = chord_squared(walk_polyline(points, from).position, point), passed = 0;
    for (usize k = 0; k + 1 < points.size(); ++k) {
        const DVec3 place = closest_point_on_arc(points[k], points[k + 1], point);
        const f64 along = passed + central_angle(points[k], place), gap = chord_squared(place, point);
        if (along > from && gap < least) {
            nearest = along;
            least = gap;
        }
        passed += central_angle(points[k], points[k + 1]);
    }
    return nearest;
}

} // namespace vantrel::simulation
