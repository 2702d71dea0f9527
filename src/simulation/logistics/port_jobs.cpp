#include "simulation/logistics/fuel_chain.h"
#include "simulation/logistics/jobs.h"
#include "simulation/logistics/port_walks.h"
#include "simulation/logistics/ports.h"
#include "simulation/logistics/stores.h"
#include "simulation/logistics/workshops.h"
#include "simulation/sites/deposits.h"
#include "simulation/world/activity.h"
#include "simulation/world/buildings.h"
#include "simulation/world/port_geometry.h"

namespace vantrel::simulation {
namespace {

// What a carrier takes from or adds to at the end of its errand.
struct Bin {
    f32* level = nullptr;
    f32 capacity = 0;
    std::optional<Good> stock; // the level is the side's stock of this, and the goods lie in a store

    f32 room() const { return max(capacity - *level, 0.0f); }
};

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

// None when the target of the robot's job is gone.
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

// A robot that has made no headway for this long, this close to its place, will get no closer.
constexpr u32 BLOCKED_TICKS = 91;
constexpr f64 CLOSE_ENOUGH_M = 3;
constexpr f64 BACK_AT_WORKSHOP_M = 100;

void stand_kept_by(Simulation& sim, RobotIndex unit, KeptBy reason) {
    stand_still(sim, unit);
    keep(sim, unit, reason);
}

void stand_without_place(Simulation& sim, RobotIndex unit) {
    stand_still(sim, unit);
    show(sim, unit, Activity::CalculatingRoute);
}

Activity walking_activity(const Simulation& sim, RobotIndex unit) {
    if (!is_loaded(sim, unit)) return Activity::FetchingCargo;
    switch (sim.unit_load_kind[unit]) {
    case LoadKind::Regolith: return Activity::CarryingRegolith;
    case LoadKind::Fuel: return Activity::CarryingFuel;
    default: return Activity::CarryingMetal;
    }
}

KeptBy queue_of(const JobRule& rule) { return rule.delivers ? KeptBy::UnloadingQueue : KeptBy::LoadingQueue; }

// Why the robot has no errand.
KeptBy cause_of_idleness(const Simulation& sim, RobotIndex unit) {
    if (sim.unit_haul_job[unit]) return KeptBy::MissingFuel;
    const FactionState& faction = sim.sides[sim.unit_side[unit]];
    const WorkshopIndex workshop = sim.unit_workshop_slot[unit];
    if (!workshop.in(faction.workshops) || takes_regolith(faction, workshop)) return KeptBy::MissingRegolith;
    return faction.workshop_regolith[workshop] < side_capacity(faction, Good::Regolith) ? KeptBy::FullStore
                                                                                        : KeptBy::FullWorkshop;
}

// A delivery can end in another colony, where there is neither work nor a deposit for the robot.
bool returns_to_workshop(Simulation& sim, RobotIndex unit) {
    const std::vector<DVec3>& workshops = sim.sides[sim.unit_side[unit]].workshops;
    const WorkshopIndex workshop = sim.unit_workshop_slot[unit];
    const f64 near_m = sim.has_move[unit] ? BACK_AT_WORKSHOP_M : COLONY_RANGE_M;
    if (!workshop.in(workshops) || is_within(sim.unit_pos[unit], workshops[workshop], near_m)) return false;
    show(sim, unit, Activity::Reserve);
    walk_to(sim, unit, workshops[workshop]);
    return true;
}

void step_without_job(Simulation& sim, RobotIndex unit) {
    if (!is_loaded(sim, unit)) {
        if (!returns_to_workshop(sim, unit)) stand_kept_by(sim, unit, cause_of_idleness(sim, unit));
        return;
    }
    sim.unit_workshop_slot[unit] = NO_INDEX;
    sim.unit_dest_index[unit] = NO_INDEX;
    sim.unit_retry_reason[unit] = KeptBy::Nothing;
    clear_port_timer(sim, unit, ServiceEnd::JobDropped);
}

bool has_arrived(const Simulation& sim, RobotIndex unit, DVec3 place) {
    return stands_in_place(sim, unit, place) ||
           (sim.stuck_ticks[unit] >= BLOCKED_TICKS && is_within(sim.unit_pos[unit], place, CLOSE_ENOUGH_M));
}

void turn_away(Simulation& sim, RobotIndex unit, const JobRule& rule) {
    clear_port_timer(sim, unit, ServiceEnd::NothingToDo);
    keep(sim, unit, rule.in_vain, rule.walking);
    if (rule.delivers || has_ramp(sim.ports[sim.endpoint[unit]])) leave_port_and_wait(sim, unit, rule.in_vain);
}

void step_at_head(Simulation& sim, RobotIndex unit, const JobRule& rule) {
    stand_without_place(sim, unit);
    const std::optional<Bin> bin = bin_of_job(sim, unit);
    if (!bin) return clear_port_timer(sim, unit, ServiceEnd::NothingToDo);
    if ((rule.delivers ? bin->room() : *bin->level) <= LOAD_PRESENT) return turn_away(sim, unit, rule);
    if (sim.service[unit] == 0 && !port_spot_free(sim, sim.endpoint[unit], unit))
        return stand_kept_by(sim, unit, queue_of(rule));
    keep(sim, unit, rule.delivers ? KeptBy::Unloading : KeptBy::Loading);
    if (dwell_at_port(sim, unit)) hand_over(sim, unit, *bin);
}

void step_in_queue(Simulation& sim, RobotIndex unit, const JobRule& rule) {
    const std::optional<DVec3> place = queue_place_point(sim, unit);
    if (!place) return stand_without_place(sim, unit);

    const bool at_head = sim.unit_port_slot[unit] == 0;
    if (!at_head) clear_port_timer(sim, unit, ServiceEnd::LostFirstPlace);
    if (sim.service[unit] == 0 && !has_arrived(sim, unit, *place)) {
        show(sim, unit, rule.walking);
        walk_to(sim, unit, port_detour_point(sim, unit, *place));
    } else if (at_head) {
        step_at_head(sim, unit, rule);
    } else {
        stand_kept_by(sim, unit, queue_of(rule));
    }
}

} // namespace

void step_port_job(Simulation& sim, RobotIndex unit) {
    if (leave_port_step(sim, unit, walking_activity(sim, unit))) return;
    if (sim.port_hold[unit])
        wait_for_store_room(sim, unit, ServiceEnd::WaitsForRoom);
    else if (sim.unit_dest_kind[unit] == Job::None)
        step_without_job(sim, unit);
    else
        step_in_queue(sim, unit, rule_of(sim.unit_dest_kind[unit]));
}

} // namespace vantrel::simulation
