#include "simulation/colony/economy.h"

#include "models/objects.h"
#include "simulation/logistics/stores.h"
#include "simulation/sites/deposits.h"

#include <algorithm>
#include <ranges>

namespace vantrel::simulation {
namespace {

constexpr f32 NEGLIGIBLE = 0.001f;
constexpr f32 SMELTED_PER_S = 1.5f;
constexpr f32 SMELTED_PER_CYCLE = 8;
constexpr f32 UNLINKED_DRAIN_PER_S = 8;

// A gain is spread over the stores in proportion to their free room, a loss in proportion to their content.
void sync_good(std::ranges::range auto& stores, f32& side_stock, Good good) {
    const auto room = [&](const Building& store) { return room_in(store, good); };
    const auto content = [&](const Building& store) { return max(content_of(store, good), 0.0f); };

    const f32 stock = max(side_stock, 0.0f);
    f32 held = 0;
    for (const Building& store : stores) held += content_of(store, good);
    const f32 difference = stock - held;
    if (std::abs(difference) <= NEGLIGIBLE) return;

    const auto share = [&](const Building& store) { return difference > 0 ? room(store) : content(store); };
    f32 shares = 0;
    for (const Building& store : stores) shares += share(store);
    f32 left_over = difference;
    if (shares > 1e-6f) {
        for (Building& store : stores) {
            const f32 change = clamp(difference / shares * share(store), -content(store), room(store));
            content_of(store, good) += change;
            left_over -= change;
        }
    }
    if (std::abs(left_over) > NEGLIGIBLE) side_stock = max(stock - left_over, 0.0f);
}

void smelt(FactionState& faction, f32 dt) {
    const f32 most = production_multiplier(faction.derived) * SMELTED_PER_S * dt;
    for (usize slot = 0; slot < faction.workshops.size(); ++slot) {
        if (!faction.workshop_enabled[slot] || faction.workshop_regolith[slot] <= 0) continue;
        const f32 amount = min(most, faction.workshop_regolith[slot]);
        faction.workshop_regolith[slot] -= amount;
        faction.workshop_metal[slot] += amount;
        faction.workshop_progress[slot] = wrap(faction.workshop_progress[slot] + amount / SMELTED_PER_CYCLE, 1.0f);
    }
}

f32 room_in_bin(const Simulation& sim, const Building& extractor) {
    return objects::spec(*sim.specs, extractor.kind).capacity - content_of(extractor, Good::Regolith);
}

void extract(Simulation& sim, Building& extractor, DepositIndex deposit, f32 multiplier, f32 dt) {
    const BuildingSpec& spec = objects::spec(*sim.specs, extractor.kind);
    f32& bin = content_of(extractor, Good::Regolith);
    const f32 room = room_in_bin(sim, extractor);
    if (spec.regolith_produce <= 0 || room <= NEGLIGIBLE) return;
    bin = min(bin + take_from_deposit(sim, deposit, min(room, spec.regolith_produce * multiplier * dt)), spec.capacity);
}

} // namespace

f32 production_multiplier(const SideDerived& rates) {
    if (rates.e_consume <= NEGLIGIBLE) return 1;
    return 1 + 0.5f * min(1.0f, max(0.0f, (rates.e_produce - rates.e_consume) / rates.e_consume));
}

f32 mined_per_s(const Simulation& sim, BuildingIndex extractor) {
    const Building& building = sim.buildings[extractor];
    const SideDerived& lists = sim.sides[building.faction].derived;
    const usize entry =
        usize(std::ranges::find(lists.extractor_buildings, extractor) - lists.extractor_buildings.begin());
    if (entry >= lists.extractor_buildings.size() || room_in_bin(sim, building) <= NEGLIGIBLE) return 0;
    const DepositIndex deposit = lists.extractor_deposits[entry];
    if (!deposit.in(sim.deposits)) return 0;
    const f32 most = objects::spec(*sim.specs, building.kind).regolith_produce * production_multiplier(lists);
    if (sim.deposits[deposit].amount > 0) return most;
    // Of several on one deposit, the first takes all that grows back.
    return linked_extractor(sim, building.faction, deposit) == extractor ? min(most, REFILL_PER_S) : 0;
}

void sync_stores(Simulation& sim) {
    for (const Side side : BOTH_SIDES) {
        auto stores = sim.buildings | std::views::filter([side](const Building& building) {
                          return is_store(building.kind) && building.faction == side && is_operational(building);
                      });
        if (stores.empty()) continue;
        for (const Good good : ALL_GOODS) sync_good(stores, stock_of(sim.sides[side].resources, good), good);
    }
}

void run_side_economies(Simulation& sim, f32 dt) {
    for (FactionState& faction : sim.sides) {
        const SideDerived& rates = faction.derived;
        Resources& stocks = faction.resources;
        stocks.energy = max(rates.e_produce - rates.e_consume, 0.0f);
        stocks.regolith = min(stocks.regolith + rates.regolith_produce * dt, side_capacity(faction, Good::Regolith));
        stocks.metal = min(stocks.metal, side_capacity(faction, Good::Metal));
        smelt(faction, dt);
    }
}

void run_extractors(Simulation& sim, f32 dt) {
    for (const FactionState& faction : sim.sides) {
        const SideDerived& lists = faction.derived;
        for (usize entry = 0; entry < lists.extractor_deposits.size(); ++entry) {
            const DepositIndex deposit = lists.extractor_deposits[entry];
            if (lists.extractor_buildings.empty())
                take_from_deposit(sim, deposit, UNLINKED_DRAIN_PER_S * dt);
            else if (const BuildingIndex extractor = lists.extractor_buildings[entry])
                extract(sim, sim.buildings[extractor], deposit, production_multiplier(lists), dt);
        }
    }
}

} // namespace vantrel::simulation
