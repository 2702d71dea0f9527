#include "savegame/world/restore.h"
#include "simulation/logistics/jobs.h"
#include "simulation/sites/deposits.h"
#include "simulation/world/spawn.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr f64 COLONY_REACH_M = 400;
constexpr f64 DEPOSIT_SEARCH_M = 1500;

template <class Entry>
Entry within(Entry index, usize list_size) {
    return static_cast<usize>(index) < list_size ? index : Entry{NO_INDEX};
}

usize count_of(const Simulation& sim, Side side, Place place) {
    const SideDerived& lists = sim.sides[side].derived;
    switch (place) {
    case Place::Nowhere: return 0;
    case Place::BestStore:
    case Place::GivenStore:
        return max<usize>(lists.warehouse_positions.size(), 1); // a side without stores has a stand-in
    case Place::Workshop: return sim.sides[side].workshops.size();
    case Place::Factory: return lists.factory_gates.size();
    case Place::FuelPlant: return lists.fuel_plant_sites.size();
    case Place::Pad: return lists.pad_sites.size();
    case Place::ChainBuilding: return sim.buildings.size();
    }
    return 0;
}

i32 checked_target(const Simulation& sim, Side side, Place place, i32 target) {
    return place == Place::ChainBuilding && target == WATER_STOCK.value ? target
                                                                        : within(target, count_of(sim, side, place));
}

// A distant colony's deposit is not in a new world's list, and joins it here.
DepositIndex deposit_of(Simulation& sim, DepositCell cell, DVec3 robot) {
    const auto listed = std::ranges::find(sim.deposits, cell, &Deposit::cell);
    if (listed != sim.deposits.end()) return listed - sim.deposits.begin();
    for (const Deposit& deposit : generate_deposits(sim, robot, DEPOSIT_SEARCH_M))
        if (deposit.cell == cell) return deposit_at(sim, deposit.normal, cell);
    return NO_INDEX;
}

void restore_job(Simulation& sim, RobotIndex unit, const SavedUnit& u) {
    const auto checked = [&](Place place, i32 target) { return checked_target(sim, u.side, place, target); };
    sim.unit_load[unit] = u.load;
    sim.unit_load_kind[unit] = u.load_kind;
    sim.unit_has_load[unit] = u.has_load;
    sim.unit_dest_kind[unit] = u.dest_kind;
    sim.unit_dest_index[unit] = checked(rule_of(u.dest_kind).place, u.dest_index);
    sim.unit_workshop_slot[unit] = checked(Place::Workshop, u.workshop_slot.value);
    sim.unit_build_site[unit] = within(u.build_site, sim.sides[u.side].build_sites.size());
    sim.unit_haul_job[unit] = checked(Place::FuelPlant, u.haul_job.value);
    sim.unit_isru_job[unit] = checked(Place::ChainBuilding, u.isru_job.value);
    sim.isru_target[unit] = within(u.isru_target, sim.buildings.size());
    sim.isru_substance[unit] = u.isru_substance;
    if (u.deposit_cell) sim.unit_deposit[unit] = deposit_of(sim, *u.deposit_cell, sim.unit_pos[unit]);
}

ColonyId colony_of(const Simulation& sim, const SavedUnit& u, DVec3 place) {
    ColonyId colony = u.colony;
    f64 nearest = INF;
    for (const Building& base : sim.buildings) {
        if (base.kind != BuildingKind::MainBase || base.colony == 0 || base.faction != u.side) continue;
        const f64 metres = distance_m(base.normal, place);
        if (metres > COLONY_REACH_M || metres >= nearest) continue;
        colony = base.colony;
        nearest = metres;
    }
    return colony;
}

RobotIndex restore_robot(Simulation& sim, const SavedUnit& u) {
    const DVec3 place = to_unit(u.pos);
    const RobotIndex unit = spawn_unit(sim, place, place, u.side, 0);
    sim.unit_pos[unit] = sim.unit_goal[unit] = place;
    sim.unit_heading[unit] = to_unit(u.heading);
    sim.unit_state[unit] = UnitState::Idle;
    sim.has_move[unit] = false;
    sim.unit_health[unit] = u.health;
    sim.unit_phase[unit] = u.phase;
    sim.unit_colony[unit] = colony_of(sim, u, place);
    restore_job(sim, unit, u);
    return unit;
}

} // namespace

void restore_robots(Simulation& sim, const SaveGame& save) {
    for (usize k = 0; k < save.units.size(); ++k) {
        const RobotIndex unit = restore_robot(sim, save.units[k]);
        if (k < save.unit_aboard.size()) sim.unit_aboard[unit] = save.unit_aboard[k] != 0;
        if (k < save.unit_in_hopper_zone.size()) sim.unit_in_hopper_zone[unit] = save.unit_in_hopper_zone[k] != 0;
        if (k < save.unit_tow_hopper.size())
            sim.unit_tow_hopper[unit] = within(save.unit_tow_hopper[k], sim.hoppers.size());
    }
}

} // namespace vantrel::simulation
