#include "simulation/colony/registry.h"

#include "base/log.h"
#include "simulation/colony/colonies.h"
#include "simulation/colony/power.h"
#include "simulation/colony/references.h"
#include "simulation/colony/side_lists.h"
#include "simulation/logistics/ports.h"
#include "simulation/sites/footprints.h"
#include "simulation/world/home.h"
#include "simulation/world/sides.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr f64 SAME_SITE_M = 0.5;

void deliver_first_hopper(Simulation& sim, Side side) {
    if (std::ranges::count(sim.hoppers, side, &Hopper::side) > 0) return;
    const auto pad = std::ranges::find_if(sim.buildings, [&](const Building& building) {
        return is_operational(building, side, BuildingKind::LandingPad);
    });
    if (pad == sim.buildings.end()) return;

    Hopper& hopper = sim.hoppers.emplace_back();
    hopper.side = side;
    hopper.pos = hopper.launch_from = hopper.launch_to = hopper.body_up = pad->normal;
    hopper.heading = pad->heading;
    hopper.body_forward = tangent_basis(pad->normal).first;
    log::info(LOG_TARGET, "ХОППЕР стороны {}: корабль прибыл на пад (полный бак)", side);
}

void distribute_power(Simulation& sim, Side side) {
    std::vector<objects::PowerEntry> entries;
    for (const Building& building : sim.buildings) {
        const BuildingSpec& spec = objects::spec(*sim.specs, building.kind);
        const bool on_grid = building.faction == side && is_operational(building);
        entries.push_back(on_grid ? objects::PowerEntry{spec.power_produce, spec.power_consume, spec.power_priority}
                                  : objects::PowerEntry{});
    }
    const std::vector<bool> served = objects::share_power(entries);
    const bool needs_none = run_by(sim, side) == RunBy::Script;
    for (usize index = 0; index < sim.buildings.size(); ++index) {
        Building& building = sim.buildings[index];
        if (building.faction == side) building.powered = needs_none || (is_operational(building) && served[index]);
    }
}

} // namespace

void rebuild_buildings(Simulation& sim, std::span<const DVec3> completed) {
    sim.building_map.rebuild(sim.buildings);
    settle_colonies(sim);
    for (const Side side : BOTH_SIDES) {
        deliver_first_hopper(sim, side);
        distribute_power(sim, side);
        rebuild_side_lists(sim, side);
        assign_list_colonies(sim, side);
    }
    rebuild_footprints(sim, completed);
    rebuild_ports(sim);
}

void refresh_surroundings(Simulation& sim, DVec3 place) {
    constexpr f64 FARTHEST_QUEUE_M = 100;
    rebuild_footprints(sim, {&place, 1});
    // Queues make way for a hopper, and must not keep their way round one that has left.
    for (usize port = 0; port < sim.ports.size(); ++port)
        if (is_within(sim.ports[port].normal, place, FARTHEST_QUEUE_M)) sim.port_queues[port] = {};
}

void add_building(Simulation& sim, const Building& building) {
    sim.buildings.push_back(building);
    sim.building_damage_taken.resize(sim.buildings.size());
    rebuild_buildings(sim);
}

void remove_building(Simulation& sim, BuildingIndex index) {
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        if (sim.unit_attack_building[unit] == index) hold_ground(sim, unit);
    sim.building_damage_taken.resize(sim.buildings.size());
    sim.building_damage_taken.erase(sim.building_damage_taken.begin() + index.value);
    sim.buildings.erase(sim.buildings.begin() + index.value);
    sim.building_map.rebuild(sim.buildings);
    follow_building_removal(sim, index);
}

void set_build_sites(Simulation& sim, Side side, std::vector<DVec3> sites) {
    FactionState& faction = sim.sides[side];
    const auto moved_to = [&](BuildSiteIndex old) -> BuildSiteIndex {
        for (usize site = 0; old.in(faction.build_sites) && site < sites.size(); ++site)
            if (is_within(sites[site], faction.build_sites[old], SAME_SITE_M)) return site;
        return NO_INDEX;
    };
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        if (sim.unit_side[unit] == side) sim.unit_build_site[unit] = moved_to(sim.unit_build_site[unit]);
    faction.site_active.assign(sites.size(), false);
    faction.build_sites = std::move(sites);
}

void enable_all_buildings(Simulation& sim) {
    constexpr f32 MID_CYCLE = 0.62f;
    for (Building& building : sim.buildings) {
        building.powered = true;
        if (building.kind != BuildingKind::RoboFactory) continue;
        FactionState& faction = sim.sides[building.faction];
        faction.derived.vantrel_rate = 1.0f / 60;
        faction.queue_progress = MID_CYCLE;
        faction.queue_count = 5;
        faction.factory_metal = 100;
    }
    for (FactionState& faction : sim.sides) {
        std::ranges::fill(faction.workshop_regolith, 30.0f);
        std::ranges::fill(faction.workshop_enabled, true);
        std::ranges::fill(faction.workshop_progress, MID_CYCLE);
    }
}

} // namespace vantrel::simulation
