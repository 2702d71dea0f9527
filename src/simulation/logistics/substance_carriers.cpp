#include "base/log.h"
#include "simulation/logistics/carriers.h"
#include "simulation/logistics/fuel_chain.h"
#include "simulation/logistics/jobs.h"
#include "simulation/logistics/ports.h"
#include "simulation/logistics/stores.h"
#include "simulation/world/activity.h"
#include "simulation/world/unit_task.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr f32 ASKS_BELOW_SHARE = 0.95f;

struct Need {
    BuildingKind kind;
    std::array<Substance, 2> substances;
    f32 least_capacity; // holds where the kind's own is smaller
    bool needs_no_sabatier = false;
};

constexpr Need NEEDS[] = {
    {BuildingKind::Sabatier, {Substance::CO2, Substance::H2}, 1},
    {BuildingKind::FuelPlant, {Substance::CH4, Substance::O2}, FUEL_PLANT_BUFFER_KG},
    {BuildingKind::FuelPlant, {Substance::Water}, 200, true},
    {BuildingKind::Electrolyzer, {Substance::Water}, 1},
};

bool is_kind(const Simulation& sim, BuildingIndex building, BuildingKind kind) {
    return building.in(sim.buildings) && sim.buildings[building].kind == kind;
}

struct WaterSupply {
    f32 kg = 0;
    DVec3 store; // where to begin
};

// Of a player's water only what lies in the stores within reach of the place; else all that the side has.
WaterSupply water_near(const Simulation& sim, Side side, DVec3 place) {
    const FactionState& faction = sim.sides[side];
    if (!keeps_within_reach(sim, side)) return {faction.resources.water, store_position(sim, side, 0)};
    WaterSupply supply;
    f64 nearest_gap = INF;
    for (usize store = 0; store < store_count(faction); ++store) {
        const DVec3 position = store_position(sim, side, store);
        if (is_out_of_reach(sim, side, position, place)) continue;
        const f32 kg = store_content(sim, side, store, Good::Water);
        const f64 gap = chord_squared(position, place);
        supply.kg += kg;
        if (kg <= LOAD_PRESENT || gap >= nearest_gap) continue;
        supply.store = position;
        nearest_gap = gap;
    }
    return supply;
}

// The best maker within reach of the target that holds enough for a trip.
BuildingIndex best_source(const Simulation& sim, Side side, Substance substance, DVec3 target) {
    const SubstanceRoute& route = route_of(substance);
    if (!route.maker) return water_near(sim, side, target).kg > route.least_kg ? WATER_STOCK : BuildingIndex{};
    BuildingIndex best;
    f64 most_worth = 0;
    for (const BuildingIndex maker : sim.sides[side].derived.isru_buildings) {
        if (!is_kind(sim, maker, *route.maker)) continue;
        const DVec3 place = sim.buildings[maker].normal;
        const f32 amount = sim.buildings[maker].stores[route.output];
        if (amount < route.least_kg || is_out_of_reach(sim, side, place, target)) continue;
        const f64 worth = worth_of_trip(sim, side, amount, rule_of(Job::FetchSubstance).batch, place, target);
        if (worth < most_worth) continue;
        best = maker;
        most_worth = worth;
    }
    return best;
}

void ask(const Simulation& sim, Side side, const Need& need, BuildingIndex target,
         std::vector<SubstanceRequest>& requests) {
    const f32 capacity = min(max(objects::spec(*sim.specs, need.kind).capacity, need.least_capacity),
                             substance_capacity(*sim.specs, need.kind));
    for (const Substance substance : need.substances) {
        if (substance == Substance::None) continue;
        const f32 level = sim.buildings[target].stores[route_of(substance).input];
        if (level >= ASKS_BELOW_SHARE * capacity) continue;
        const BuildingIndex source = best_source(sim, side, substance, sim.buildings[target].normal);
        if (source != NO_INDEX) requests.push_back({target, source, substance, level / capacity});
    }
}

struct Turn {
    usize carriers = 0; // already serving the request
    f32 fill = 0;
    usize request = 0;

    auto operator<=>(const Turn&) const = default;
};

struct Dispatch {
    std::vector<RobotIndex> carriers;
    IdleRobots idle;
    std::vector<SubstanceRequest> requests;
    std::vector<Turn> turns;
};

// The more robots stand idle, the more are sent.
struct CarrierLimits {
    usize per_request = 0;
    usize total = 0;

    usize of(Substance substance) const {
        return substance == Substance::Water ? max(per_request, usize{2}) : per_request;
    }
};

usize count_available(const Simulation& sim, Side side) {
    constexpr usize ENOUGH_FOR_EVERY_LIMIT = 30;
    usize count = 0;
    for (u32 unit = 0; unit < unit_count(sim) && count < ENOUGH_FOR_EVERY_LIMIT; ++unit)
        count += is_free(sim, unit, side, recruiter::available);
    return count;
}

CarrierLimits limits_for(usize available) {
    return {available < 8 ? 1u : available < 18 ? 2u : 3u, min(available / 3, usize{10}) + 8};
}

void release_carrier(Simulation& sim, RobotIndex unit) {
    sim.unit_isru_job[unit] = NO_INDEX;
    sim.isru_target[unit] = NO_INDEX;
    sim.isru_substance[unit] = Substance::None;
    set_unit_job(sim, unit, Job::None);
    if (!is_substance(sim.unit_load_kind[unit])) return;
    sim.unit_load[unit] = 0;
    sim.unit_load_kind[unit] = LoadKind::Regolith;
}

bool has_errand_left(const Simulation& sim, RobotIndex unit) {
    const BuildingIndex source = sim.unit_isru_job[unit];
    if (!acts_in_world(sim, unit) || !sim.isru_target[unit].in(sim.buildings)) return false;
    if (source != WATER_STOCK && !source.in(sim.buildings)) return false;
    if (is_loaded(sim, unit) || sim.exiting[unit]) return true;
    const f32 left = source == WATER_STOCK ? water_near(sim, sim.unit_side[unit], sim.unit_pos[unit]).kg
                                           : sim.buildings[source].stores[route_of(sim.isru_substance[unit]).output];
    return left > LOAD_PRESENT;
}

void review_carriers(Simulation& sim, Side side, std::vector<RobotIndex>& carriers) {
    carriers.clear();
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (sim.unit_isru_job[unit] == NO_INDEX || sim.unit_side[unit] != side) continue;
        if (has_errand_left(sim, unit))
            carriers.push_back(unit);
        else
            release_carrier(sim, unit);
    }
}

void print_requests(const Simulation& sim, const Dispatch& work) {
    std::string text;
    for (const auto& [target, source, substance, fill] : work.requests)
        text += fmt::format("[{}→{} вещ{} буфер {:.0f}%] ", max(source.value, NO_INDEX), target.value,
                            static_cast<int>(substance), fill * 100);
    const auto on = [&](Substance substance) {
        return std::ranges::count(work.carriers, substance, [&](RobotIndex unit) { return sim.isru_substance[unit]; });
    };
    using enum Substance;
    log::print("ISRUDBG t{} заявок {}: {}| развозчиков по веществам CO2 {} H2 {} O2 {} CH4 {} вода {}", sim.tick,
               work.requests.size(), text, on(CO2), on(H2), on(O2), on(CH4), on(Water));
}

// The least served first, and of those the emptiest.
void order_requests(const Simulation& sim, Dispatch& work) {
    work.turns.clear();
    for (const SubstanceRequest& request : work.requests) {
        const auto serving = std::ranges::count_if(work.carriers, [&](RobotIndex unit) {
            return sim.isru_target[unit] == request.target && sim.isru_substance[unit] == request.substance;
        });
        work.turns.push_back({static_cast<usize>(serving), request.fill, work.turns.size()});
    }
    std::ranges::sort(work.turns);
}

void recruit_carrier(Simulation& sim, RobotIndex unit, const SubstanceRequest& request) {
    reset_unit_task(sim, unit);
    sim.unit_isru_job[unit] = request.source;
    sim.isru_target[unit] = request.target;
    sim.isru_substance[unit] = request.substance;
    sim.unit_load[unit] = 0;
}

// The nearest to the source, from around the building that needs the substance. At a store a robot finds only the water
// within its own reach.
RobotIndex find_carrier(const Simulation& sim, Side side, const SubstanceRequest& request, IdleRobots& idle) {
    const DVec3 target = sim.buildings[request.target].normal;
    if (request.source != WATER_STOCK)
        return idle.take_nearest(sim, side, sim.buildings[request.source].normal, target);
    const DVec3 store = water_near(sim, side, target).store;
    return idle.take_nearest(sim, side, store, store);
}

void serve_requests(Simulation& sim, Side side, CarrierLimits limits, Dispatch& work) {
    order_requests(sim, work);
    work.idle.forget();
    usize places = saturating_sub(limits.total, work.carriers.size());
    for (const Turn& turn : work.turns) {
        if (places == 0) return;
        const SubstanceRequest& request = work.requests[turn.request];
        if (turn.carriers < limits.of(request.substance)) {
            const RobotIndex unit = find_carrier(sim, side, request, work.idle);
            if (!unit) continue; // a colony without hands takes no place from another
            recruit_carrier(sim, unit, request);
            work.carriers.push_back(unit);
        }
        --places;
    }
}

void choose_job(Simulation& sim, RobotIndex unit) {
    if (sim.exiting[unit]) return;
    if (is_loaded(sim, unit) && is_substance(sim.unit_load_kind[unit])) {
        set_unit_job(sim, unit, Job::DeliverSubstance, sim.isru_target[unit].value);
    } else if (sim.unit_dest_kind[unit] != Job::DeliverSubstance) {
        set_unit_job(sim, unit, Job::FetchSubstance, sim.unit_isru_job[unit].value);
    } else {
        release_carrier(sim, unit);
        show(sim, unit, Activity::FetchingCargo); // the next trip begins a tick later
    }
}

} // namespace

void list_substance_requests(const Simulation& sim, Side side, std::vector<SubstanceRequest>& requests) {
    const SideDerived& lists = sim.sides[side].derived;
    requests.clear();
    for (const Need& need : NEEDS) {
        const bool of_fuel_plant = need.kind == BuildingKind::FuelPlant;
        for (const BuildingIndex target : of_fuel_plant ? lists.fuel_plant_buildings : lists.isru_buildings)
            if (is_kind(sim, target, need.kind) &&
                !(need.needs_no_sabatier && has_sabatier(sim, side, sim.buildings[target].normal)))
                ask(sim, side, need, target, requests);
    }
}

void dispatch_substance_carriers(Simulation& sim, Side side) {
    Dispatch& work = sim.scratch.get<Dispatch>();
    list_substance_requests(sim, side, work.requests);
    const CarrierLimits limits = limits_for(work.requests.empty() ? 0 : count_available(sim, side));
    review_carriers(sim, side, work.carriers);
    if (sim.config.isrudbg && side == 0 && sim.tick % 1800 == 0) print_requests(sim, work);
    serve_requests(sim, side, limits, work);
    for (const RobotIndex unit : work.carriers) choose_job(sim, unit);
}

} // namespace vantrel::simulation
