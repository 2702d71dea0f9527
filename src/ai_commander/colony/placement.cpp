#include "ai_commander/colony/placement.h"

#include "ai_commander/colony/build_order.h"
#include "ai_commander/colony/work_orders.h"
#include "vocabulary/names.h"

#include <algorithm>

namespace vantrel::ai_commander {
namespace {

constexpr f64 BUILDING_GAP_M = 18;
constexpr f64 DEPOSIT_GAP_M = 12;
constexpr f64 REFUSED_SPOT_GAP_M = 25;
constexpr u64 MAIN_BASE_TRIES = 40;
constexpr u64 SPIRAL_TRIES = 63;
constexpr u64 NEAR_RING_TRIES = 24;

using Spot = std::optional<DVec3>;

struct Search {
    Decision& d;
    const AiColony& colony;
    Buildings buildings;
    f64 radius_m; // of the building to place

    bool clear_of_buildings(DVec3 point) const {
        return std::ranges::none_of(buildings, [&](const AiVisibleBuilding& other) {
            const f64 gap_m = objects::spec(d.specs, other.kind).radius + radius_m + BUILDING_GAP_M;
            return closer_than(point, other.normal, gap_m);
        });
    }

    bool clear_of_deposits(DVec3 point) const {
        return !no_farther_than(point, colony.deposit_centre, radius_m + BUILDING_GAP_M) &&
               std::ranges::none_of(d.ai.memory.deposits, [&](const auto& entry) {
                   const AiVisibleDeposit& deposit = entry.second.thing;
                   return closer_than(point, deposit.normal, deposit.radius_m + radius_m + DEPOSIT_GAP_M);
               });
    }

    bool refused_before(DVec3 point) const { return any_closer_than(d.ai.refused_spots, point, REFUSED_SPOT_GAP_M); }
};

DVec3 extractor_spot(const AiColony& colony) {
    if (colony.failures == 0) return colony.deposit_centre;
    const u32 attempt = colony.failures - 1;
    return point_on_ring(colony.deposit_centre, 9 + 5.0 * (attempt / 8), attempt % 8 * (PI / 4));
}

Spot main_base_spot(const Search& search) {
    const AiColony& colony = search.colony;
    if (colony.failures == 0 && search.clear_of_buildings(colony.centre)) return colony.centre;
    for (u64 k = colony.failures; k < colony.failures + MAIN_BASE_TRIES; ++k) {
        const DVec3 point = spiral_point(colony.centre, static_cast<f64>(k % 9 * 7 + 28), k);
        if (search.clear_of_buildings(point) && search.clear_of_deposits(point)) return point;
    }
    return {};
}

Spot grid_spot(const Search& search) {
    Spot best;
    for (const auto& [point, ok] : search.d.view.site_grid) {
        if (ok && no_farther_than(point, search.colony.centre, COLONY_RADIUS_M) && !search.refused_before(point) &&
            search.clear_of_buildings(point)) {
            keep_nearer(best, point, search.colony.centre);
        }
    }
    return best;
}

DVec3 spiral_candidate(const Search& search, u64 attempt) {
    const AiColony& colony = search.colony;
    const bool wide =
        search.buildings.size() >= 8 || colony.failures >= 8 || colony.refusals > 2 || attempt >= NEAR_RING_TRIES;
    const f64 jitter = 0.18 * next_fraction(search.d.ai.rng);
    const u64 k = attempt + colony.founded_tick + colony.failures;
    const u64 metres = wide ? k % 8 * 20 + 90 : k % 8 * 8 + 28;
    return point_on_ring(colony.centre, static_cast<f64>(metres), static_cast<f64>(k) * GOLDEN_ANGLE + jitter);
}

// With a neighbour the search goes on for a while, for the spot nearest to it.
Spot spiral_spot(const Search& search, Spot neighbour) {
    Spot best;
    for (u64 attempt = 0; attempt < SPIRAL_TRIES; ++attempt) {
        const DVec3 point = spiral_candidate(search, attempt);
        if (search.refused_before(point) || !search.clear_of_buildings(point) || !search.clear_of_deposits(point)) {
            continue;
        }
        if (!neighbour) return point;
        keep_nearer(best, point, *neighbour);
        if (attempt >= NEAR_RING_TRIES) break;
    }
    return best;
}

// A RoboFactory is placed near a Fabricator, because carriers bring it metal from there.
Spot wanted_neighbour(BuildingKind kind, Buildings buildings) {
    const auto workshop = std::ranges::find(buildings, BuildingKind::Fabricator, &AiVisibleBuilding::kind);
    if (kind != BuildingKind::RoboFactory || workshop == buildings.end()) return {};
    return workshop->normal;
}

Spot find_spot(const Search& search, BuildingKind kind) {
    if (kind == BuildingKind::Extractor) return extractor_spot(search.colony);
    if (kind == BuildingKind::MainBase) return main_base_spot(search);
    if (const Spot cell = grid_spot(search)) return cell;
    return spiral_spot(search, wanted_neighbour(kind, search.buildings));
}

} // namespace

Order place_building(Decision& d, const AiColony& colony, BuildingKind kind, Buildings buildings) {
    const BuildingSpec& spec = objects::spec(d.specs, kind);
    if (!affordable(d.view.resources, {spec.metal, spec.regolith})) return gather_order(d, colony.centre);

    const Spot spot = find_spot({d, colony, buildings, spec.radius}, kind);
    if (!spot) {
        d.note("ИИ-{}: нет площадки под {} в колонии (центр покрыт), пропускаю", d.view.faction, name_of(kind));
        return {};
    }
    d.note("ИИ-{}: закладываю {}", d.view.faction, name_of(kind));
    d.ai.last_placement = spot;
    return cmd::PlaceBuilding{
        .faction = d.view.faction, .kind = kind, .normal = *spot, .heading = tangent_toward(*spot, colony.centre)};
}

} // namespace vantrel::ai_commander
