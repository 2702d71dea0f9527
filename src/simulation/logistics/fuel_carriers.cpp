#include "simulation/logistics/carriers.h"
#include "simulation/logistics/fuel_chain.h"
#include "simulation/logistics/jobs.h"
#include "simulation/world/unit_task.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr f32 PAD_NEEDS_FUEL_BELOW_KG = 3610;
constexpr usize CARRIERS_PER_PAD = 2;

f32 fuel_in(const Simulation& sim, BuildingIndex building) {
    return building.in(sim.buildings) ? sim.buildings[building].stores[MAIN_OUTPUT] : 0;
}

bool needs_fuel(const Simulation& sim, BuildingIndex pad) { return fuel_in(sim, pad) < PAD_NEEDS_FUEL_BELOW_KG; }

i32 nearest_pad(const Simulation& sim, const SideDerived& lists, DVec3 point, bool needy_only) {
    i32 nearest = NO_INDEX;
    f64 nearest_m = INF;
    for (usize pad = 0; pad < lists.pad_buildings.size(); ++pad) {
        const f64 distance = distance_m(lists.pad_sites[pad].normal, point);
        if (distance >= nearest_m || (needy_only && !needs_fuel(sim, lists.pad_buildings[pad]))) continue;
        nearest = static_cast<i32>(pad);
        nearest_m = distance;
    }
    return nearest;
}

void release_fuel_carrier(Simulation& sim, RobotIndex unit) {
    sim.unit_haul_job[unit] = NO_INDEX;
    set_unit_job(sim, unit, Job::None);
    if (sim.unit_load_kind[unit] == LoadKind::Fuel) sim.unit_load[unit] = 0;
}

void choose_fuel_job(Simulation& sim, const SideDerived& lists, RobotIndex unit, bool any_needy) {
    const FuelPlantIndex plant = sim.unit_haul_job[unit];
    if (sim.exiting[unit])
        set_unit_job(sim, unit, Job::None);
    else if (carries(sim, unit, LoadKind::Fuel))
        set_unit_job(sim, unit, Job::DeliverFuel, nearest_pad(sim, lists, sim.unit_pos[unit], any_needy));
    else if (any_needy && fuel_in(sim, lists.fuel_plant_buildings[plant]) > LOAD_PRESENT)
        set_unit_job(sim, unit, Job::FetchFuel, plant.value);
    else
        set_unit_job(sim, unit, Job::None);
}

struct FuelRecruit {
    FuelPlantIndex plant;
    RobotIndex unit;
};

// For the fullest plant that has a robot and a pad in need within reach.
FuelRecruit find_fuel_recruit(const Simulation& sim, Side side) {
    const SideDerived& lists = sim.sides[side].derived;
    FuelRecruit best;
    f32 most = LOAD_PRESENT;
    for (usize plant = 0; plant < lists.fuel_plant_buildings.size(); ++plant) {
        const f32 fuel = fuel_in(sim, lists.fuel_plant_buildings[plant]);
        if (fuel <= LOAD_PRESENT || fuel < most) continue;
        const DVec3 place = lists.fuel_plant_sites[plant].normal;
        const RobotIndex unit = nearest_available_unit(sim, side, place);
        if (!unit) return {};
        const i32 pad = nearest_pad(sim, lists, place, true);
        if (is_out_of_reach(sim, side, sim.unit_pos[unit], place) ||
            is_out_of_reach(sim, side, place, lists.pad_sites[static_cast<usize>(pad)].normal))
            continue;
        best = {plant, unit};
        most = fuel;
    }
    return best;
}

void recruit_fuel_carriers(Simulation& sim, Side side, usize missing) {
    for (; missing > 0; --missing) {
        const auto [plant, unit] = find_fuel_recruit(sim, side);
        if (!unit) return;
        reset_unit_task(sim, unit);
        sim.unit_haul_job[unit] = plant;
        sim.unit_load[unit] = 0;
        set_unit_job(sim, unit, Job::FetchFuel, plant.value);
    }
}

} // namespace

RobotIndex nearest_available_unit(const Simulation& sim, Side side, DVec3 point) {
    RobotIndex nearest;
    f64 nearest_gap = INF;
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (sim.unit_side[unit] != side || !unit_available(sim, unit)) continue;
        const f64 gap = chord_squared(sim.unit_pos[unit], point);
        if (gap >= nearest_gap) continue;
        nearest = unit;
        nearest_gap = gap;
    }
    return nearest;
}

void dispatch_fuel_carriers(Simulation& sim, Side side) {
    const SideDerived& lists = sim.sides[side].derived;
    const bool has_route = !lists.fuel_plant_buildings.empty() && !lists.pad_buildings.empty();
    const auto needy = static_cast<usize>(
        std::ranges::count_if(lists.pad_buildings, [&](BuildingIndex pad) { return needs_fuel(sim, pad); }));

    usize carriers = 0;
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!sim.unit_haul_job[unit] || sim.unit_side[unit] != side || !is_alive(sim, unit)) continue;
        if (!sim.unit_haul_job[unit].in(lists.fuel_plant_buildings)) {
            release_fuel_carrier(sim, unit);
        } else if (has_route) {
            choose_fuel_job(sim, lists, unit, needy > 0);
            ++carriers;
        }
    }
    if (has_route) recruit_fuel_carriers(sim, side, saturating_sub(CARRIERS_PER_PAD * needy, carriers));
}

} // namespace vantrel::simulation
