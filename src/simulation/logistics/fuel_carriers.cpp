#include "simulation/logistics/carriers.h"
#include "simulation/logistics/fuel_chain.h"
#include "simulation/logistics/jobs.h"
#include "simulation/world/unit_task.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr f32 PAD_NEEDS_FUEL_BELOW_KG = 3610;
constexpr u32 CARRIERS_PER_PAD = 2;
constexpr u16 EMPTY_PLANT_PATIENCE_TICKS = 1800;

struct FuelDispatch {
    std::vector<u32> places; // by pad: how many carriers it still lacks
    IdleRobots idle;
};

f32 fuel_in(const Simulation& sim, BuildingIndex building) {
    return building.in(sim.buildings) ? sim.buildings[building].stores[MAIN_OUTPUT] : 0;
}

bool needs_fuel(const Simulation& sim, BuildingIndex pad) { return fuel_in(sim, pad) < PAD_NEEDS_FUEL_BELOW_KG; }

// A player has other work for the carriers of a full pad. A computer's side keeps them beside it.
bool lets_carriers_go(const Simulation& sim, Side side) { return run_by(sim, side) == RunBy::Player; }

// Among those that a plant can serve.
i32 nearest_pad(const Simulation& sim, Side side, FuelPlantIndex plant, DVec3 point, auto qualifies) {
    const SideDerived& lists = sim.sides[side].derived;
    i32 nearest = NO_INDEX;
    f64 nearest_m = INF;
    for (usize pad = 0; pad < lists.pad_buildings.size(); ++pad) {
        const DVec3 place = lists.pad_sites[pad].normal;
        const f64 distance = distance_m(place, point);
        if (distance >= nearest_m || !qualifies(pad) ||
            is_out_of_reach(sim, side, lists.fuel_plant_sites[plant].normal, place))
            continue;
        nearest = static_cast<i32>(pad);
        nearest_m = distance;
    }
    return nearest;
}

// The pad that the plant's next carrier serves; none when all within reach have theirs.
i32 take_place(const Simulation& sim, Side side, FuelPlantIndex plant, std::vector<u32>& places) {
    const DVec3 start = sim.sides[side].derived.fuel_plant_sites[plant].normal;
    const i32 pad = nearest_pad(sim, side, plant, start, [&](usize candidate) { return places[candidate] > 0; });
    if (pad != NO_INDEX) --places[static_cast<usize>(pad)];
    return pad;
}

void release_fuel_carrier(Simulation& sim, RobotIndex unit) {
    sim.unit_haul_job[unit] = NO_INDEX;
    set_unit_job(sim, unit, Job::None);
    if (sim.unit_load_kind[unit] == LoadKind::Fuel) sim.unit_load[unit] = 0;
}

// What no pad needs goes back to the plant.
void bring_fuel(Simulation& sim, Side side, RobotIndex unit) {
    const SideDerived& lists = sim.sides[side].derived;
    const FuelPlantIndex plant = sim.unit_haul_job[unit];
    const auto nearest = [&](auto qualifies) { return nearest_pad(sim, side, plant, sim.unit_pos[unit], qualifies); };
    i32 pad = nearest([&](usize candidate) { return needs_fuel(sim, lists.pad_buildings[candidate]); });
    if (pad == NO_INDEX && !lets_carriers_go(sim, side)) pad = nearest([](usize) { return true; });
    if (pad != NO_INDEX)
        set_unit_job(sim, unit, Job::DeliverFuel, pad);
    else if (fuel_in(sim, lists.fuel_plant_buildings[plant]) < FUEL_PLANT_TANK_KG - LOAD_PRESENT)
        set_unit_job(sim, unit, Job::ReturnFuel, plant.value);
    else
        release_fuel_carrier(sim, unit);
}

// The last of the fullest within reach of the pad.
FuelPlantIndex fullest_plant(const Simulation& sim, Side side, DVec3 pad) {
    const SideDerived& lists = sim.sides[side].derived;
    FuelPlantIndex best;
    f32 most = LOAD_PRESENT;
    for (usize plant = 0; plant < lists.fuel_plant_buildings.size(); ++plant) {
        const f32 fuel = fuel_in(sim, lists.fuel_plant_buildings[plant]);
        if (fuel <= LOAD_PRESENT || fuel < most ||
            is_out_of_reach(sim, side, lists.fuel_plant_sites[plant].normal, pad))
            continue;
        best = plant;
        most = fuel;
    }
    return best;
}

// While its plant stands empty, perhaps switched off, a carrier goes to another that has a whole load.
void leave_empty_plant(Simulation& sim, Side side, RobotIndex unit, i32 pad) {
    const SideDerived& lists = sim.sides[side].derived;
    FuelPlantIndex& plant = sim.unit_haul_job[unit];
    if (is_loaded(sim, unit) || fuel_in(sim, lists.fuel_plant_buildings[plant]) > LOAD_PRESENT) return;
    const FuelPlantIndex other = fullest_plant(sim, side, lists.pad_sites[static_cast<usize>(pad)].normal);
    if (other && fuel_in(sim, lists.fuel_plant_buildings[other]) >= rule_of(Job::FetchFuel).batch) plant = other;
}

// But not for ever: it may be the very robot that would bring the plant its water.
bool waits_for_fuel(Simulation& sim, RobotIndex unit) {
    sim.staff_idle_ticks[unit] = saturating_add(sim.staff_idle_ticks[unit], 1);
    return sim.staff_idle_ticks[unit] < EMPTY_PLANT_PATIENCE_TICKS;
}

void choose_fuel_job(Simulation& sim, Side side, RobotIndex unit, bool is_wanted) {
    const FuelPlantIndex plant = sim.unit_haul_job[unit];
    if (sim.exiting[unit])
        set_unit_job(sim, unit, Job::None);
    else if (carries(sim, unit, LoadKind::Fuel))
        bring_fuel(sim, side, unit);
    else if (is_wanted && fuel_in(sim, sim.sides[side].derived.fuel_plant_buildings[plant]) > LOAD_PRESENT)
        set_unit_job(sim, unit, Job::FetchFuel, plant.value);
    else if (!lets_carriers_go(sim, side) || (is_wanted && waits_for_fuel(sim, unit)))
        set_unit_job(sim, unit, Job::None);
    else if (sim.service[unit] == 0) // else it takes the fuel, and brings it back
        release_fuel_carrier(sim, unit);
}

void recruit_fuel_carriers(Simulation& sim, Side side, FuelDispatch& work) {
    const SideDerived& lists = sim.sides[side].derived;
    work.idle.forget();
    for (usize pad = 0; pad < work.places.size(); ++pad) {
        if (work.places[pad] == 0) continue;
        const DVec3 place = lists.pad_sites[pad].normal;
        const FuelPlantIndex plant = fullest_plant(sim, side, place);
        if (!plant) continue;
        for (; work.places[pad] > 0; --work.places[pad]) {
            const RobotIndex unit = work.idle.take_nearest(sim, side, lists.fuel_plant_sites[plant].normal, place);
            if (!unit) break;
            reset_unit_task(sim, unit);
            sim.unit_haul_job[unit] = plant;
            sim.unit_load[unit] = 0;
            set_unit_job(sim, unit, Job::FetchFuel, plant.value);
        }
    }
}

} // namespace

void dispatch_fuel_carriers(Simulation& sim, Side side) {
    const SideDerived& lists = sim.sides[side].derived;
    FuelDispatch& work = sim.scratch.get<FuelDispatch>();
    work.places.clear();
    for (const BuildingIndex pad : lists.pad_buildings)
        work.places.push_back(needs_fuel(sim, pad) ? CARRIERS_PER_PAD : 0);
    const bool any_needy = std::ranges::any_of(work.places, [](u32 places) { return places > 0; });
    const bool lets_go = lets_carriers_go(sim, side);

    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        const FuelPlantIndex plant = sim.unit_haul_job[unit];
        if (!plant || sim.unit_side[unit] != side || !is_alive(sim, unit)) continue;
        if (!plant.in(lists.fuel_plant_buildings)) {
            release_fuel_carrier(sim, unit);
            continue;
        }
        const i32 pad = take_place(sim, side, plant, work.places);
        if (lets_go) {
            if (pad != NO_INDEX) leave_empty_plant(sim, side, unit, pad);
            choose_fuel_job(sim, side, unit, pad != NO_INDEX);
        } else if (!lists.pad_buildings.empty()) {
            choose_fuel_job(sim, side, unit, any_needy);
        }
    }
    recruit_fuel_carriers(sim, side, work);
}

} // namespace vantrel::simulation
