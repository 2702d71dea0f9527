#pragma once

#include "simulation/logistics/stores.h"

// The errands of carriers: workshop crews, fuel carriers and substance carriers.
namespace vantrel::simulation {

inline constexpr f32 FACTORY_METAL_CAPACITY = 400;

// Where an errand leads. The job's target counts within the side's list of such places.
enum class Place : u8 {
    Nowhere,
    BestStore, // whichever suits at the moment
    GivenStore,
    Workshop,
    Factory,
    FuelPlant,
    Pad,
    ChainBuilding, // the target is a building index, or WATER_STOCK
};

struct JobRule {
    Place place = Place::Nowhere;
    bool delivers = false;
    LoadKind load = LoadKind::Regolith;
    f32 batch = 0; // the most that one fetch takes
    Activity walking = Activity::None;
    KeptBy in_vain = KeptBy::Nothing; // nothing to fetch, or no room
};

const JobRule& rule_of(Job job);

inline bool is_loaded(const Simulation& sim, usize unit) { return sim.unit_load[unit] > LOAD_PRESENT; }

inline bool carries(const Simulation& sim, usize unit, LoadKind kind) {
    return is_loaded(sim, unit) && sim.unit_load_kind[unit] == kind;
}

// A robot in the middle of a hand-over takes no other job, but can lose the one it has.
void set_unit_job(Simulation& sim, RobotIndex unit, Job job, i32 target = NO_INDEX);

// Keeps the robot away for a while from a store that had nothing to give.
void reserve_store(Simulation& sim, RobotIndex unit, StoreIndex store);

// One tick of a carrier's errand: the walk, the queue, the hand-over and the way out.
void step_port_job(Simulation& sim, RobotIndex unit);

} // namespace vantrel::simulation
