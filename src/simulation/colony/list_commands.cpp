#include "simulation/colony/list_commands.h"

#include "simulation/colony/registry.h"
#include "simulation/colony/side_lists.h"
#include "simulation/logistics/ports.h"
#include "simulation/logistics/stores.h"
#include "simulation/logistics/workshops.h"
#include "simulation/movement/obstacle_list.h"
#include "simulation/world/buildings.h"

#include <functional>

namespace vantrel::simulation {
namespace {

void refresh_ports(Simulation& sim, Side side) {
    assign_list_colonies(sim, side);
    rebuild_ports(sim);
}

template <class Item, class PlaceOf = std::identity>
std::vector<DVec3> places_of(const std::vector<Item>& items, PlaceOf place_of = {}) {
    std::vector<DVec3> places;
    for (const Item& item : items) places.push_back(normalize(std::invoke(place_of, item)));
    return places;
}

} // namespace

void execute(Simulation& sim, const cmd::SetBuildings& command) {
    sim.building_obstacles.clear();
    for (const cmd::Circle& circle : command.obs)
        sim.building_obstacles.push_back(
            {.centre = normalize(circle.centre), .radius = angle_of_metres(circle.radius_m)});
    join_obstacles(sim);
    invalidate_obstacle_caches(sim);
}

void execute(Simulation& sim, const cmd::SetBuildSites& command) {
    set_build_sites(sim, command.faction, places_of(command.sites));
}

void execute(Simulation& sim, const cmd::SetColonyEconomy& command) {
    SideDerived& rates = sim.sides[command.faction].derived;
    rates.e_produce = command.e_produce;
    rates.e_consume = command.e_consume;
    rates.regolith_produce = command.regolith_produce;
    rates.metal_produce = command.metal_produce;
    rates.vantrel_rate = command.vantrel_rate;
}

void execute(Simulation& sim, const cmd::SetExtractors& command) {
    SideDerived& lists = sim.sides[command.faction].derived;
    lists.extractor_deposits = command.deposits;
    lists.extractor_buildings.clear();
    lists.extractor_colonies.clear();
}

void execute(Simulation& sim, const cmd::SetFactories& command) {
    SideDerived& lists = sim.sides[command.faction].derived;
    lists.factory_gates = places_of(command.gates, &cmd::FactoryGate::gate);
    lists.factory_rallies = places_of(command.gates, &cmd::FactoryGate::rally);
    lists.factory_gate_marks.assign(command.gates.size(), false);
    lists.factory_gate_sites = oriented_sites(lists.factory_gates, 0);
    lists.factory_buildings.assign(command.gates.size(), NO_INDEX);
    refresh_ports(sim, command.faction);
}

// As many of the stores as the capacity needs are Warehouses, counted from the last.
void execute(Simulation& sim, const cmd::SetWarehouses& command) {
    SideDerived& lists = sim.sides[command.faction].derived;
    const usize count = command.positions.size();
    const usize large =
        command.capacity > 0.001f ? saturate_cast<usize>(std::ceil(command.capacity / WAREHOUSE_CAPACITY)) : 0;
    lists.warehouse_positions = places_of(command.positions);
    lists.warehouse_sites =
        oriented_sites(lists.warehouse_positions, objects::spec(*sim.specs, BuildingKind::Warehouse).radius);
    lists.warehouse_flags.assign(saturating_sub(count, large), false);
    lists.warehouse_flags.resize(count, true);
    lists.warehouse_buildings.assign(count, NO_INDEX);
    lists.warehouse_capacity = command.capacity;
    refresh_ports(sim, command.faction);
}

void execute(Simulation& sim, const cmd::SetWorkshops& command) {
    std::vector<Workshop> workshops;
    for (const cmd::WorkshopItem& item : command.workshops)
        workshops.push_back({item.position, item.working, item.crew, NO_INDEX});
    set_workshops(sim, command.faction, workshops);
    refresh_ports(sim, command.faction);
}

} // namespace vantrel::simulation
