#include "simulation/logistics/stores.h"

#include "simulation/logistics/ports.h"
#include "simulation/world/buildings.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

// A store that a command gave as a mere position may still have a building standing there.
BuildingIndex store_building(const Simulation& sim, Side side, StoreIndex store) {
    const SideDerived& lists = sim.sides[side].derived;
    if (!store.in(lists.warehouse_positions)) return {};
    const auto stands_there = [&](BuildingIndex index) {
        const Building& building = sim.buildings[index];
        return building.faction == side && is_store(building.kind) &&
               chord_squared(building.normal, lists.warehouse_positions[store]) < 1e-12;
    };
    const BuildingIndex listed =
        store.in(lists.warehouse_buildings) ? lists.warehouse_buildings[store] : BuildingIndex{};
    if (listed.in(sim.buildings) && stands_there(listed)) return listed;
    for (usize index = 0; index < sim.buildings.size(); ++index)
        if (stands_there(index)) return index;
    return {};
}

} // namespace

DVec3 store_position(const Simulation& sim, Side side, StoreIndex store) {
    const std::vector<DVec3>& positions = sim.sides[side].derived.warehouse_positions;
    return store.in(positions) ? positions[store] : sim.side_home[side];
}

ColonyId store_colony(const FactionState& faction, StoreIndex store) {
    return store.in(faction.derived.warehouse_colonies) ? faction.derived.warehouse_colonies[store] : 0;
}

f32 store_content(const Simulation& sim, Side side, StoreIndex store, Good good) {
    const BuildingIndex building = store_building(sim, side, store);
    return max(building ? content_of(sim.buildings[building], good) : stock_of(sim.sides[side].resources, good), 0.0f);
}

f32 store_room(const Simulation& sim, Side side, StoreIndex store, Good good) {
    if (const BuildingIndex building = store_building(sim, side, store)) return room_in(sim.buildings[building], good);
    const FactionState& faction = sim.sides[side];
    return max(side_capacity(faction, good) - stock_of(faction.resources, good), 0.0f);
}

f32 put_into_store(Simulation& sim, Side side, StoreIndex store, Good good, f32 amount) {
    const BuildingIndex building = store_building(sim, side, store);
    if (!building) return amount;
    const f32 added = min(amount, room_in(sim.buildings[building], good));
    content_of(sim.buildings[building], good) += added;
    return added;
}

f32 take_from_store(Simulation& sim, Side side, StoreIndex store, Good good, f32 amount) {
    const BuildingIndex building = store_building(sim, side, store);
    if (!building) return amount;
    f32& content = content_of(sim.buildings[building], good);
    const f32 taken = min(amount, max(content, 0.0f));
    content -= taken;
    return taken;
}

ColonyStock& colony_stock(const Simulation& sim, Side side, ColonyId colony, std::vector<ColonyStock>& known) {
    const auto counted = std::ranges::find(known, colony, &ColonyStock::colony);
    if (counted != known.end()) return *counted;

    ColonyStock sum{colony};
    for (usize store = 0; store < store_count(sim.sides[side]); ++store) {
        if (is_foreign(store_colony(sim.sides[side], store), colony)) continue;
        const f32 regolith = store_content(sim, side, store, Good::Regolith);
        sum.regolith += regolith;
        sum.regolith_capacity += regolith + store_room(sim, side, store, Good::Regolith);
        sum.metal += store_content(sim, side, store, Good::Metal);
    }
    return known.emplace_back(sum);
}

usize nearest_place(const std::vector<DVec3>& places, DVec3 point) {
    usize nearest = 0;
    f64 least = INF;
    for (usize i = 0; i < places.size(); ++i) {
        const f64 gap = chord_squared(places[i], point);
        if (gap >= least) continue;
        least = gap;
        nearest = i;
    }
    return nearest;
}

void nearest_dropoff(Simulation& sim, RobotIndex unit) {
    const LoadKind kind = sim.unit_load_kind[unit];
    if (sim.unit_load[unit] <= LOAD_PRESENT || kind >= LoadKind::Fuel) return;
    const Good good = good_of(kind);
    const Side side = sim.unit_side[unit];
    FactionState& faction = sim.sides[side];
    const StoreIndex store = nearest_place(faction.derived.warehouse_positions, sim.unit_pos[unit]);
    stock_of(faction.resources, good) += put_into_store(sim, side, store, good, sim.unit_load[unit]);
    sim.unit_load[unit] = 0;
}

} // namespace vantrel::simulation
