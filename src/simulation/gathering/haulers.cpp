#include "base/log.h"
#include "simulation/gathering/cycle.h"
#include "simulation/gathering/gather.h"
#include "simulation/logistics/workshops.h"
#include "simulation/sites/deposits.h"
#include "simulation/world/holds.h"
#include "simulation/world/home.h"
#include "simulation/world/unit_task.h"

#include <algorithm>
#include <ranges>

namespace vantrel::simulation {
namespace {

constexpr u64 DEBUG_PERIOD_TICKS = 300;

struct HaulScratch {
    std::vector<HqSite> hqs;
    std::vector<RobotIndex> haulers;
    std::vector<std::pair<f64, RobotIndex>> recruits; // with their squared distance
    std::vector<ColonyStock> stocks;
};

std::string bracketed(const auto& indices) {
    std::string text;
    for (const auto index : indices) text += fmt::format("{}{}", text.empty() ? "" : ", ", index.value);
    return "[" + text + "]";
}

// Who may bring what an Extractor yields: with full stores only the hands of a workshop whose own colony has none.
enum class Wanted : u8 { Nobody, HandsInNeed, Anybody };

Wanted haulers_wanted(const Simulation& sim, Side side, const Deposit& deposit, const Building& extractor) {
    const FactionState& faction = sim.sides[side];
    if (is_exhausted(deposit) && content_of(extractor, Good::Regolith) <= LOAD_PRESENT) return Wanted::Nobody;
    if (deposit.kind == DepositKind::Ice)
        return faction.resources.water < side_capacity(faction, Good::Water) - FULL_LOAD ? Wanted::Anybody
                                                                                         : Wanted::Nobody;
    if (!is_full(faction, Good::Regolith)) return Wanted::Anybody;
    return keeps_home(sim, side) ? Wanted::HandsInNeed : Wanted::Nobody;
}

// Those with empty hands go at once, the others after their delivery; the last robots first.
void release_surplus(Simulation& sim, std::span<const RobotIndex> haulers, usize surplus) {
    for (const bool loaded : {false, true}) {
        for (const RobotIndex unit : haulers | std::views::reverse) {
            if (surplus == 0) return;
            if (held_by(sim, unit, hold::Load) != loaded) continue;
            if (loaded)
                sim.leave_after_delivery[unit] = true;
            else
                reset_unit_task(sim, unit);
            --surplus;
        }
    }
}

// A workshop's hands stay near it. Otherwise the mine that a player's robot is called home from would take it back.
bool is_near_own_workshop(const Simulation& sim, RobotIndex unit, DVec3 place) {
    const Side side = sim.unit_side[unit];
    return !keeps_home(sim, side) ||
           is_within(sim.sides[side].workshops[sim.unit_workshop_slot[unit]], place, HOME_RANGE_M);
}

void recruit(Simulation& sim, Side side, DepositIndex deposit, usize missing, Wanted whom) {
    const DVec3 place = sim.deposits[deposit].normal;
    auto& [hqs, haulers, recruits, stocks] = sim.scratch.get<HaulScratch>();
    const ColonyId colony = nearest_colony(hqs, place);
    const auto collect = [&](auto qualifies) {
        for (u32 unit = 0, count = unit_count(sim); unit < count; ++unit)
            if (!is_foreign(sim.unit_colony[unit], colony) && qualifies(unit) && is_at_hand(sim, hqs, unit, place, INF))
                recruits.emplace_back(chord_squared(sim.unit_pos[unit], place), unit);
    };

    recruits.clear();
    if (whom == Wanted::Anybody) collect([&](u32 unit) { return is_free(sim, unit, side, recruiter::hauler); });
    // Whom a player walked to the place he wants to work there. A commander's orders end by themselves.
    if (recruits.size() < missing && whom == Wanted::Anybody && keeps_home(sim, side))
        collect([&](u32 unit) {
            return held_by(sim, unit, hold::Order) && is_free(sim, unit, side, recruiter::arrived_hauler);
        });
    if (recruits.size() < missing)
        collect([&](u32 unit) {
            return is_free(sim, unit, side, recruiter::crew_hauler) && sim.tick >= sim.gather_hold[unit] &&
                   (whom == Wanted::Anybody ? waits_for_regolith : lacks_regolith)(sim, unit, stocks) &&
                   is_near_own_workshop(sim, unit, place);
        });

    const usize taken = min(missing, recruits.size());
    std::ranges::partial_sort(recruits, recruits.begin() + taken);
    for (const auto& [distance, unit] : recruits | std::views::take(taken))
        gather(sim, side, {&unit, 1}, deposit, false);
}

void staff_extractor(Simulation& sim, Side side, DepositIndex deposit, usize wanted, Wanted whom) {
    std::vector<RobotIndex>& haulers = sim.scratch.get<HaulScratch>().haulers;
    haulers.clear();
    for (u32 unit = 0, count = unit_count(sim); unit < count; ++unit)
        if (sim.unit_deposit[unit] == deposit && is_free(sim, unit, side, hold::Dead) &&
            !sim.leave_after_delivery[unit])
            haulers.push_back(unit);
    if (haulers.size() > wanted) release_surplus(sim, haulers, haulers.size() - wanted);
    if (haulers.size() < wanted) recruit(sim, side, deposit, wanted - haulers.size(), whom);
}

} // namespace

void assign_haulers(Simulation& sim, Side side) {
    release_reserve_staff(sim, side);
    const FactionState& faction = sim.sides[side];
    sim.scratch.get<HaulScratch>().stocks.clear();
    collect_operational_hqs(sim.buildings, side, sim.scratch.get<HaulScratch>().hqs);
    const SideDerived& lists = faction.derived;
    if (sim.config.hauldbg && sim.tick % DEBUG_PERIOD_TICKS == 0)
        log::print("HAULDBG f{} t{}: physical={} active={} extr={}", side, sim.tick, lists.extractor_buildings.size(),
                   bracketed(lists.extractor_deposits), bracketed(lists.extractor_buildings));
    for (usize entry = 0; entry < lists.extractor_buildings.size(); ++entry) {
        const DepositIndex deposit = lists.extractor_deposits[entry];
        const BuildingIndex extractor = lists.extractor_buildings[entry];
        // Of several on one deposit only this one is emptied. Two that ask for crews of their own would take turns
        // hiring and releasing the same robot.
        if (!extractor || extractor != linked_extractor(sim, side, deposit)) continue;
        const Wanted whom = haulers_wanted(sim, side, sim.deposits[deposit], sim.buildings[extractor]);
        if (whom != Wanted::Nobody) staff_extractor(sim, side, deposit, sim.buildings[extractor].carriers, whom);
    }
}

} // namespace vantrel::simulation
