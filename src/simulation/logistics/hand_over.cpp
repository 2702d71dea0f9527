#include "simulation/logistics/hand_over.h"

#include "simulation/logistics/fuel_chain.h"
#include "simulation/logistics/jobs.h"
#include "simulation/logistics/port_walks.h"
#include "simulation/logistics/ports.h"

namespace vantrel::simulation {
namespace {

Bin stock_bin(FactionState& faction, Good good) {
    return {&stock_of(faction.resources, good), side_capacity(faction, good), good};
}

std::optional<Bin> workshop_bin(FactionState& faction, WorkshopIndex workshop, Good good) {
    if (!workshop.in(faction.workshops)) return std::nullopt;
    std::vector<f32>& levels = good == Good::Metal ? faction.workshop_metal : faction.workshop_regolith;
    return Bin{&levels[workshop], side_capacity(faction, good)};
}

std::optional<Bin> fuel_bin(Simulation& sim, const std::vector<BuildingIndex>& list, i32 entry, f32 capacity) {
    if (static_cast<usize>(entry) >= list.size() || !list[entry].in(sim.buildings)) return std::nullopt;
    return Bin{&sim.buildings[list[entry]].stores[MAIN_OUTPUT], capacity};
}

std::optional<Bin> substance_bin(Simulation& sim, RobotIndex unit, BuildingIndex target, bool delivers) {
    if (target == WATER_STOCK) return stock_bin(sim.sides[sim.unit_side[unit]], Good::Water);
    if (!target.in(sim.buildings)) return std::nullopt;
    Building& building = sim.buildings[target];
    const SubstanceRoute& route = route_of(sim.isru_substance[unit]);
    return Bin{&building.stores[delivers ? route.input : route.output], substance_capacity(*sim.specs, building.kind)};
}

StoreIndex visited_store(const Simulation& sim, RobotIndex unit) {
    const StoreIndex store = store_of_port(sim, sim.unit_side[unit], sim.endpoint[unit]);
    return store ? store : StoreIndex{sim.unit_dest_index[unit]};
}

void fetch(Simulation& sim, RobotIndex unit, const JobRule& rule, const Bin& bin) {
    f32 amount = min(*bin.level, rule.batch);
    if (bin.stock) {
        const StoreIndex store = visited_store(sim, unit);
        amount = take_from_store(sim, sim.unit_side[unit], store, *bin.stock, amount);
        if (rule.place == Place::GivenStore && amount <= LOAD_PRESENT) reserve_store(sim, unit, store);
    }
    *bin.level -= amount;
    sim.unit_load[unit] = amount;
    sim.unit_load_kind[unit] = is_substance(rule.load) ? load_kind_of(sim.isru_substance[unit]) : rule.load;
}

void deliver(Simulation& sim, RobotIndex unit, const JobRule& rule, const Bin& bin) {
    f32 amount = min(sim.unit_load[unit], bin.room());
    if (bin.stock) amount = put_into_store(sim, sim.unit_side[unit], visited_store(sim, unit), *bin.stock, amount);
    *bin.level = min(*bin.level + amount, bin.capacity);
    sim.unit_load[unit] -= amount;
    if (!is_substance(rule.load)) return;
    // What does not fit into the buffer is vented.
    sim.unit_load[unit] = 0;
    sim.unit_load_kind[unit] = LoadKind::Regolith;
}

} // namespace

std::optional<Bin> bin_of_job(Simulation& sim, RobotIndex unit) {
    FactionState& faction = sim.sides[sim.unit_side[unit]];
    const JobRule& rule = rule_of(sim.unit_dest_kind[unit]);
    const i32 target = sim.unit_dest_index[unit];
    switch (rule.place) {
    case Place::Nowhere: break;
    case Place::BestStore:
    case Place::GivenStore: return stock_bin(faction, good_of(rule.load));
    case Place::Workshop: return workshop_bin(faction, target, good_of(rule.load));
    case Place::Factory: return Bin{&faction.factory_metal, FACTORY_METAL_CAPACITY};
    case Place::FuelPlant: return fuel_bin(sim, faction.derived.fuel_plant_buildings, target, FUEL_PLANT_TANK_KG);
    case Place::Pad: return fuel_bin(sim, faction.derived.pad_buildings, target, PAD_TANK_KG);
    case Place::ChainBuilding: return substance_bin(sim, unit, target, rule.delivers);
    }
    return std::nullopt;
}

void hand_over(Simulation& sim, RobotIndex unit, const Bin& bin) {
    const JobRule& rule = rule_of(sim.unit_dest_kind[unit]);
    if (rule.delivers)
        deliver(sim, unit, rule, bin);
    else
        fetch(sim, unit, rule, bin);

    // A substance carrier keeps its job: that is how its dispatcher tells which leg is done.
    if (!is_substance(rule.load)) {
        clear_port_timer(sim, unit, ServiceEnd::HandedOver);
        if (rule.delivers && is_loaded(sim, unit)) return;
        set_unit_job(sim, unit, Job::None);
    }
    leave_port(sim, unit);
}

} // namespace vantrel::simulation
