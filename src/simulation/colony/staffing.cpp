#include "simulation/colony/staffing.h"

#include "base/log.h"
#include "simulation/colony/colonies.h"
#include "simulation/gathering/cycle.h"
#include "simulation/gathering/gather.h"
#include "simulation/logistics/port_walks.h"
#include "simulation/movement/group_move.h"
#include "simulation/movement/move_debug.h"
#include "simulation/navigation/avoidance.h"
#include "simulation/world/activity.h"
#include "simulation/world/holds.h"
#include "simulation/world/home.h"
#include "simulation/world/sides.h"
#include "simulation/world/unit_task.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr u32 MOST_GUARDS = 24;
constexpr f64 SPARE_WITHIN_M = 300; // of the base
constexpr u32 MOST_SETTLERS = 8;

struct Headcount {
    ColonyId colony = 0;
    DVec3 base;
    u32 idle = 0;
};

struct IdleScratch {
    std::vector<HqSite> hqs;
    std::vector<Headcount> headcounts;
    std::vector<RobotIndex> settlers;
};

const HqSite* parking_hq(std::span<const HqSite> hqs, ColonyId colony, DVec3 position) {
    const HqSite* nearest = nullptr;
    for (const HqSite& hq : hqs) {
        if (is_foreign(hq.colony, colony)) continue;
        if (!nearest || chord_squared(hq.position, position) < chord_squared(nearest->position, position))
            nearest = &hq;
    }
    return nearest;
}

DVec3 commanders_parking_spot(DVec3 base, u32 unit) {
    return point_on_ring(base, 100 + 25 * (unit % 3), unit * GOLDEN_ANGLE);
}

u32 count_guards(const Simulation& sim, Side side) {
    u32 guards = 0;
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        guards += sim.unit_guard[unit] && is_free(sim, unit, side, hold::Dead);
    return guards;
}

// A robot whose own colony has no MainBase counts for the nearest.
const HqSite& counted_hq(const Simulation& sim, std::span<const HqSite> hqs, u32 unit) {
    return *home_hq(hqs, sim.unit_colony[unit], sim.unit_pos[unit]);
}

// Robots on their way count where they are going, so they are not sent twice.
bool is_spare_hand(const Simulation& sim, u32 unit, DVec3 base) {
    return held_by(sim, unit, hold::Order) ? held_by(sim, unit, hold::Walking)
                                           : is_within(sim.unit_pos[unit], base, SPARE_WITHIN_M);
}

// By ascending colony id.
void count_spare_hands(const Simulation& sim, Side side, std::span<const HqSite> hqs, std::vector<Headcount>& counts) {
    constexpr Holds employed = hold::Absent | hold::WorkButTowing | hold::Attack | hold::Guard | hold::Load;
    counts.clear();
    for (const HqSite& hq : hqs)
        if (std::ranges::count(counts, hq.colony, &Headcount::colony) == 0) counts.push_back({hq.colony, hq.position});
    std::ranges::sort(counts, {}, &Headcount::colony);
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!is_free(sim, unit, side, employed)) continue;
        Headcount& count = *std::ranges::find(counts, counted_hq(sim, hqs, unit).colony, &Headcount::colony);
        count.idle += is_spare_hand(sim, unit, count.base);
    }
}

u32 settlers_wanted(u32 fewest, u32 most) {
    if (fewest == 0) return most >= MOST_SETTLERS ? MOST_SETTLERS : 0;
    return most >= 10 && most - fewest >= 6 ? min((most - fewest) / 2, MOST_SETTLERS) : 0;
}

void send_settlers(Simulation& sim, std::span<const RobotIndex> settlers, const Headcount& to) {
    for (const RobotIndex unit : settlers) {
        reset_unit_task(sim, unit);
        sim.unit_colony[unit] = to.colony;
    }
    const auto [east, north] = tangent_basis(to.base);
    order_move(sim, offset_on_sphere(to.base, east, north, angle_of_metres(60), angle_of_metres(25)), settlers);
}

constexpr u64 REBALANCE_PERIOD_TICKS = 300;
constexpr u64 PLAYER_PARKING_PERIOD_TICKS = 150;
constexpr u64 PLAYER_PARKING_FROM_TICK = 300;

void staff_commanded_side(Simulation& sim, Side side) {
    release_idle_units(sim, side);
    auto_gather(sim, side);
    assign_haulers(sim, side);
    park_idle_units(sim, side, true);
    // The sides take turns, since each plans a route.
    if ((sim.tick + side * REBALANCE_PERIOD_TICKS / 2) % REBALANCE_PERIOD_TICKS == 0) rebalance_colonies(sim, side);
}

} // namespace

void release_idle_units(Simulation& sim, Side side) {
    constexpr Holds busy = hold::Dead | hold::Walking | hold::Deposit | hold::Workshop | hold::Site | hold::Attack |
                           hold::Driven | hold::Leaving;
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!held_by(sim, unit, hold::Order) || !is_free(sim, unit, side, busy)) continue;
        sim.unit_group_id[unit] = 0;
        mark_stop(sim, StopReason::Released);
    }
}

void park_idle_units(Simulation& sim, Side side, bool commanded) {
    std::vector<HqSite>& hqs = sim.scratch.get<IdleScratch>().hqs;
    collect_operational_hqs(sim.buildings, side, hqs);
    if (hqs.empty()) return;
    u32 guards = count_guards(sim, side);
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!is_free(sim, unit, side, recruiter::parking)) continue;
        const HqSite* hq = parking_hq(hqs, sim.unit_colony[unit], sim.unit_pos[unit]);
        if (!hq || !(commanded || is_within(sim.unit_pos[unit], hq->position, HOME_RANGE_M))) continue;
        const DVec3 spot =
            commanded ? commanders_parking_spot(hq->position, unit) : parking_spot_at_home(sim, hq->position, unit);
        if (!is_within(sim.unit_pos[unit], spot, PARKED_WITHIN_M)) {
            sim.unit_guard[unit] = false;
            walk_to(sim, unit, spot);
            sim.unit_obstacles_ready[unit] = false;
        } else if (commanded && (sim.unit_guard[unit] || (sim.at_war && guards < MOST_GUARDS))) {
            guards += !std::exchange(sim.unit_guard[unit], true);
        } else {
            sim.unit_guard[unit] = false;
            stand_still(sim, unit);
            show(sim, unit, Activity::AwaitingOrders);
        }
    }
}

void rebalance_colonies(Simulation& sim, Side side) {
    auto& [hqs, counts, settlers] = sim.scratch.get<IdleScratch>();
    collect_operational_hqs(sim.buildings, side, hqs);
    std::erase_if(hqs, [](const HqSite& hq) { return hq.colony == 0; });
    if (hqs.size() < 2) return;
    count_spare_hands(sim, side, hqs, counts);
    const Headcount& to = *std::ranges::min_element(counts, {}, &Headcount::idle);
    const Headcount& from = *std::ranges::max_element(counts, {}, &Headcount::idle);

    const u32 wanted = settlers_wanted(to.idle, from.idle);
    settlers.clear();
    for (u32 unit = 0; unit < unit_count(sim) && settlers.size() < wanted; ++unit)
        if (is_free(sim, unit, side, recruiter::settler) && counted_hq(sim, hqs, unit).colony == from.colony &&
            is_within(sim.unit_pos[unit], from.base, SPARE_WITHIN_M))
            settlers.push_back(unit);
    if (settlers.size() < (to.idle == 0 ? 1u : 3u)) return;

    log::info(LOG_TARGET, "РЕБАЛАНС стороны {}: {} вантрел из колонии {} ({} рук) едут в колонию {} ({} рук)", side,
              settlers.size(), from.colony, from.idle, to.colony, to.idle);
    send_settlers(sim, settlers, to);
}

void staff_colonies(Simulation& sim) {
    assign_haulers(sim, 0);
    auto_gather(sim, 0);
    if (run_by(sim, 1) == RunBy::Commander) staff_commanded_side(sim, 1);
    if (run_by(sim, 0) == RunBy::Commander)
        staff_commanded_side(sim, 0);
    else if (sim.tick >= PLAYER_PARKING_FROM_TICK && sim.tick % PLAYER_PARKING_PERIOD_TICKS == 0) {
        settle_beside_hqs(sim, 0);
        park_idle_units(sim, 0, false);
    }
    release_pointless_loads(sim);
}

} // namespace vantrel::simulation
