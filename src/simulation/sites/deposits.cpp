#include "simulation/sites/deposits.h"

#include "planet/terrain.h"
#include "simulation/world/buildings.h"
#include "simulation/world/home.h"
#include "simulation/world/simulation.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr f64 LEAST_EXTRACTOR_REACH_M = 12;
constexpr f64 LOOKUP_RANGE_M = 200;

f32 refilled_amount(const Deposit& deposit, const DepositChange& change, u64 tick) {
    const f32 elapsed_ticks = f32(saturating_sub(tick, change.tick));
    return clamp(change.amount + elapsed_ticks * REFILL_PER_S * TICK_DT, 0.0f, deposit.max);
}

std::vector<bool> deposits_in_use(const Simulation& sim) {
    std::vector<bool> used(sim.deposits.size());
    const auto mark = [&](DepositIndex deposit) {
        if (deposit.in(used)) used[deposit] = true;
    };
    for (const FactionState& faction : sim.sides) std::ranges::for_each(faction.derived.extractor_deposits, mark);
    std::ranges::for_each(sim.unit_deposit, mark);
    for (const Building& building : sim.buildings) {
        if (building.kind != BuildingKind::Extractor) continue;
        for (usize index = 0; index < sim.deposits.size(); ++index) {
            const Deposit& deposit = sim.deposits[index];
            if (is_within(building.normal, deposit.normal, max(deposit.radius_m, LEAST_EXTRACTOR_REACH_M))) mark(index);
        }
    }
    return used;
}

// Appends the deposits in use that the new list lacks; returns each one's place in it.
std::vector<DepositIndex> carry_over(const Simulation& sim, std::vector<Deposit>& fresh) {
    std::map<DepositCell, DepositIndex> by_cell;
    for (usize index = 0; index < fresh.size(); ++index) by_cell[fresh[index].cell] = index;

    const std::vector<bool> used = deposits_in_use(sim);
    std::vector<DepositIndex> moved_to(used.size());
    for (usize old = 0; old < used.size(); ++old) {
        if (!used[old]) continue;
        const auto [entry, missing] = by_cell.try_emplace(sim.deposits[old].cell, fresh.size());
        if (missing) fresh.push_back(sim.deposits[old]);
        moved_to[old] = entry->second;
    }
    return moved_to;
}

DepositIndex find_or_append(Simulation& sim, Deposit deposit) {
    const auto listed = std::ranges::find(sim.deposits, deposit.cell, &Deposit::cell);
    if (listed != sim.deposits.end()) return listed - sim.deposits.begin();
    deposit.amount = amount_now(sim, deposit);
    sim.deposits.push_back(deposit);
    return sim.deposits.size() - 1;
}

} // namespace

std::vector<Deposit> generate_deposits(const Simulation& sim, DVec3 centre, f64 radius_m) {
    return Deposit::generate_near(sim.deposit_seed, centre, angle_of_metres(radius_m), sim.terrain->pack_surface.get());
}

void set_deposits(Simulation& sim, std::vector<Deposit> deposits) {
    const std::vector<DepositIndex> moved_to = carry_over(sim, deposits);
    const auto follow = [&](DepositIndex& deposit) {
        deposit = deposit.in(moved_to) ? moved_to[deposit] : DepositIndex{};
    };
    std::ranges::for_each(sim.unit_deposit, follow);
    for (FactionState& faction : sim.sides) {
        // Only entries that a command set can be stale, and those have no buildings beside them.
        std::ranges::for_each(faction.derived.extractor_deposits, follow);
        std::erase(faction.derived.extractor_deposits, DepositIndex{});
    }
    sim.deposits = std::move(deposits);
    ++sim.deposit_generation;
    sync_deposit_amounts(sim);
}

void regen_deposits_near(Simulation& sim, DVec3 focus, f64 radius_m) {
    set_deposits(sim, generate_deposits(sim, normalize(focus), radius_m));
    list_deposits_at_home(sim);
}

void list_deposits_at_home(Simulation& sim) {
    for (const Building& building : sim.buildings)
        if (building.kind == BuildingKind::MainBase && keeps_home(sim, building.faction))
            for (const Deposit& deposit : generate_deposits(sim, building.normal, COLONY_RANGE_M))
                find_or_append(sim, deposit);
}

f32 amount_now(const Simulation& sim, const Deposit& deposit) {
    const auto change = sim.deposit_changes.find(deposit.cell);
    return change == sim.deposit_changes.end() ? deposit.max : refilled_amount(deposit, change->second, sim.tick);
}

void sync_deposit_amounts(Simulation& sim) {
    for (Deposit& deposit : sim.deposits) {
        deposit.amount = deposit.max;
        const auto change = sim.deposit_changes.find(deposit.cell);
        if (change == sim.deposit_changes.end()) continue;
        deposit.amount = refilled_amount(deposit, change->second, sim.tick);
        if (deposit.amount >= deposit.max - 0.001f) sim.deposit_changes.erase(change);
    }
}

DepositIndex nearest_deposit_under(std::span<const Deposit> deposits, DVec3 point, bool skip_empty) {
    DepositIndex nearest;
    for (usize index = 0; index < deposits.size(); ++index) {
        const Deposit& deposit = deposits[index];
        if (!is_within(point, deposit.normal, deposit.radius_m) || (skip_empty && deposit.amount <= 0)) continue;
        if (!nearest || chord_squared(deposit.normal, point) < chord_squared(deposits[nearest].normal, point))
            nearest = index;
    }
    return nearest;
}

DepositIndex deposit_at(Simulation& sim, DVec3 point, std::optional<DepositCell> cell) {
    const auto is_meant = [&](const Deposit& deposit) { return !cell || deposit.cell == *cell; };
    const DepositIndex listed = nearest_deposit_under(sim.deposits, point, true);
    if (listed && is_meant(sim.deposits[listed])) return listed;
    for (const Deposit& deposit : generate_deposits(sim, point, LOOKUP_RANGE_M))
        if (is_meant(deposit) && is_within(point, deposit.normal, deposit.radius_m))
            return find_or_append(sim, deposit);
    return NO_INDEX;
}

f32 take_from_deposit(Simulation& sim, DepositIndex index, f32 wanted) {
    if (!index.in(sim.deposits)) return 0;
    Deposit& deposit = sim.deposits[index];
    const f32 taken = max(min(wanted, deposit.amount), 0.0f);
    deposit.amount -= taken;
    sim.deposit_changes[deposit.cell] = {deposit.amount, sim.tick};
    return taken;
}

bool is_under_extractor(const Simulation& sim, const Deposit& deposit) {
    return bool{sim.building_map.first_near(deposit.normal, deposit.radius_m, [&](BuildingIndex index) {
        return sim.buildings[index].kind == BuildingKind::Extractor && sim.buildings[index].health > 0;
    })};
}

BuildingIndex linked_extractor(const Simulation& sim, Side side, DepositIndex deposit) {
    const SideDerived& lists = sim.sides[side].derived;
    const usize entry = std::ranges::find(lists.extractor_deposits, deposit) - lists.extractor_deposits.begin();
    return entry < lists.extractor_buildings.size() ? lists.extractor_buildings[entry] : BuildingIndex{};
}

} // namespace vantrel::simulation
