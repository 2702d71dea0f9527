#include "idle_colony_watch.h"

#include "simulation/logistics/carriers.h"
#include "simulation/logistics/ports.h"
#include "simulation/logistics/stores.h"
#include "simulation/sites/deposits.h"
#include "simulation/world/buildings.h"
#include "simulation/world/holds.h"
#include "simulation/world/home.h"

#include <algorithm>
#include <fmt/core.h>

namespace vantrel {
namespace {

using namespace simulation;

// The workshops are sent no regolith below this, even while their gate is open.
constexpr f32 REGOLITH_FOR_WORKSHOPS = 100;
constexpr f32 METAL_WORTH_A_WALK = 20;
constexpr u64 EARNING_PATIENCE = 3;

struct Colony {
    Side side = 0;
    const HqSite* hq = nullptr;
    u32 hands = 0;
    u32 workshop_hands = 0;
    bool works = false;
    bool brings_metal = false; // to a store, and be it another colony's
    bool brings_regolith = false;
};

bool is_called_to_a_workshop(const Simulation& sim, std::span<const HqSite> hqs, u32 unit, ColonyId colony) {
    const FactionState& faction = sim.sides[sim.unit_side[unit]];
    for (usize workshop = 0; workshop < faction.workshops.size(); ++workshop)
        if (faction.workshop_colonies[workshop] == colony &&
            is_at_hand(sim, hqs, unit, faction.workshops[workshop], COLONY_RANGE_M))
            return true;
    return false;
}

// Those who are at home and neither selected nor under an order are a colony's hands. Its workshops also take on
// whoever is selected, or has done the walk he was ordered to, but nobody whom the player has sent to a deposit.
std::vector<Colony> survey(const Simulation& sim, Side side, std::span<const HqSite> hqs, std::span<const f32> loads) {
    constexpr Holds elsewhere = hold::Absent | hold::Attack | hold::Guard | hold::Tow;
    const f64 home_m = keeps_home(sim, side) ? HOME_RANGE_M : COLONY_RANGE_M;
    std::vector<Colony> colonies;
    const auto colony_of = [&](const HqSite& hq) {
        return std::ranges::find(colonies, hq.colony, [](const Colony& colony) { return colony.hq->colony; });
    };
    for (const HqSite& hq : hqs)
        if (colony_of(hq) == colonies.end()) colonies.push_back({side, &hq});
    for (u32 unit = 0; unit < unit_count(sim) && !hqs.empty(); ++unit) {
        if (!is_free(sim, unit, side, elsewhere)) continue;
        const HqSite* home = home_hq(hqs, sim.unit_colony[unit], sim.unit_pos[unit]);
        Colony& colony = *colony_of(*home);
        if (loads[unit] > LOAD_PRESENT && sim.unit_load[unit] <= LOAD_PRESENT) {
            colony.brings_metal |= sim.unit_load_kind[unit] == LoadKind::WorkshopMetal;
            colony.brings_regolith |=
                sim.unit_load_kind[unit] == LoadKind::Regolith && held_by(sim, unit, hold::Deposit);
        }
        const bool is_sent = held_by(sim, unit, hold::Order);
        colony.workshop_hands += !(is_sent && held_by(sim, unit, hold::Walking)) && !sim.unit_gathering[unit] &&
                                 is_called_to_a_workshop(sim, hqs, unit, home->colony);
        if (is_sent || held_by(sim, unit, hold::Selected)) continue;
        colony.hands += is_within(sim.unit_pos[unit], home->position, home_m);
        colony.works |= held_by(sim, unit, hold::Site) || sim.unit_load[unit] != loads[unit];
    }
    return colonies;
}

// In a store to which the colony's robots carry a load.
bool has_room(const Simulation& sim, Side side, const HqSite& hq, Good good) {
    const FactionState& faction = sim.sides[side];
    if (stock_of(faction.resources, good) >= side_capacity(faction, good) - FULL_LOAD) return false;
    for (usize store = 0; store < store_count(faction); ++store)
        if (!is_out_of_reach(sim, side, hq.position, store_position(sim, side, store)) &&
            store_room(sim, side, store, good) >= FULL_LOAD)
            return true;
    return false;
}

bool has_deposit(const Simulation& sim, Side side, std::span<const HqSite> hqs, const HqSite* hq) {
    for (usize index = 0; index < sim.deposits.size(); ++index) {
        const Deposit& deposit = sim.deposits[index];
        if (deposit.kind == DepositKind::Ice || !deposit_serves_hq(hqs, deposit.normal, hq)) continue;
        const BuildingIndex extractor = linked_extractor(sim, side, index);
        if (extractor ? sim.buildings[extractor].carriers != 0 &&
                            content_of(sim.buildings[extractor], Good::Regolith) >= FULL_LOAD
                      : deposit.amount > FULL_LOAD && !is_under_extractor(sim, deposit))
            return true;
    }
    return false;
}

bool has_workshop(const FactionState& faction, ColonyId colony, f32 metal) {
    for (usize workshop = 0; workshop < faction.workshops.size(); ++workshop)
        if (faction.workshop_colonies[workshop] == colony && faction.workshop_enabled[workshop] &&
            faction.workshop_crew[workshop] != 0 && faction.workshop_metal[workshop] >= metal)
            return true;
    return false;
}

// What the hands of a colony could do at the moment.
struct Chances {
    bool digs = false;
    bool smelts = false;      // what lies ready
    bool earns_metal = false; // and be it from regolith that has yet to be dug
};

Chances chances_of(const Simulation& sim, Side side, std::span<const HqSite> hqs, const HqSite* hq,
                   const ColonyStock& stock) {
    const FactionState& faction = sim.sides[side];
    const bool has_metal_room = has_room(sim, side, *hq, Good::Metal);
    const bool deposit = has_deposit(sim, side, hqs, hq);
    const f32 metal = stock.regolith >= REGOLITH_FOR_WORKSHOPS ? 0 : METAL_WORTH_A_WALK;
    return {.digs = deposit && has_room(sim, side, *hq, Good::Regolith),
            .smelts = has_metal_room && has_workshop(faction, hq->colony, metal),
            .earns_metal = has_metal_room && has_workshop(faction, hq->colony, deposit ? 0 : metal)};
}

void report(std::string_view what, const Simulation& sim, const Colony& colony, const ColonyStock& stock) {
    fmt::print("{} tick={} side={} colony={} hands={} regolith={:.0f} metal={:.0f}\n", what, sim.tick, colony.side,
               stock.colony, colony.hands, stock.regolith, stock.metal);
}

} // namespace

IdleColonyWatch::Seen& IdleColonyWatch::seen(Side side, DVec3 hq) {
    const auto known =
        std::ranges::find_if(colonies_, [&](const Seen& colony) { return colony.side == side && colony.hq == hq; });
    return known != colonies_.end() ? *known : colonies_.emplace_back(Seen{side, hq});
}

// True once, when the time is up.
bool IdleColonyWatch::has_waited(Wait& wait, u64 ticks) {
    wait.ticks += TICKS_PER_SECOND;
    if (wait.reported || wait.ticks < ticks) return false;
    ++count_;
    return wait.reported = true;
}

void IdleColonyWatch::watch(const Simulation& sim) {
    if (sim.tick % TICKS_PER_SECOND != 0) return;
    loads_.resize(unit_count(sim));
    for (const Side side : BOTH_SIDES) {
        if (!takes_orders(sim, side)) continue;
        std::vector<HqSite> hqs;
        std::vector<ColonyStock> stocks;
        collect_operational_hqs(sim.buildings, side, hqs);
        // One that is built anew on the same spot begins anew.
        std::erase_if(colonies_, [&](const Seen& colony) {
            return colony.side == side && std::ranges::count(hqs, colony.hq, &HqSite::position) == 0;
        });
        for (const Colony& colony : survey(sim, side, hqs, loads_)) {
            const ColonyStock& stock = colony_stock(sim, side, colony.hq->colony, stocks);
            const Chances chances = chances_of(sim, side, hqs, colony.hq, stock);
            Seen& record = seen(side, colony.hq->position);
            if (colony.works || colony.hands == 0 || !(chances.digs || chances.smelts))
                record.idle = {};
            else if (has_waited(record.idle, patience_ticks_))
                report("idle", sim, colony, stock);

            const bool could_smelt = chances.earns_metal && colony.workshop_hands != 0;
            const bool could_dig = chances.digs && colony.hands != 0;
            const bool is_rich = is_full(sim.sides[side], Good::Metal) && !could_dig;
            // Regolith that only piles up while metal could be made of it is no income.
            if (is_rich || colony.brings_metal || (colony.brings_regolith && !could_smelt))
                record.poor = {};
            else if ((could_smelt || could_dig) && has_waited(record.poor, EARNING_PATIENCE * patience_ticks_))
                report("poor", sim, colony, stock);
        }
    }
    loads_ = sim.unit_load;
}

} // namespace vantrel
