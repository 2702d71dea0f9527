#include "simulation/world/buildings.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr u32 EXTRACTOR_CARRIERS = 4;
constexpr f64 DOOR_BEYOND_WALL_M = 2;
constexpr f64 RALLY_BEYOND_WALL_M = 12;

} // namespace

Building make_building(const SpecTable& specs, BuildingKind kind, Side side, DVec3 position, DVec3 heading,
                       BuildingState state) {
    Building building;
    building.kind = kind;
    building.faction = side;
    building.state = state;
    building.normal = normalize(position);
    building.heading = normalize_or(heading, tangent_basis(building.normal).first);
    building.health = objects::spec(specs, kind).health;
    building.carriers = kind == BuildingKind::Extractor ? EXTRACTOR_CARRIERS : 0;
    return building;
}

BuildingFrame building_frame(const SpecTable& specs, const Building& building) {
    const DVec3 normal = normalize(building.normal);
    return {.normal = normal,
            .forward = tangent_toward(normal, building.heading),
            .radius = objects::spec(specs, building.kind).radius,
            .clearance = mesh::door_clearance(specs, building.kind)};
}

std::vector<BuildingFrame> oriented_sites(std::span<const DVec3> positions, f64 radius_m) {
    std::vector<BuildingFrame> sites;
    for (const DVec3 position : positions)
        sites.push_back({.normal = position, .forward = tangent_basis(position).first, .radius = radius_m});
    return sites;
}

DoorAndRally door_and_rally(const SpecTable& specs, const Building& building) {
    const f64 radius_m = objects::spec(specs, building.kind).radius;
    const TangentBasis basis = tangent_basis(building.normal);
    const auto in_front = [&](f64 beyond_wall_m) {
        const f64 angle = angle_of_metres(radius_m + beyond_wall_m);
        return offset_on_sphere(building.normal, basis.first, basis.second, angle * dot(building.heading, basis.first),
                                angle * dot(building.heading, basis.second));
    };
    return {in_front(DOOR_BEYOND_WALL_M), building.rally.value_or(in_front(RALLY_BEYOND_WALL_M))};
}

ColonyId nearest_colony(std::span<const Building> buildings, Side side, DVec3 point) {
    ColonyId colony = 0;
    f64 least = INF;
    for (const Building& building : buildings) {
        if (building.colony == 0 || !is_operational(building, side, BuildingKind::MainBase)) continue;
        const f64 distance = chord_squared(building.normal, point);
        if (distance >= least) continue;
        least = distance;
        colony = building.colony;
    }
    return colony;
}

void collect_operational_hqs(std::span<const Building> buildings, Side side, std::vector<HqSite>& hqs) {
    hqs.clear();
    for (const Building& building : buildings)
        if (is_operational(building, side, BuildingKind::MainBase)) hqs.push_back({building.colony, building.normal});
}

const HqSite* nearest_hq(std::span<const HqSite> hqs, DVec3 point) {
    if (hqs.empty()) return nullptr;
    return &*std::ranges::min_element(hqs, {}, [&](const HqSite& hq) { return chord_squared(hq.position, point); });
}

ColonyId nearest_colony(std::span<const HqSite> hqs, DVec3 point) {
    if (hqs.empty()) return 0;
    const auto gap = [&](const HqSite& hq) { return hq.colony == 0 ? INF : chord_squared(hq.position, point); };
    return std::ranges::min_element(hqs, {}, gap)->colony;
}

const HqSite* home_hq(std::span<const HqSite> hqs, ColonyId colony, DVec3 position) {
    const HqSite* own = nullptr;
    for (const HqSite& hq : hqs) {
        if (colony == 0 || hq.colony != colony) continue;
        if (!own || chord_squared(hq.position, position) < chord_squared(own->position, position)) own = &hq;
    }
    return own ? own : nearest_hq(hqs, position);
}

bool deposit_serves_hq(std::span<const HqSite> hqs, DVec3 deposit, const HqSite* hq) {
    if (!hq) return true;
    const HqSite* nearest = nearest_hq(hqs, deposit);
    const bool same_colony = nearest == hq || (hq->colony != 0 && nearest->colony == hq->colony);
    return same_colony && is_within(deposit, nearest->position, COLONY_RANGE_M);
}

} // namespace vantrel::simulation
