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

struct FuelCarrier {
    RobotIndex unit;
    i32 pad = NO_INDEX; // none when all that its plant can serve have their carriers
};

struct FuelDispatch {
    std::vector<FuelCarrier> carriers;
    std::vector<u32> places; // by pad: how many carriers it still lacks
    IdleRobots idle;
};

f32 fuel_in(const Simulation& sim, BuildingIndex building) {
    return building.in(sim.buildings) ? sim.buildings[building].stores[MAIN_OUTPUT] : 0;
}

bool needs_fuel(const Simulation& sim, BuildingIndex pad) { return fuel_in(sim, pad) < PAD_NEEDS_FUEL_BELOW_KG; }

bool can_serve(const Simulation& sim, Side side, FuelPlantIndex plant, usize pad) {
    const SideDerived& lists = sim.sides[side].derived;
    return !is_out_of_reach(sim, side, lists.fuel_plant_sites[plant].normal, lists.pad_sites[pad].normal);
}

// Among those that a plant can serve.
i32 nearest_pad(const Simulation& sim, Side side, FuelPlantIndex plant, DVec3 point, auto qualifies) {
    const SideDerived& lists = sim.sides[side].derived;
    i32 nearest = NO_INDEX;
    f64 nearest_m = INF;
    for (usize pad = 0; pad < lists.pad_buildings.size(); ++pad) {
        const f64 distance = distance_m(lists.pad_sites[pad].normal, point);
        if (distance >= nearest_m || !qualifies(pad) || !can_serve(sim, side, plant, pad)) continue;
        nearest = static_cast<i32>(pad);
        nearest_m = distance;
    }
    return nearest;
}

FuelPlantIndex best_plant(const Simulation& sim, Side side, DVec3 pad) {
    const SideDerived& lists = sim.sides[side].derived;
    FuelPlantIndex best;
    f64 most_worth = 0;
    for (usize plant = 0; plant < lists.fuel_plant_buildings.size(); ++plant) {
        const DVec3 place = lists.fuel_plant_sites[plant].normal;
        const f32 fuel = fuel_in(sim, lists.fuel_plant_buildings[plant]);
        if (fuel <= LOAD_PRESENT || is_out_of_reach(sim, side, place, pad)) continue;
        const f64 worth = worth_of_trip(sim, side, fuel, rule_of(Job::FetchFuel).batch, place, pad);
        if (worth < most_worth) continue;
        best = plant;
        most_worth = worth;
    }
    return best;
}

void release_fuel_carrier(Simulation& sim, RobotIndex unit) {
    sim.unit_haul_job[unit] = NO_INDEX;
    set_unit_job(sim, unit, Job::None);
    if (sim.unit_load_kind[unit] == LoadKind::Fuel) sim.unit_load[unit] = 0;
}

void collect_carriers(Simulation& sim, Side side, std::vector<FuelCarrier>& carriers) {
    carriers.clear();
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        const FuelPlantIndex plant = sim.unit_haul_job[unit];
        if (!plant || sim.unit_side[unit] != side || !is_alive(sim, unit)) continue;
        if (plant.in(sim.sides[side].derived.fuel_plant_buildings))
            carriers.push_back({unit});
        else
            release_fuel_carrier(sim, unit);
    }
}

void take_place(FuelDispatch& work, FuelCarrier& carrier, i32 pad) {
    carrier.pad = pad;
    if (pad != NO_INDEX) --work.places[static_cast<usize>(pad)];
}

// Whoever is on the way to a pad keeps to it, and the others take the places that are left.
void share_out_pads(const Simulation& sim, Side side, FuelDispatch& work) {
    const SideDerived& lists = sim.sides[side].derived;
    work.places.clear();
    for (const BuildingIndex pad : lists.pad_buildings)
        work.places.push_back(needs_fuel(sim, pad) ? CARRIERS_PER_PAD : 0);

    const auto has_place = [&](usize pad) { return work.places[pad] > 0; };
    for (FuelCarrier& carrier : work.carriers) {
        const i32 target = sim.unit_dest_index[carrier.unit];
        const auto pad = static_cast<usize>(target);
        if (sim.unit_dest_kind[carrier.unit] == Job::DeliverFuel && pad < work.places.size() && has_place(pad) &&
            can_serve(sim, side, sim.unit_haul_job[carrier.unit], pad))
            take_place(work, carrier, target);
    }
    for (FuelCarrier& carrier : work.carriers) {
        if (carrier.pad != NO_INDEX) continue;
        const FuelPlantIndex plant = sim.unit_haul_job[carrier.unit];
        take_place(work, carrier, nearest_pad(sim, side, plant, lists.fuel_plant_sites[plant].normal, has_place));
    }
}

i32 nearest_needy_pad(const Simulation& sim, Side side, RobotIndex unit) {
    const std::vector<BuildingIndex>& pads = sim.sides[side].derived.pad_buildings;
    return nearest_pad(sim, side, sim.unit_haul_job[unit], sim.unit_pos[unit],
                       [&](usize pad) { return needs_fuel(sim, pads[pad]); });
}

f32 fuel_at_plant_of(const Simulation& sim, RobotIndex unit) {
    return fuel_in(sim, sim.sides[sim.unit_side[unit]].derived.fuel_plant_buildings[sim.unit_haul_job[unit]]);
}

// What no pad needs goes back to the plant.
void bring_fuel(Simulation& sim, Side side, FuelCarrier carrier) {
    const auto [unit, own_pad] = carrier;
    const i32 pad = own_pad != NO_INDEX ? own_pad : nearest_needy_pad(sim, side, unit);
    if (pad != NO_INDEX)
        set_unit_job(sim, unit, Job::DeliverFuel, pad);
    else if (fuel_at_plant_of(sim, unit) < FUEL_PLANT_TANK_KG - LOAD_PRESENT)
        set_unit_job(sim, unit, Job::ReturnFuel, sim.unit_haul_job[unit].value);
    else
        release_fuel_carrier(sim, unit);
}

// Each trip goes to the plant that is then the best. At empty ones a carrier does not wait for ever: it may be the very
// robot that would bring them their water.
void fetch_fuel(Simulation& sim, Side side, FuelCarrier carrier) {
    const auto [unit, pad] = carrier;
    if (sim.unit_dest_kind[unit] == Job::None) {
        const DVec3 place = sim.sides[side].derived.pad_sites[static_cast<usize>(pad)].normal;
        if (const FuelPlantIndex plant = best_plant(sim, side, place)) sim.unit_haul_job[unit] = plant;
    }
    if (fuel_at_plant_of(sim, unit) > LOAD_PRESENT) {
        set_unit_job(sim, unit, Job::FetchFuel, sim.unit_haul_job[unit].value);
    } else if (sim.staff_idle_ticks[unit] < EMPTY_PLANT_PATIENCE_TICKS) {
        set_unit_job(sim, unit, Job::None);
        ++sim.staff_idle_ticks[unit];
    } else {
        release_fuel_carrier(sim, unit);
    }
}

void serve_pad(Simulation& sim, Side side, FuelCarrier carrier) {
    const RobotIndex unit = carrier.unit;
    if (sim.exiting[unit])
        set_unit_job(sim, unit, Job::None);
    else if (carries(sim, unit, LoadKind::Fuel))
        bring_fuel(sim, side, carrier);
    else if (carrier.pad != NO_INDEX)
        fetch_fuel(sim, side, carrier);
    else if (sim.service[unit] == 0) // else it takes the fuel, and brings it back
        release_fuel_carrier(sim, unit);
}

// A computer's side keeps its carriers, even beside a full pad, and each goes to the pad that is then the nearest.
void serve_any_pad(Simulation& sim, Side side, RobotIndex unit) {
    const i32 needy = nearest_needy_pad(sim, side, unit);
    const FuelPlantIndex plant = sim.unit_haul_job[unit];
    if (sim.exiting[unit])
        set_unit_job(sim, unit, Job::None);
    else if (carries(sim, unit, LoadKind::Fuel))
        set_unit_job(sim, unit, Job::DeliverFuel,
                     needy != NO_INDEX ? needy
                                       : nearest_pad(sim, side, plant, sim.unit_pos[unit], [](usize) { return true; }));
    else if (needy != NO_INDEX && fuel_at_plant_of(sim, unit) > LOAD_PRESENT)
        set_unit_job(sim, unit, Job::FetchFuel, plant.value);
    else
        set_unit_job(sim, unit, Job::None);
}

void recruit_fuel_carriers(Simulation& sim, Side side, FuelDispatch& work) {
    const SideDerived& lists = sim.sides[side].derived;
    work.idle.forget();
    for (usize pad = 0; pad < work.places.size(); ++pad) {
        if (work.places[pad] == 0) continue;
        const DVec3 place = lists.pad_sites[pad].normal;
        const FuelPlantIndex plant = best_plant(sim, side, place);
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
    FuelDispatch& work = sim.scratch.get<FuelDispatch>();
    collect_carriers(sim, side, work.carriers);
    share_out_pads(sim, side, work);
    for (const FuelCarrier carrier : work.carriers) {
        if (keeps_within_reach(sim, side))
            serve_pad(sim, side, carrier);
        else if (!work.places.empty())
            serve_any_pad(sim, side, carrier.unit);
    }
    recruit_fuel_carriers(sim, side, work);
}

} // namespace vantrel::simulation
