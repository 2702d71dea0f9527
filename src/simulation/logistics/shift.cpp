// Who belongs to a workshop crew.
#include "base/log.h"
#include "simulation/logistics/jobs.h"
#include "simulation/logistics/workshop_calls.h"
#include "simulation/logistics/workshops.h"
#include "simulation/sites/deposits.h"
#include "simulation/world/holds.h"
#include "simulation/world/home.h"
#include "simulation/world/unit_task.h"
#include "simulation/world/war.h"

#include <algorithm>
#include <ranges>

namespace vantrel::simulation {
namespace {

// Each pool is drawn on only when those before it have nobody; the last only for a workshop without any crew.
enum class Pool : u8 { Free, Gatherers, SurplusBringers, FirstHands, None };

// A robot that a workshop may hire.
struct Candidate {
    Pool pool = Pool::None;
    RobotIndex unit;
    WorkshopIndex workshop;
    f64 distance_m = 0;
};

// The crews of a side's workshops, as counted in this tick.
struct Shift {
    Side side = 0;
    std::vector<RobotIndex> crew;      // by ascending index
    std::vector<usize> heads;          // per workshop
    std::vector<WorkshopIndex> active; // working, and wanting or having a crew
    std::vector<WorkshopIndex> empty;  // of those, without any
    std::vector<WorkshopIndex> first;  // per workshop: the first that shares its crew
    std::vector<i64> missing;          // heads, entered for the first of those that share a crew; below 0 a surplus
    std::vector<ColonyStock> stocks;
    std::vector<HqSite> hqs;
    std::vector<Candidate> candidates; // by ascending robot

    i64& missing_at(WorkshopIndex workshop) { return missing[first[workshop]]; }
};

constexpr u64 RECRUITING_PERIOD_TICKS = 5;
constexpr f64 RECRUITING_RANGE_M = 320; // in a match and for a computer
constexpr f64 COST_PER_HEAD_M = 40;
constexpr f64 ORDER_FULFILLED_M = 300;
constexpr f32 METAL_WAITS_ABOVE = 20;
constexpr f32 NEARLY_FULL = 0.9f;
constexpr u32 FEW_ROBOTS = 3;

struct Demand {
    bool metal_waits = false;
    bool any_gatherer = false; // may go to a workshop that has nobody
    bool short_handed = false; // so few robots that even ordered gatherers must lend a hand
    bool regolith_flows = false;
    bool stores_nearly_full = false;
};

struct Recruit {
    Pool pool = Pool::None;
    f64 score = INF;
    RobotIndex unit;
    WorkshopIndex workshop;
};

Demand read_demand(const Simulation& sim, const Shift& shift) {
    const FactionState& faction = sim.sides[shift.side];
    const bool metal_waits = std::ranges::any_of(
        shift.active, [&](WorkshopIndex workshop) { return faction.workshop_metal[workshop] > METAL_WAITS_ABOVE; });
    const bool few_robots = live_counts(sim)[shift.side] < FEW_ROBOTS;
    // With the hands of all its small colonies at the workshops a computer would grow twice as fast.
    return {.metal_waits = metal_waits,
            .any_gatherer = few_robots || run_by(sim, shift.side) == RunBy::Player,
            .short_handed = metal_waits && !is_full(faction, Good::Metal) && few_robots,
            .regolith_flows = regolith_for_workshops(sim, shift.side) > LOAD_PRESENT,
            .stores_nearly_full = faction.resources.regolith >= NEARLY_FULL * side_capacity(faction, Good::Regolith)};
}

bool stands_free(const Simulation& sim, RobotIndex unit) {
    return !sim.has_move[unit] && (sim.unit_group_id[unit] == 0 ||
                                   is_within(sim.unit_pos[unit], sim.unit_move_target[unit], ORDER_FULFILLED_M));
}

bool can_stop_gathering(const Simulation& sim, RobotIndex unit, const Demand& demand) {
    if (is_loaded(sim, unit) && !(demand.metal_waits && carries(sim, unit, LoadKind::Regolith))) return false;
    return demand.short_handed || (!sim.unit_gathering[unit] && sim.tick >= sim.gather_hold[unit] &&
                                   !linked_extractor(sim, sim.unit_side[unit], sim.unit_deposit[unit]));
}

// Whoever digs because its colony has nothing for the workshops would otherwise be called back before its first load.
Pool pool_of_gatherer(const Simulation& sim, Shift& shift, RobotIndex unit, const Demand& demand) {
    const ColonyStock& stock = colony_stock(sim, shift.side, sim.unit_colony[unit], shift.stocks);
    const bool supplied = demand.regolith_flows && stock.regolith >= gate_opens_at(sim, shift.side);
    const bool nearly_full = demand.stores_nearly_full || stock.regolith >= NEARLY_FULL * stock.regolith_capacity;
    const bool brings_regolith = carries(sim, unit, LoadKind::Regolith);
    if (supplied && can_stop_gathering(sim, unit, demand)) return Pool::Gatherers;
    // Who digs for his workshop while the stores are full elsewhere would else be called off with a handful.
    const bool is_done = sim.unit_has_load[unit] || sim.port_hold[unit] || !keeps_home(sim, shift.side);
    if (nearly_full && brings_regolith && is_done) return Pool::SurplusBringers;
    return supplied && demand.any_gatherer && (brings_regolith || !is_loaded(sim, unit)) ? Pool::FirstHands
                                                                                         : Pool::None;
}

Pool pool_of_gatherer_in_match(const Simulation& sim, RobotIndex unit, const Demand& demand) {
    if (demand.regolith_flows && can_stop_gathering(sim, unit, demand)) return Pool::Gatherers;
    const bool stuck = sim.port_hold[unit] && carries(sim, unit, LoadKind::Regolith);
    return stuck && demand.stores_nearly_full ? Pool::SurplusBringers : Pool::None;
}

Pool pool_of(const Simulation& sim, Shift& shift, RobotIndex unit, const Demand& demand) {
    if (!sim.unit_deposit[unit]) return stands_free(sim, unit) ? Pool::Free : Pool::None;
    if (held_by(sim, unit, hold::AtPort | hold::Leaving)) return Pool::None;
    return robots_await_orders(sim) ? pool_of_gatherer_in_match(sim, unit, demand)
                                    : pool_of_gatherer(sim, shift, unit, demand);
}

// Once for all that are hired in a tick: after a load that may be a hundred, of thousands of robots.
void find_candidates(const Simulation& sim, Shift& shift) {
    const FactionState& faction = sim.sides[shift.side];
    const Demand demand = read_demand(sim, shift);
    shift.candidates.clear();
    collect_operational_hqs(sim.buildings, shift.side, shift.hqs);
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!is_free(sim, unit, shift.side, recruiter::workshop_crew)) continue;
        const Pool pool = pool_of(sim, shift, unit, demand);
        if (pool == Pool::None) continue;
        for (const WorkshopIndex workshop : shift.active)
            if (!is_foreign(faction.workshop_colonies[workshop], sim.unit_colony[unit]) &&
                is_at_hand(sim, shift.hqs, unit, faction.workshops[workshop], RECRUITING_RANGE_M))
                shift.candidates.push_back(
                    {pool, unit, workshop, distance_m(sim.unit_pos[unit], faction.workshops[workshop])});
    }
}

Recruit find_recruit(const Simulation& sim, Shift& shift) {
    const FactionState& faction = sim.sides[shift.side];
    // Only a workshop's hands bring metal to a factory, also from full stores.
    const bool wants_porters = keeps_home(sim, shift.side) && factory_lacks_metal(sim, shift.side);
    const auto is_hiring = [&](WorkshopIndex workshop, Pool pool) {
        const bool is_empty = shift.heads[workshop] == 0;
        return shift.missing_at(workshop) > 0 &&
               (pool == Pool::Free || takes_regolith(faction, workshop) || (wants_porters && is_empty)) &&
               (pool != Pool::FirstHands || is_empty);
    };
    Recruit best;
    for (const auto& [pool, unit, workshop, distance] : shift.candidates) {
        if (pool > best.pool || !is_hiring(workshop, pool)) continue;
        const f64 score = distance + COST_PER_HEAD_M * static_cast<f64>(shift.heads[workshop]);
        if (pool < best.pool || score < best.score) best = {pool, score, unit, workshop};
    }
    return best;
}

void join_shift(Simulation& sim, Shift& shift, RobotIndex unit, WorkshopIndex workshop) {
    if (const WorkshopIndex left = sim.unit_workshop_slot[unit]) {
        --shift.heads[left];
        ++shift.missing_at(left);
        std::erase(shift.crew, unit);
    }
    const bool brings_regolith = carries(sim, unit, LoadKind::Regolith);
    reset_unit_task(sim, unit);
    sim.unit_workshop_slot[unit] = workshop;
    // Without a colony he would fetch his loads from any of them, and with that of his old post, from there.
    if (const ColonyId colony = sim.sides[shift.side].workshop_colonies[workshop]) sim.unit_colony[unit] = colony;
    begin_role(sim, unit);
    sim.unit_load_kind[unit] = LoadKind::Regolith;
    if (brings_regolith)
        set_unit_job(sim, unit, Job::DeliverRegolith, workshop.value);
    else
        sim.unit_load[unit] = 0;
    shift.crew.insert(std::ranges::lower_bound(shift.crew, unit), unit);
    ++shift.heads[workshop];
    --shift.missing_at(workshop);
    log::info(LOG_TARGET, "Вантрела #{} (сторона {}) вошла в общую смену цехов", unit.value, shift.side);
}

// Some colony is short of hands at most times, and each search looks at every robot.
bool recruiting_due(const Simulation& sim) {
    return sim.tick % RECRUITING_PERIOD_TICKS == 0 || robots_await_orders(sim);
}

void recruit_crew(Simulation& sim, Shift& shift) {
    const auto is_short = [&] { return std::ranges::any_of(shift.missing, [](i64 heads) { return heads > 0; }); };
    if (is_short()) find_candidates(sim, shift);
    while (is_short()) {
        const Recruit recruit = find_recruit(sim, shift);
        if (!recruit.unit) return;
        join_shift(sim, shift, recruit.unit, recruit.workshop);
        std::erase_if(shift.candidates, [&](const Candidate& one) { return one.unit == recruit.unit; });
    }
}

// A hand that has no regolith to fetch, or next to none.
bool finds_little_regolith(const Simulation& sim, Shift& shift, RobotIndex hand) {
    if (sim.unit_dest_kind[hand] != Job::FetchRegolith) return lacks_regolith(sim, hand, shift.stocks);
    return !held_by(sim, hand, hold::Load | hold::AtPort | hold::Leaving) &&
           store_content(sim, shift.side, sim.unit_dest_index[hand], Good::Regolith) < FULL_LOAD / 2;
}

// Has brought regolith that no store has room for.
bool waits_with_regolith(const Simulation& sim, RobotIndex unit, Side side) {
    return sim.port_hold[unit] && sim.unit_deposit[unit] && carries(sim, unit, LoadKind::Regolith) &&
           is_free(sim, unit, side, hold::Absent);
}

// With full stores elsewhere, the hands of a workshop that has nothing at home dig and haul for it. Idle robots fill
// their places meanwhile, so whoever comes back with a load takes that of one who has nothing to fetch.
void relieve_idle_hand(Simulation& sim, Shift& shift) {
    const std::vector<DVec3>& workshops = sim.sides[shift.side].workshops;
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!waits_with_regolith(sim, unit, shift.side)) continue;
        const auto idle = std::ranges::find_if(shift.crew, [&](RobotIndex hand) {
            return !is_foreign(sim.unit_colony[unit], sim.unit_colony[hand]) &&
                   is_within(sim.unit_pos[unit], workshops[sim.unit_workshop_slot[hand]], HOME_RANGE_M) &&
                   finds_little_regolith(sim, shift, hand);
        });
        if (idle == shift.crew.end()) continue;
        const RobotIndex hand = *idle;
        const WorkshopIndex workshop = sim.unit_workshop_slot[hand];
        shift.crew.erase(idle);
        --shift.heads[workshop];
        ++shift.missing_at(workshop);
        release_staff(sim, hand);
        return join_shift(sim, shift, unit, workshop);
    }
}

void call_crew(Simulation& sim, Shift& shift) {
    shift.empty.clear();
    for (const WorkshopIndex workshop : shift.active)
        if (shift.heads[workshop] == 0 && shift.missing_at(workshop) > 0) shift.empty.push_back(workshop);
    if (const auto call = call_from_afar(sim, shift.side, shift.empty))
        join_shift(sim, shift, call->unit, call->workshop);
}

void count_crew(Simulation& sim, Shift& shift) {
    const FactionState& faction = sim.sides[shift.side];
    const bool bound = keeps_home(sim, shift.side);
    shift.crew.clear();
    shift.heads.assign(faction.workshops.size(), 0);
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        const WorkshopIndex workshop = sim.unit_workshop_slot[unit];
        if (!workshop || sim.unit_side[unit] != shift.side) continue;
        if (acts_in_world(sim, unit) && workshop.in(faction.workshops)) {
            // An HQ that is founded beside his way would take him, and he would fetch each load from there.
            if (const ColonyId colony = faction.workshop_colonies[workshop]; bound && colony != 0)
                sim.unit_colony[unit] = colony;
            shift.crew.push_back(unit);
            ++shift.heads[workshop];
        } else {
            release_staff(sim, unit);
        }
    }
}

void find_active_workshops(const FactionState& faction, Shift& shift) {
    shift.active.clear();
    for (usize workshop = 0; workshop < faction.workshops.size(); ++workshop)
        if (faction.workshop_enabled[workshop] && (faction.workshop_crew[workshop] != 0 || shift.heads[workshop] != 0))
            shift.active.push_back(workshop);
}

// The workshops of a colony share one crew; in a match, all of a side. Otherwise the idle robots of a large colony
// would fill the places of a small one.
void count_missing(const Simulation& sim, Shift& shift) {
    const FactionState& faction = sim.sides[shift.side];
    const std::vector<ColonyId>& colonies = faction.workshop_colonies;
    shift.first.clear();
    shift.missing.assign(faction.workshops.size(), 0);
    for (usize workshop = 0; workshop < faction.workshops.size(); ++workshop) {
        const auto first = std::ranges::find(colonies, colonies[workshop]);
        shift.first.push_back(robots_await_orders(sim) ? 0 : first - colonies.begin());
        const u32 wanted = faction.workshop_enabled[workshop] ? faction.workshop_crew[workshop] : 0;
        shift.missing_at(workshop) += i64{wanted} - static_cast<i64>(shift.heads[workshop]);
    }
}

// The newest robots leave the crew first: at once when they are idle, otherwise after their delivery.
void release_surplus(Simulation& sim, Shift& shift) {
    for (const RobotIndex unit : shift.crew)
        shift.missing_at(sim.unit_workshop_slot[unit]) += sim.leave_after_delivery[unit];
    if (std::ranges::none_of(shift.missing, [](i64 heads) { return heads < 0; })) return;

    const auto is_surplus = [&](RobotIndex unit) {
        return !sim.leave_after_delivery[unit] && shift.missing_at(sim.unit_workshop_slot[unit]) < 0;
    };
    for (const RobotIndex unit : std::views::reverse(shift.crew)) {
        if (!is_surplus(unit) || !is_idle_crew(sim, unit)) continue;
        --shift.heads[sim.unit_workshop_slot[unit]];
        ++shift.missing_at(sim.unit_workshop_slot[unit]);
        release_staff(sim, unit);
    }
    std::erase_if(shift.crew, [&](RobotIndex unit) { return !sim.unit_workshop_slot[unit]; });
    for (const RobotIndex unit : std::views::reverse(shift.crew)) {
        if (!is_surplus(unit)) continue;
        sim.leave_after_delivery[unit] = true;
        ++shift.missing_at(sim.unit_workshop_slot[unit]);
    }
}

// Of the crew that the workshop belongs to; the first ones get what does not divide.
usize even_share(const Shift& shift, WorkshopIndex workshop) {
    usize heads = 0, sharing = 0, before = 0;
    bool active = false;
    for (usize other = 0; other < shift.heads.size(); ++other)
        if (shift.first[other] == shift.first[workshop]) heads += shift.heads[other];
    for (const WorkshopIndex other : shift.active) {
        if (shift.first[other] != shift.first[workshop]) continue;
        active |= other == workshop;
        before += other < workshop;
        ++sharing;
    }
    return active ? heads / sharing + (before < heads % sharing) : 0;
}

void transfer(Simulation& sim, Shift& shift, RobotIndex unit, WorkshopIndex to) {
    --shift.heads[sim.unit_workshop_slot[unit]];
    ++shift.heads[to];
    sim.unit_workshop_slot[unit] = to;
    sim.endpoint[unit] = NO_INDEX;
    if (!is_loaded(sim, unit))
        set_unit_job(sim, unit, Job::None);
    else if (carries(sim, unit, LoadKind::Regolith))
        set_unit_job(sim, unit, Job::DeliverRegolith, to.value);
}

void pass_on_extra_crew(Simulation& sim, Shift& shift, WorkshopIndex from) {
    const FactionState& faction = sim.sides[shift.side];
    const std::vector<ColonyId>& colonies = faction.workshop_colonies;
    // Where nobody can bring or fetch anything a robot would stand idle, and be hired anew by the workshop it came
    // from.
    const auto takes_one = [&](WorkshopIndex other) {
        return colonies[other] == colonies[from] && shift.heads[other] < even_share(shift, other) &&
               takes_regolith(faction, other);
    };
    const usize share = even_share(shift, from);
    for (const RobotIndex unit : std::views::reverse(shift.crew)) {
        if (shift.heads[from] <= share) return;
        if (sim.unit_workshop_slot[unit] != from || held_by(sim, unit, hold::AtPort | hold::Leaving)) continue;
        const auto to = std::ranges::find_if(shift.active, takes_one);
        if (to == shift.active.end()) return;
        transfer(sim, shift, unit, *to);
    }
}

} // namespace

void workshop_shifts(Simulation& sim, Side side) {
    release_reserve_staff(sim, side);
    Shift& shift = sim.scratch.get<Shift>();
    shift.side = side;
    shift.stocks.clear();
    count_crew(sim, shift);
    find_active_workshops(sim.sides[side], shift);
    if (shift.active.empty()) {
        sim.sides[side].ticks_unserved = 0;
        for (const RobotIndex unit : shift.crew) release_staff(sim, unit);
        return;
    }
    count_missing(sim, shift);
    const bool calls = keeps_home(sim, side);
    if (calls) count_towards_calls(sim, side);
    if (recruiting_due(sim)) {
        recruit_crew(sim, shift);
        if (calls) {
            relieve_idle_hand(sim, shift);
            call_crew(sim, shift);
        }
    }
    release_surplus(sim, shift);
    for (usize workshop = 0; workshop < shift.heads.size(); ++workshop) pass_on_extra_crew(sim, shift, workshop);
    give_errands(sim, side, shift.crew);
}

} // namespace vantrel::simulation
