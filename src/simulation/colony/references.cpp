#include "simulation/colony/references.h"

#include "simulation/logistics/port_walks.h"
#include "simulation/world/unit_task.h"

#include <algorithm>
#include <functional>

namespace vantrel::simulation {
namespace {

void release_carrier(Simulation& sim, RobotIndex unit) {
    reset_unit_task(sim, unit);
    stand_still(sim, unit);
}

// For each entry of the old list, its place in the new one.
class Shift {
public:
    template <class Entry, class PlaceOf = std::identity>
    Shift(const std::vector<Entry>& before, const std::vector<Entry>& after, PlaceOf place_of = {}) {
        for (const Entry& entry : before) {
            const auto found = std::ranges::find(after, std::invoke(place_of, entry), place_of);
            moved_to_.push_back(found == after.end() ? NO_INDEX : static_cast<i32>(found - after.begin()));
        }
    }

    // An index outside the old list, such as that of a side's stand-in store, stays as it is.
    i32 operator()(i32 entry) const { return static_cast<usize>(entry) < moved_to_.size() ? moved_to_[entry] : entry; }

private:
    std::vector<i32> moved_to_;
};

struct Shifts {
    Shift stores, factories, fuel_plants, pads;

    i32 target_of(Job job, i32 target) const {
        switch (job) {
        case Job::FetchRegolith:
        case Job::DeliverStoreMetal:
        case Job::FetchStoreMetal: return stores(target);
        case Job::DeliverFactoryMetal: return factories(target);
        case Job::FetchFuel:
        case Job::ReturnFuel: return fuel_plants(target);
        case Job::DeliverFuel: return pads(target);
        default: return target;
        }
    }
};

// A carrier whose destination is gone keeps its load and is given another one.
void follow_errand(Simulation& sim, RobotIndex unit, const Shifts& shifts) {
    i32& target = sim.unit_dest_index[unit];
    if (target < 0) return;
    target = shifts.target_of(sim.unit_dest_kind[unit], target);
    if (target >= 0) return;
    sim.unit_dest_kind[unit] = Job::None;
    clear_port_timer(sim, unit, ServiceEnd::PortVanished);
}

} // namespace

void follow_building_removal(Simulation& sim, BuildingIndex removed) {
    const auto followed = [&](BuildingIndex index) -> BuildingIndex {
        return index == removed ? NO_INDEX : index > removed ? index.value - 1 : index.value;
    };

    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (sim.unit_isru_job[unit] == removed || sim.isru_target[unit] == removed) release_carrier(sim, unit);
        for (auto* field : {&sim.unit_attack_building, &sim.unit_isru_job, &sim.isru_target})
            (*field)[unit] = followed((*field)[unit]);
        if (const Job job = sim.unit_dest_kind[unit]; job == Job::FetchSubstance || job == Job::DeliverSubstance)
            sim.unit_dest_index[unit] = followed(sim.unit_dest_index[unit]).value;
    }
    for (FactionState& faction : sim.sides) {
        SideDerived& lists = faction.derived;
        for (auto* list :
             {&faction.workshop_buildings, &lists.warehouse_buildings, &lists.extractor_buildings,
              &lists.factory_buildings, &lists.fuel_plant_buildings, &lists.pad_buildings, &lists.isru_buildings})
            std::ranges::transform(*list, list->begin(), followed);
    }
    for (Port& port : sim.ports) port.building = followed(port.building);
}

void follow_list_entries(Simulation& sim, Side side, const SideDerived& before, const SideDerived& after) {
    const Shifts shifts{.stores{before.warehouse_positions, after.warehouse_positions},
                        .factories{before.factory_gates, after.factory_gates},
                        .fuel_plants{before.fuel_plant_sites, after.fuel_plant_sites, &BuildingFrame::normal},
                        .pads{before.pad_sites, after.pad_sites, &BuildingFrame::normal}};
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (sim.unit_side[unit] != side) continue;
        if (FuelPlantIndex& plant = sim.unit_haul_job[unit]) {
            if (const FuelPlantIndex moved = shifts.fuel_plants(plant.value))
                plant = moved;
            else
                release_carrier(sim, unit);
        }
        follow_errand(sim, unit, shifts);
        sim.reserved_store[unit] = shifts.stores(sim.reserved_store[unit]);
    }
}

} // namespace vantrel::simulation
