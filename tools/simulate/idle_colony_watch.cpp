#include "idle_colony_watch.h"

#include "simulation/logistics/stores.h"
#include "simulation/sites/deposits.h"
#include "simulation/world/buildings.h"
#include "simulation/world/holds.h"

#include <algorithm>
#include <fmt/core.h>

namespace vantrel {
namespace {

using namespace simulation;

// The workshops are sent no regolith below this, even while their gate is open.
constexpr f32 REGOLITH_FOR_WORKSHOPS = 100;
constexpr f32 METAL_WORTH_A_WALK = 20;

struct Colony {
    const HqSite* hq = nullptr;
    u32 hands = 0;
    bool works = false;
};

// Those who are near their MainBase and neither selected nor under an order are its hands.
std::vector<Colony> survey(const Simulation& sim, Side side, std::span<const HqSite> hqs, std::span<const f32> loads) {
    constexpr Holds elsewhere = hold::Absent | hold::Attack | hold::Order | hold::Guard | hold::Tow | hold::Selected;
    std::vector<Colony> colonies;
    const auto colony_of = [&](const HqSite& hq) {
        return std::ranges::find(colonies, hq.colony, [](const Colony& colony) { return colony.hq->colony; });
    };
    for (const HqSite& hq : hqs)
        if (colony_of(hq) == colonies.end()) colonies.push_back({&hq});
    for (u32 unit = 0; unit < unit_count(sim) && !hqs.empty(); ++unit) {
        if (!is_free(sim, unit, side, elsewhere)) continue;
        const HqSite* home = home_hq(hqs, sim.unit_colony[unit], sim.unit_pos[unit]);
        Colony& colony = *colony_of(*home);
        colony.hands += is_within(sim.unit_pos[unit], home->position, COLONY_RANGE_M);
        colony.works |= held_by(sim, unit, hold::Site) || sim.unit_load[unit] != loads[unit];
    }
    return colonies;
}

bool can_gather(const Simulation& sim, Side side, std::span<const HqSite> hqs, const HqSite* hq) {
    const FactionState& faction = sim.sides[side];
    if (faction.resources.regolith >= side_capacity(faction, Good::Regolith) - FULL_LOAD) return false;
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

bool can_smelt(const Simulation& sim, Side side, const ColonyStock& stock) {
    const FactionState& faction = sim.sides[side];
    if (is_full(faction, Good::Metal)) return false;
    const bool supplied = stock.regolith >= REGOLITH_FOR_WORKSHOPS;
    for (usize workshop = 0; workshop < faction.workshops.size(); ++workshop)
        if (faction.workshop_colonies[workshop] == stock.colony && faction.workshop_enabled[workshop] &&
            faction.workshop_crew[workshop] != 0 && (supplied || faction.workshop_metal[workshop] > METAL_WORTH_A_WALK))
            return true;
    return false;
}

} // namespace

IdleColonyWatch::Seen& IdleColonyWatch::seen(Side side, DVec3 hq, u64 tick) {
    const auto known =
        std::ranges::find_if(colonies_, [&](const Seen& colony) { return colony.side == side && colony.hq == hq; });
    return known != colonies_.end() ? *known : colonies_.emplace_back(Seen{side, hq, tick});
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
            Seen& record = seen(side, colony.hq->position, sim.tick);
            if (colony.works || colony.hands == 0 ||
                !(can_gather(sim, side, hqs, colony.hq) || can_smelt(sim, side, stock)))
                record = {side, colony.hq->position, sim.tick};
            if (record.reported || sim.tick - record.worked_at < patience_ticks_) continue;
            fmt::print("idle tick={} side={} colony={} hands={} regolith={:.0f} metal={:.0f}\n", sim.tick, side,
                       stock.colony, colony.hands, stock.regolith, stock.metal);
            record.reported = true;
            ++count_;
        }
    }
    loads_ = sim.unit_load;
}

} // namespace vantrel
