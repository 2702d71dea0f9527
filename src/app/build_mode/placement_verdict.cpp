#include "app/build_mode/placement_verdict.h"

#include "app/world/world.h"

#include <algorithm>

namespace vantrel {
namespace {

using simulation::PlacementRefusal;
using simulation::SiteBuilding;
using simulation::SiteSurroundings;

constexpr f64 FUEL_PLANT_REACH_M = 250;
constexpr f64 ROBOT_GAP_M = 2;
constexpr f64 SEARCH_MARGIN_M = 80; // the widest building, its gap and half a rock

bool fuel_plant_near(const SiteSurroundings& around, Side side, DVec3 site) {
    return std::ranges::any_of(around.buildings, [&](const SiteBuilding& plant) {
        return plant.kind == BuildingKind::FuelPlant && plant.faction == side &&
               plant.state == BuildingState::Operational && is_within(site, plant.normal, FUEL_PLANT_REACH_M);
    });
}

PlacementRefusal colony_refusal(const SiteSurroundings& around, BuildingKind kind, DVec3 site, Side side) {
    if (kind == BuildingKind::MainBase) {
        const PlacementRefusal reach = simulation::reach_refusal(around, side, site);
        return reach ? reach : simulation::territory_refusal(around, side, site);
    }
    if (const PlacementRefusal zone = simulation::zone_refusal(around, side, site)) return zone;
    if (kind == BuildingKind::LandingPad && !fuel_plant_near(around, side, site))
        return "СНАЧАЛА ТОПЛИВНЫЙ ЗАВОД БЛИЖЕ 250 М - ПАД БЕЗ ТОПЛИВА БЕСПОЛЕЗЕН";
    return std::nullopt;
}

bool robot_within(const SimSnapshot& snapshot, DVec3 site, f64 radius_m) {
    for (usize unit = 0; unit < snapshot.unit_pos.size(); ++unit)
        if (snapshot.unit_state[unit] != UnitState::Dead && is_within(site, snapshot.unit_pos[unit], radius_m))
            return true;
    return false;
}

} // namespace

SiteSurroundings survey_sites(const World& world, const SimSnapshot& snapshot, Side side, DVec3 centre, f64 reach_m) {
    SiteSurroundings around{.specs = world.specs.get(), .terrain = snapshot.terrain.get()};
    for (const BuildingView& building : snapshot.buildings)
        around.buildings.push_back({building.pos, building.kind, building.side, building.state, building.health});
    around.add_robots(snapshot, side, centre, reach_m);

    const f64 search_m = reach_m + SEARCH_MARGIN_M;
    std::vector<RockDisc> rocks;
    if (world.rock_field) scatter::placement_rocks(*world.rock_field, centre, angle_of_metres(search_m), rocks);
    around.add_rocks(rocks);
    for (const HopperView& hopper : snapshot.hoppers)
        around.add_hopper_at(hopper.state == HopperState::Flying ? hopper.launch_to : hopper.pos);

    for (const Deposit& deposit : snapshot.deposits) {
        if (!is_within(centre, deposit.normal, search_m + deposit.radius_m)) continue;
        around.deposits.push_back({deposit.normal, deposit.radius_m});
        if (deposit.amount > 0) around.rich_deposits.push_back(around.deposits.back());
    }
    return around;
}

bool is_buildable(const SiteSurroundings& around, BuildingKind kind, DVec3 site, Side side) {
    return !colony_refusal(around, kind, site, side) && !simulation::check_site_clearance(around, kind, site);
}

reply::Placement placement_verdict(const World& world, const SimSnapshot& snapshot, BuildingKind kind, DVec3 site,
                                   Side side) {
    const SiteSurroundings around = survey_sites(world, snapshot, side, site, 0);
    PlacementRefusal refusal = colony_refusal(around, kind, site, side);
    if (!refusal && robot_within(snapshot, site, objects::spec(*world.specs, kind).radius + ROBOT_GAP_M))
        refusal = "МЕШАЕТ ВАНТРЕЛА";
    if (!refusal) refusal = simulation::check_site_clearance(around, kind, site);
    return {!refusal, refusal.value_or("МОЖНО СТРОИТЬ")};
}

} // namespace vantrel
