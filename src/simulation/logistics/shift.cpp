// Who belongs to a workshop crew.
#include "base/log.h"
#include "simulation/logistics/jobs.h"
#include "simulation/logistics/workshops.h"
#include "simulation/sites/deposits.h"
#include "simulation/world/buildings.h"
#include "simulation/world/holds.h"
#include "simulation/world/unit_task.h"
#include "simulation/world/war.h"

#include <algorithm>
#include <ranges>

namespace vantrel::simulation {
namespace {

// A side's workshop crew, as counted in this tick.
struct Shift {
    Side side = 0;
    std::vector<RobotIndex> crew;      // by ascending index
    std::vector<usize> heads;          // per workshop
    std::vector<WorkshopIndex> active; // working, and wanting or having a crew
    usize wanted = 0;
};

constexpr f64 RECRUITING_RANGE_M = 320;
constexpr f64 COST_PER_HEAD_M = 40;
constexpr f64 ORDER_FULFILLED_M = 300;
constexpr f32 METAL_WAITS_ABOVE = 20;
constexpr u32 FEW_ROBOTS = 3;

// Each pool is drawn on only when those before it have nobody.
enum class Pool : u8 { Free, Gatherers, StuckGatherers, None };

struct Demand {
    bool metal_waits = false;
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
    return {.metal_waits = metal_waits,
            .short_handed = metal_waits && !is_full(faction, Good::Metal) && live_counts(sim)[shift.side] < FEW_ROBOTS,
            .regolith_flows = faction.workshop_shift,
            .stores_nearly_full = faction.resources.regolith >= 0.9f * side_capacity(faction, Good::Regolith)};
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

Pool pool_of(const Simulation& sim, RobotIndex unit, const Demand& demand) {
    if (!sim.unit_deposit[unit]) return stands_free(sim, unit) ? Pool::Free : Pool::None;
    if (held_by(sim, unit, hold::AtPort | hold::Leaving)) return Pool::None;
    if (demand.regolith_flows && can_stop_gathering(sim, unit, demand)) return Pool::Gatherers;
    const bool stuck = sim.port_hold[unit] && carries(sim, unit, LoadKind::Regolith);
    return stuck && demand.stores_nearly_full ? Pool::StuckGatherers : Pool::None;
}

Recruit find_recruit(const Simulation& sim, const Shift& shift) {
    const FactionState& faction = sim.sides[shift.side];
    const Demand demand = read_demand(sim, shift);
    Recruit best;
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!is_free(sim, unit, shift.side, recruiter::workshop_crew) || sim.recruit_cooldown[unit] != 0) continue;
        const Pool pool = pool_of(sim, unit, demand);
        if (pool == Pool::None || pool > best.pool) continue;
        for (const WorkshopIndex workshop : shift.active) {
            if (is_foreign(faction.workshop_colonies[workshop], sim.unit_colony[unit]) ||
                !is_within(sim.unit_pos[unit], faction.workshops[workshop], RECRUITING_RANGE_M))
                continue;
            const f64 score = distance_m(sim.unit_pos[unit], faction.workshops[workshop]) +
                              COST_PER_HEAD_M * static_cast<f64>(shift.heads[workshop]);
            if (pool < best.pool || score < best.score) best = {pool, score, unit, workshop};
        }
    }
    return best;
}

void join_shift(Simulation& sim, Shift& shift, RobotIndex unit, WorkshopIndex workshop) {
    const bool brings_regolith = carries(sim, unit, LoadKind::Regolith);
    reset_unit_task(sim, unit);
    sim.unit_workshop_slot[unit] = workshop;
    begin_role(sim, unit);
    sim.unit_load_kind[unit] = LoadKind::Regolith;
    if (brings_regolith)
        set_unit_job(sim, unit, Job::DeliverRegolith, workshop.value);
    else
        sim.unit_load[unit] = 0;
    shift.crew.insert(std::ranges::lower_bound(shift.crew, unit), unit);
    ++shift.heads[workshop];
    log::info(LOG_TARGET, "Вантрела #{} (сторона {}) вошла в общую смену цехов", unit.value, shift.side);
}

void recruit_crew(Simulation& sim, Shift& shift) {
    while (shift.crew.size() < shift.wanted) {
        const Recruit recruit = find_recruit(sim, shift);
        if (!recruit.unit) return;
        join_shift(sim, shift, recruit.unit, recruit.workshop);
    }
}

void count_crew(Simulation& sim, Shift& shift) {
    const FactionState& faction = sim.sides[shift.side];
    shift.crew.clear();
    shift.heads.assign(faction.workshops.size(), 0);
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        const WorkshopIndex workshop = sim.unit_workshop_slot[unit];
        if (!workshop || sim.unit_side[unit] != shift.side) continue;
        if (acts_in_world(sim, unit) && workshop.in(faction.workshops)) {
            shift.crew.push_back(unit);
            ++shift.heads[workshop];
        } else {
            release_staff(sim, unit);
        }
    }
}

void find_active_workshops(const FactionState& faction, Shift& shift) {
    shift.active.clear();
    shift.wanted = 0;
    for (usize workshop = 0; workshop < faction.workshops.size(); ++workshop) {
        const u32 wanted = faction.workshop_crew[workshop];
        if (!faction.workshop_enabled[workshop] || (wanted == 0 && shift.heads[workshop] == 0)) continue;
        shift.active.push_back(workshop);
        shift.wanted += wanted;
    }
}

// The newest robots leave the crew first: at once when they are idle, otherwise after their delivery.
void release_surplus(Simulation& sim, Shift& shift) {
    const auto stays = [&](RobotIndex unit) { return !sim.leave_after_delivery[unit]; };
    usize surplus = saturating_sub(static_cast<usize>(std::ranges::count_if(shift.crew, stays)), shift.wanted);
    if (surplus == 0) return;

    for (const RobotIndex unit : std::views::reverse(shift.crew)) {
        if (surplus == 0 || !stays(unit) || !is_idle_crew(sim, unit)) continue;
        --shift.heads[sim.unit_workshop_slot[unit]];
        --surplus;
        release_staff(sim, unit);
    }
    std::erase_if(shift.crew, [&](RobotIndex unit) { return !sim.unit_workshop_slot[unit]; });
    for (const RobotIndex unit : std::views::reverse(shift.crew)) {
        if (surplus == 0 || !stays(unit)) continue;
        sim.leave_after_delivery[unit] = true;
        --surplus;
    }
}

usize even_share(const Shift& shift, WorkshopIndex workshop) {
    const usize count = shift.active.size();
    const auto place = static_cast<usize>(std::ranges::find(shift.active, workshop) - shift.active.begin());
    return place < count ? shift.crew.size() / count + (place < shift.crew.size() % count) : 0;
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
    const std::vector<ColonyId>& colonies = sim.sides[shift.side].workshop_colonies;
    const auto takes_one = [&](WorkshopIndex other) {
        return colonies[other] == colonies[from] && shift.heads[other] < even_share(shift, other);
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
    count_crew(sim, shift);
    find_active_workshops(sim.sides[side], shift);
    if (shift.active.empty()) {
        for (const RobotIndex unit : shift.crew) release_staff(sim, unit);
        return;
    }
    recruit_crew(sim, shift);
    release_surplus(sim, shift);
    for (usize workshop = 0; workshop < shift.heads.size(); ++workshop) pass_on_extra_crew(sim, shift, workshop);
    give_errands(sim, side, shift.crew);
}

} // namespace vantrel::simulation
