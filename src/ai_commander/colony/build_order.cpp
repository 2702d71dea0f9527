#include "ai_commander/colony/build_order.h"

#include "ai_commander/decision.h"

#include <algorithm>

namespace vantrel::ai_commander {
namespace {

using enum BuildingKind;

constexpr f32 PRICE_TOLERANCE = 0.01f;
constexpr f32 WORTH_EXTRACTING = 50;
constexpr f64 EXTRACTOR_REACH_M = 45;
constexpr f32 POWER_MARGIN = 220;

// A kind is built when the wish for it holds and the colony has fewer than `limit` of it.
struct Wish {
    BuildingKind kind;
    bool holds;
    u32 limit;
};

std::optional<BuildingKind> first_open(std::initializer_list<Wish> wishes, Buildings buildings, u8 given_up) {
    for (const auto [kind, holds, limit] : wishes) {
        if (holds && !(given_up & given_up_bit(kind)) && count_of(buildings, kind) < limit) return kind;
    }
    return {};
}

bool stores_full(Buildings buildings) {
    const auto is_store = [](const AiVisibleBuilding& b) { return b.store_frac >= 0; };
    const auto has_room = [&](const AiVisibleBuilding& b) { return is_store(b) && b.store_frac < 0.9f; };
    return std::ranges::any_of(buildings, is_store) && std::ranges::none_of(buildings, has_room);
}

bool needs_power(const AiVisibleBuilding& building) {
    return !building.powered && building.kind != Extractor && building.kind != LandingPad;
}

bool is_unstaffed_workshop(const AiVisibleBuilding& building) {
    return building.kind == Fabricator && building.carriers == 0;
}

bool has_untapped_deposit(const AiWorldView& view, Buildings buildings, DVec3 centre) {
    return std::ranges::any_of(view.deposits, [&](const AiVisibleDeposit& deposit) {
        const auto taps_it = [&](const AiVisibleBuilding& b) {
            return b.kind == Extractor && closer_than(b.normal, deposit.normal, EXTRACTOR_REACH_M);
        };
        return deposit.amount > WORTH_EXTRACTING && no_farther_than(deposit.normal, centre, COLONY_RADIUS_M) &&
               std::ranges::none_of(buildings, taps_it);
    });
}

} // namespace

u32 count_of(Buildings buildings, BuildingKind kind) {
    return static_cast<u32>(std::ranges::count(buildings, kind, &AiVisibleBuilding::kind));
}

std::optional<BuildingKind> build_order_rules(const AiWorldView& view, Buildings buildings, u32 robots, u8 given_up,
                                              DVec3 centre) {
    if (!std::ranges::all_of(buildings, &AiVisibleBuilding::operational)) return {};
    const f32 capacity = max(view.regolith_capacity, 1.0f);
    const f32 metal_capacity = 20 + capacity;
    const f32 regolith = view.resources.regolith;
    const f32 metal = view.resources.metal;
    const bool workshops_staffed = std::ranges::none_of(buildings, is_unstaffed_workshop);
    return first_open(
        {
            {Warehouse, stores_full(buildings) || regolith > 0.92f * capacity, 8},
            {Reactor, std::ranges::any_of(buildings, needs_power), 5},
            {Extractor, has_untapped_deposit(view, buildings, centre), robots >= 10 ? 3u : 1u},
            {Fabricator, robots >= 2, 1},
            {Reactor, view.power_balance < POWER_MARGIN, 5},
            {Fabricator, workshops_staffed && regolith > min(0.7f * capacity, 500.0f), min(robots / 6, 3u) + 1},
            {RoboFactory, metal > 0.8f * metal_capacity, robots >= 8 ? 3u : 1u},
            {Warehouse, regolith > 0.6f * capacity && metal > 0.6f * metal_capacity, 3},
        },
        buildings, given_up);
}

std::optional<BuildingKind> build_order_sequence(Buildings buildings, u32 robots, u8 given_up) {
    return first_open(
        {
            {MainBase, true, 1},
            {Extractor, true, 1},
            {Reactor, true, 1},
            {Fabricator, true, 1},
            {RoboFactory, true, 1},
            {Warehouse, true, 1},
            {Reactor, robots >= 8, 2},
            {Fabricator, robots >= 10, 2},
            {Warehouse, robots >= 12, 2},
            {RoboFactory, robots >= 14, 2},
            {LandingPad, robots >= 18, 2},
            {FuelPlant, robots >= 20, 2},
            {Compressor, robots >= 22, 2},
            {Electrolyzer, robots >= 24, 2},
            {Sabatier, robots >= 26, 2},
        },
        buildings, given_up);
}

bool affordable(const Resources& stock, Price price) {
    return price.metal <= stock.metal + PRICE_TOLERANCE && price.regolith <= stock.regolith + PRICE_TOLERANCE;
}

bool kit_affordable(const SpecTable& specs, const Resources& stock) {
    Price kit;
    for (const BuildingKind kind : {MainBase, Extractor, Reactor}) {
        kit.metal += objects::spec(specs, kind).metal;
        kit.regolith += objects::spec(specs, kind).regolith;
    }
    return affordable(stock, kit);
}

} // namespace vantrel::ai_commander
