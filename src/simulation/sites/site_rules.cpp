#include "simulation/sites/site_rules.h"

#include "planet/site_relief.h"
#include "simulation/world/hopper_stance.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr f64 ENEMY_TERRITORY_M = 260;
constexpr f64 ROCK_GAP_M = 6;
constexpr f64 BUILDING_GAP_M = 16;
constexpr f64 DEPOSIT_GAP_M = 10;

struct GroundLimits {
    f64 tolerances; // of relief
    f64 slope;
};
constexpr GroundLimits LEVEL_GROUND{1.5, 0.7002075382097097};   // 35 degrees
constexpr GroundLimits EXTRACTOR_GROUND{2, 0.9999999999999999}; // 45 degrees

bool ground_is_within(GroundLimits limits, const Terrain& terrain, DVec3 site, f64 radius_m) {
    const SiteRelief relief = terrain::site_relief(site, radius_m, terrain);
    return relief.relief_m <= limits.tolerances * relief.tolerance_m && relief.slope <= limits.slope;
}

bool any_closer(std::span<const SiteCircle> circles, DVec3 site, f64 margin_m) {
    return std::ranges::any_of(
        circles, [&](const SiteCircle& circle) { return is_within(site, circle.centre, circle.radius_m + margin_m); });
}

bool crowds_a_building(const SiteSurroundings& around, DVec3 site, f64 radius_m) {
    return std::ranges::any_of(around.buildings, [&](const SiteBuilding& other) {
        if (other.state == BuildingState::Ghost || other.health <= 0) return false;
        return is_within(site, other.normal,
                         objects::spec(*around.specs, other.kind).radius + radius_m + BUILDING_GAP_M);
    });
}

} // namespace

void SiteSurroundings::add_hopper_at(DVec3 place) {
    if (length_squared(place) >= 1e-12) hoppers.push_back({normalize(place), HOPPER_REACH_M});
}

void SiteSurroundings::add_rocks(std::span<const RockDisc> discs) {
    for (const RockDisc& disc : discs) rocks.push_back({disc.centre, disc.radius * PLANET_RADIUS_M});
}

PlacementRefusal reach_refusal(const SiteSurroundings& around, Side side, DVec3 site) {
    const auto reaches = [site](DVec3 place) { return is_within(site, place, COLONY_REACH_M); };
    const bool in_reach = std::ranges::any_of(around.robots, reaches) ||
                          std::ranges::any_of(around.buildings, [&](const SiteBuilding& own) {
                              return own.faction == side && reaches(own.normal);
                          });
    return in_reach ? PlacementRefusal{} : refusal::OUT_OF_REACH;
}

PlacementRefusal territory_refusal(const SiteSurroundings& around, Side side, DVec3 site) {
    for (const SiteBuilding& other : around.buildings)
        if (other.faction != side && other.health > 0 && is_within(site, other.normal, ENEMY_TERRITORY_M))
            return refusal::ENEMY_TERRITORY;
    return std::nullopt;
}

PlacementRefusal zone_refusal(const SiteSurroundings& around, Side side, DVec3 site) {
    PlacementRefusal verdict = refusal::NO_MAIN_BASE;
    for (const SiteBuilding& base : around.buildings) {
        if (base.kind != BuildingKind::MainBase || base.faction != side || base.state == BuildingState::Ghost) continue;
        if (is_within(site, base.normal, BUILD_ZONE_M)) return std::nullopt;
        verdict = refusal::OUTSIDE_ZONE;
    }
    return verdict;
}

PlacementRefusal check_site_clearance(const SiteSurroundings& around, BuildingKind kind, DVec3 site) {
    const f64 radius_m = objects::spec(*around.specs, kind).radius;
    const bool extractor = kind == BuildingKind::Extractor;
    if (!ground_is_within(extractor ? EXTRACTOR_GROUND : LEVEL_GROUND, *around.terrain, site, radius_m))
        return refusal::TOO_STEEP;
    if (any_closer(around.rocks, site, radius_m + ROCK_GAP_M)) return refusal::NEAR_ROCK;
    if (any_closer(around.hoppers, site, radius_m + ROCK_GAP_M)) return refusal::NEAR_HOPPER;
    if (crowds_a_building(around, site, radius_m)) return refusal::NEAR_BUILDING;
    if (extractor && !any_closer(around.rich_deposits, site, 0)) return refusal::NEEDS_DEPOSIT;
    if (!extractor && any_closer(around.deposits, site, radius_m + DEPOSIT_GAP_M)) return refusal::NEAR_DEPOSIT;
    return std::nullopt;
}

bool is_level_ground(const Terrain& terrain, DVec3 site, f64 radius_m) {
    return ground_is_within(LEVEL_GROUND, terrain, site, radius_m);
}

} // namespace vantrel::simulation
