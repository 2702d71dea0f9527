#include "simulation/logistics/substance_requests.h"

#include "simulation/logistics/fuel_chain.h"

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

// The maker that holds the most, when that is worth a trip.
BuildingIndex best_source(const Simulation& sim, Side side, Substance substance) {
    const SubstanceRoute& route = route_of(substance);
    if (!route.maker) return sim.sides[side].resources.water > route.least_kg ? WATER_STOCK : BuildingIndex{};
    BuildingIndex best;
    f32 most = route.least_kg;
    for (const BuildingIndex maker : sim.sides[side].derived.isru_buildings) {
        if (!is_kind(sim, maker, *route.maker) || sim.buildings[maker].stores[route.output] < most) continue;
        best = maker;
        most = sim.buildings[maker].stores[route.output];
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
        const BuildingIndex source = best_source(sim, side, substance);
        if (source != NO_INDEX) requests.push_back({target, source, substance, level / capacity});
    }
}

} // namespace

f32 substance_at(const Simulation& sim, Side side, BuildingIndex source, Substance substance) {
    if (source == WATER_STOCK) return sim.sides[side].resources.water;
    return sim.buildings[source].stores[route_of(substance).output];
}

void list_substance_requests(const Simulation& sim, Side side, std::vector<SubstanceRequest>& requests) {
    const SideDerived& lists = sim.sides[side].derived;
    requests.clear();
    for (const Need& need : NEEDS) {
        const bool of_fuel_plant = need.kind == BuildingKind::FuelPlant;
        for (const BuildingIndex target : of_fuel_plant ? lists.fuel_plant_buildings : lists.isru_buildings)
            if (is_kind(sim, target, need.kind) && !(need.needs_no_sabatier && has_sabatier(sim, side)))
                ask(sim, side, need, target, requests);
    }
}

} // namespace vantrel::simulation
