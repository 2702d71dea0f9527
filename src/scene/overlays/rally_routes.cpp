#include "scene/overlays/rally_routes.h"

#include "planet/scatter.h"
#include "simulation/movement/obstacle_list.h"
#include "simulation/navigation/flow_field.h"
#include "simulation/world/buildings.h"

#include <algorithm>

namespace vantrel {
namespace {

constexpr f64 ROCKS_BEYOND_ENDS_M = 400, FARTHEST_ROCK_M = 8800;

bool is_clear(std::span<const Obstacle> obstacles, DVec3 from, DVec3 to) {
    const DVec3 way = to - from;
    const f64 per_squared_length = 1 / max(length_squared(way), 1e-30);
    return std::ranges::none_of(obstacles, [&](const Obstacle& obstacle) {
        const f64 share = clamp(dot(obstacle.centre - from, way) * per_squared_length, 0.0, 1.0);
        const DVec3 nearest = normalize(from + way * share);
        return chord_squared(nearest, obstacle.centre) < square(obstacle.radius + UNIT_CLEARANCE);
    });
}

std::vector<DVec3> shortened(std::span<const DVec3> path, std::span<const Obstacle> obstacles) {
    std::vector<DVec3> route{path.front()};
    for (usize at = 0; at + 1 < path.size();) {
        usize next = path.size() - 1;
        while (next > at + 1 && !is_clear(obstacles, path[at], path[next])) --next;
        route.push_back(path[next]);
        at = next;
    }
    return route;
}

} // namespace

void factory_rally_markers(std::span<const ShownBuilding> buildings, const SpecTable& specs, Side side,
                           std::vector<RallyMarker>& out) {
    for (const BuildingView& view : buildings) {
        const bool factory = view.kind == BuildingKind::RoboFactory && view.state == BuildingState::Operational;
        if (!factory || view.side != side || !view.rally) continue;
        const auto [door, rally] = simulation::door_and_rally(
            specs, {.kind = view.kind, .normal = view.pos, .heading = view.heading, .rally = view.rally});
        out.push_back({door, rally});
    }
}

std::vector<Obstacle> building_obstacles(std::span<const ShownBuilding> buildings, const SpecTable& specs) {
    std::vector<Obstacle> obstacles;
    for (const BuildingView& view : buildings)
        if (view.state != BuildingState::Ghost)
            obstacles.push_back({view.pos, angle_of_metres(objects::spec(specs, view.kind).radius)});
    return obstacles;
}

std::vector<DVec3> plan_rally_route(std::vector<Obstacle> obstacles, u64 rock_seed, std::span<const Clearing> clearings,
                                    DVec3 from, DVec3 to) {
    const f64 reach_m = min(distance_m(from, to) / 2 + ROCKS_BEYOND_ENDS_M, FARTHEST_ROCK_M);
    std::vector<RockDisc> rocks;
    scatter::obstacle_rocks(rock_seed, normalize_or(from + to, from), angle_of_metres(reach_m), rocks);
    std::erase_if(rocks, [&](const RockDisc& rock) { return scatter::is_cleared(clearings, rock.centre); });
    simulation::append_rocks(rocks, obstacles);
    if (is_clear(obstacles, from, to)) return {from, to};

    const auto field = FlowField::build(to, from, obstacles, UNIT_CLEARANCE, FlowField::MARGIN_M);
    if (!field) return {from, to};
    std::vector<DVec3> path = field->trace_path(from);
    if (path.back() != to) path.push_back(to);
    return shortened(path, obstacles);
}

bool RallyRoutes::refresh(std::span<const ShownBuilding> buildings, const SpecTable& specs, std::optional<Side> side) {
    latest_.clear();
    if (side) factory_rally_markers(buildings, specs, *side, latest_);
    if (latest_ == markers_ && buildings.size() == building_count_) return false;
    markers_ = latest_;
    building_count_ = buildings.size();
    routes_.clear();
    std::vector<Clearing> clearings;
    list_clearings(buildings, specs, clearings);
    for (const RallyMarker& marker : markers_)
        routes_.push_back(
            plan_rally_route(building_obstacles(buildings, specs), rock_seed_, clearings, marker.door, marker.rally));
    return true;
}

} // namespace vantrel
