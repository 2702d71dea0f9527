#include "simulation/colony/side_lists.h"

#include "simulation/colony/references.h"
#include "simulation/colony/registry.h"
#include "simulation/logistics/stores.h"
#include "simulation/logistics/workshops.h"
#include "simulation/sites/deposits.h"
#include "simulation/world/buildings.h"
#include "simulation/world/sides.h"

namespace vantrel::simulation {
namespace {

struct SideLists {
    SideDerived derived;
    std::vector<Workshop> workshops;
    std::vector<DVec3> build_sites;
};

void add_rates(SideDerived& lists, const Building& building, const BuildingSpec& spec) {
    lists.e_produce += spec.power_produce;
    if (!building.powered) return;
    lists.e_consume += spec.power_consume;
    lists.metal_produce += spec.metal_produce;
    if (building.enabled && spec.vantrel_period > 0) lists.vantrel_rate += 1 / spec.vantrel_period;
}

void add_store(SideDerived& lists, BuildingIndex index, const BuildingFrame& frame, bool warehouse) {
    lists.warehouse_positions.push_back(frame.normal);
    lists.warehouse_sites.push_back(frame);
    lists.warehouse_flags.push_back(warehouse);
    lists.warehouse_buildings.push_back(index);
    if (warehouse) lists.warehouse_capacity += WAREHOUSE_CAPACITY;
}

void add_extractor(SideDerived& lists, BuildingIndex index, DepositIndex deposit) {
    if (!deposit) return;
    lists.extractor_deposits.push_back(deposit);
    lists.extractor_buildings.push_back(index);
}

void add_factory(SideDerived& lists, const Simulation& sim, BuildingIndex index, const BuildingFrame& frame) {
    const auto [door, rally] = door_and_rally(*sim.specs, sim.buildings[index]);
    lists.factory_gates.push_back(door);
    lists.factory_rallies.push_back(rally);
    lists.factory_gate_marks.push_back(sim.buildings[index].rally.has_value());
    lists.factory_gate_sites.push_back(frame);
    lists.factory_buildings.push_back(index);
}

void add_operational(SideLists& all, const Simulation& sim, BuildingIndex index) {
    const Building& building = sim.buildings[index];
    const BuildingFrame frame = building_frame(*sim.specs, building);
    SideDerived& lists = all.derived;
    const auto add_to = [&](std::vector<BuildingIndex>& buildings, std::vector<BuildingFrame>& sites) {
        buildings.push_back(index);
        sites.push_back(frame);
    };

    add_rates(lists, building, objects::spec(*sim.specs, building.kind));
    switch (building.kind) {
        using enum BuildingKind;
    case Reactor: break;
    case MainBase: add_store(lists, index, frame, false); break;
    case Warehouse:
        if (building.powered) add_store(lists, index, frame, true);
        break;
    case Extractor:
        if (building.powered) add_extractor(lists, index, nearest_deposit_under(sim.deposits, building.normal, false));
        break;
    case Fabricator:
        all.workshops.push_back({building.normal, building.enabled && building.powered, building.carriers, index});
        break;
    case RoboFactory: add_factory(lists, sim, index, frame); break;
    case FuelPlant: add_to(lists.fuel_plant_buildings, lists.fuel_plant_sites); break;
    case LandingPad: add_to(lists.pad_buildings, lists.pad_sites); break;
    case Compressor:
    case Electrolyzer:
    case Sabatier: add_to(lists.isru_buildings, lists.isru_sites); break;
    }
}

SideLists collect_lists(const Simulation& sim, Side side) {
    SideLists lists;
    for (usize index = 0; index < sim.buildings.size(); ++index) {
        const Building& building = sim.buildings[index];
        if (building.faction != side) continue;
        if (is_operational(building)) add_operational(lists, sim, index);
        if (building.state == BuildingState::UnderConstruction) lists.build_sites.push_back(building.normal);
    }
    return lists;
}

void replace_derived(Simulation& sim, Side side, SideDerived fresh) {
    follow_list_entries(sim, side, sim.sides[side].derived, fresh);
    sim.sides[side].derived = std::move(fresh);
}

// The scripted enemy has no carriers and no builders; its other lists are what commands made them.
void clear_worked_lists(Simulation& sim, Side side) {
    SideDerived lists = sim.sides[side].derived;
    for (auto* buildings : {&lists.fuel_plant_buildings, &lists.pad_buildings, &lists.isru_buildings})
        buildings->clear();
    for (auto* sites : {&lists.fuel_plant_sites, &lists.pad_sites, &lists.isru_sites}) sites->clear();
    replace_derived(sim, side, std::move(lists));
    set_build_sites(sim, side, {});
}

} // namespace

void rebuild_side_lists(Simulation& sim, Side side) {
    if (!takes_orders(sim, side)) return clear_worked_lists(sim, side);

    SideLists lists = collect_lists(sim, side);
    replace_derived(sim, side, std::move(lists.derived));
    set_workshops(sim, side, lists.workshops);
    for (usize slot = 0; slot < lists.workshops.size(); ++slot)
        sim.sides[side].workshop_sites[slot] =
            building_frame(*sim.specs, sim.buildings[lists.workshops[slot].building]);
    set_build_sites(sim, side, std::move(lists.build_sites));
}

void assign_list_colonies(Simulation& sim, Side side) {
    std::vector<HqSite> hqs;
    collect_operational_hqs(sim.buildings, side, hqs);
    const auto colonies_of = [&](const std::vector<DVec3>& places) {
        std::vector<ColonyId> colonies;
        for (const DVec3 place : places) colonies.push_back(nearest_colony(hqs, place));
        return colonies;
    };
    FactionState& faction = sim.sides[side];
    SideDerived& lists = faction.derived;
    lists.warehouse_colonies = colonies_of(lists.warehouse_positions);
    lists.factory_colonies = colonies_of(lists.factory_gates);
    faction.workshop_colonies = colonies_of(faction.workshops);
    lists.extractor_colonies.clear();
    for (const BuildingIndex index : lists.extractor_buildings)
        lists.extractor_colonies.push_back(index.in(sim.buildings) ? nearest_colony(hqs, sim.buildings[index].normal)
                                                                   : 0);
}

} // namespace vantrel::simulation
