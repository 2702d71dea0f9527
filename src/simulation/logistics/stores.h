#pragma once

#include "simulation/world/simulation.h"

// A side keeps its goods twice: as the stocks that it spends, and in the MainBases and Warehouses
// where robots load and unload. Whoever moves goods at a store books the result on the stock.
namespace vantrel::simulation {

enum class Good : u8 { Regolith, Metal, Water };

inline constexpr Good ALL_GOODS[] = {Good::Regolith, Good::Metal, Good::Water};

inline constexpr f32 WAREHOUSE_CAPACITY = 1000; // of each good
inline constexpr f32 FULL_LOAD = 40;
inline constexpr f32 NEARLY_FULL_LOAD = 39.999f;

template <class AnyResources>
auto& stock_of(AnyResources& resources, Good good) {
    return good == Good::Regolith ? resources.regolith : good == Good::Metal ? resources.metal : resources.water;
}

template <class AnyBuilding>
auto& content_of(AnyBuilding& store, Good good) {
    return store.stores[good == Good::Regolith ? STORED_REGOLITH : good == Good::Metal ? STORED_METAL : STORED_WATER];
}

// For the loads that a store takes: neither fuel nor a substance.
constexpr Good good_of(LoadKind kind) {
    return is_metal(kind) ? Good::Metal : kind == LoadKind::Water ? Good::Water : Good::Regolith;
}

constexpr bool is_store(BuildingKind kind) { return kind == BuildingKind::MainBase || kind == BuildingKind::Warehouse; }

constexpr f32 store_capacity(BuildingKind store, Good good) {
    return store == BuildingKind::Warehouse ? WAREHOUSE_CAPACITY : good == Good::Metal ? 250.0f : 230.0f;
}

inline f32 room_in(const Building& store, Good good) {
    return max(store_capacity(store.kind, good) - content_of(store, good), 0.0f);
}

inline f32 side_capacity(const FactionState& faction, Good good) {
    return store_capacity(BuildingKind::MainBase, good) + faction.derived.warehouse_capacity;
}

inline bool is_full(const FactionState& faction, Good good) {
    return stock_of(faction.resources, good) >= side_capacity(faction, good) - LOAD_PRESENT;
}

// The side's home point for a store beyond its list.
DVec3 store_position(const Simulation& sim, Side side, StoreIndex store);

ColonyId store_colony(const FactionState& faction, StoreIndex store);

// Where no building stands at a store, these two answer for the side as a whole.
f32 store_content(const Simulation& sim, Side side, StoreIndex store, Good good);
f32 store_room(const Simulation& sim, Side side, StoreIndex store, Good good);

// Both return how much was moved: the whole amount where no building stands at the store.
f32 put_into_store(Simulation& sim, Side side, StoreIndex store, Good good, f32 amount);
f32 take_from_store(Simulation& sim, Side side, StoreIndex store, Good good, f32 amount);

// What lies in the stores at which the robots of one colony may load.
struct ColonyStock {
    ColonyId colony = 0;
    f32 regolith = 0;
    f32 metal = 0;
    f32 regolith_capacity = 0;
};

// Counted on the first question and then kept in `known`, which belongs to one side and one tick.
ColonyStock& colony_stock(const Simulation& sim, Side side, ColonyId colony, std::vector<ColonyStock>& known);

// The first of the nearest; 0 in an empty list.
usize nearest_place(const std::vector<DVec3>& places, DVec3 point);

// Books a robot's load at the nearest store at once. What does not fit is lost.
void nearest_dropoff(Simulation& sim, RobotIndex unit);

} // namespace vantrel::simulation
