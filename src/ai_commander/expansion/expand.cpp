#include "ai_commander/expansion/expand.h"

#include "ai_commander/colony/manager.h"
#include "ai_commander/expansion/expeditions.h"
#include "ai_commander/expansion/hopper_trip.h"
#include "ai_commander/expansion/sites.h"
#include "vocabulary/hopper.h"

#include <array>
#include <tuple>

namespace vantrel::ai_commander {
namespace {

constexpr f64 BASE_REACH_M = 6'000;
constexpr u64 NO_CREW_PAUSE_TICKS = 2'700;
constexpr f64 LONGEST_WALK_M = 1'500;

// Each colony that found nothing doubles the reach; once all have, there is no limit.
std::optional<f64> reach_m(const AiCommander& ai) {
    if (ai.dry_laps >= ai.colonies.size()) return {};
    return BASE_REACH_M * (1u << min(ai.dry_laps, 4u));
}

// The founder comes from beside the pad: the camera waits there for it, and a long walk would outlast the trip.
Order fly_founder(Decision& d, DVec3 goal, DVec3 deposit, f64 way_m) {
    const AiVisibleHopper* hopper = ready_hopper(d.view);
    if (way_m <= LONGEST_WALK_M || d.ai.hopper_trip || !hopper || !hopper->pad_idx) return {};
    const f64 flight_m = distance_m(hopper->normal, goal);
    if (flight_m < simulation::SHORTEST_HOP_M || !can_reach(*hopper, flight_m, 1)) return {};
    const Crew crew = expedition_crew(d, hopper->normal);
    if (crew.empty()) return {};

    const u32 founder = crew.front()->id;
    d.ai.last_expedition_robot = founder;
    d.ai.phase = AiPhase::Colony;
    d.note("ИИ: экспедиция ПОЛЕТИТ хоппером на {:.0f} м (топлива {:.0f}, нужно {:.0f})", way_m, hopper->fuel_kg,
           fuel_needed_kg(flight_m, 1));
    return begin_trip(d, *hopper, {.passengers = {founder}, .destination = goal, .deposit = deposit});
}

WorldCommand walk_founder(Decision& d, u32 founder, DVec3 goal, DVec3 deposit, f64 way_m) {
    AiCommander& ai = d.ai;
    ai.last_expedition_robot = founder;
    ai.expeditions.push_back({{founder}, goal, deposit, d.view.tick});
    d.note("ИИ-{}: пешая экспедиция к залежи в {:.0f} м (караванов в пути {})", d.view.faction, way_m,
           ai.expeditions.size());
    if (d.view.tick >= ai.expansion_hold_tick) ai.phase = AiPhase::Colony;
    return march(d, {founder}, goal);
}

Order send_founder(Decision& d, DVec3 deposit) {
    AiCommander& ai = d.ai;
    ai.dry_laps = 0;
    const DVec3 goal = expedition_goal(ai, deposit);
    const DVec3 source = nearest_colony(ai, goal).centre;
    const Crew crew = expedition_crew(d, source);
    if (crew.empty()) {
        // The next attempt would choose the same site, and so on for ever, with no time left for the colonies.
        ai.expansion_retry_tick = d.view.tick + NO_CREW_PAUSE_TICKS;
        ai.phase = AiPhase::Colony;
        return look_at(d, source, COLONY_ALTITUDE_M);
    }
    const f64 way_m = distance_m(source, goal);
    if (Order order = fly_founder(d, goal, deposit, way_m)) return order;
    return walk_founder(d, crew.front()->id, goal, deposit, way_m);
}

void note_famine(const Decision& d, const SiteJudge& judge, DVec3 centre) {
    using enum SiteVerdict;
    std::array<u32, static_cast<usize>(Free) + 1> counts{};
    u32 suitable = 0;
    for (const auto& [cell, seen] : d.ai.memory.deposits) {
        if (!is_worth_settling(seen.thing) || closer_than(seen.thing.normal, centre, COLONY_SPACING_M)) continue;
        ++suitable;
        ++counts[static_cast<usize>(judge.judge(seen.thing))];
    }
    const auto count = [&](SiteVerdict verdict) { return counts[static_cast<usize>(verdict)]; };
    d.note("ИИ-{}: экспансия ГОЛОДАЕТ — память залежей {}, пригодных {}, свободных 0 (занято своими {}, "
           "занято врагом {}, дальше шага {}, экспедиция уже идёт {}); сухих кругов {}, колоний {}",
           d.view.faction, d.ai.memory.deposits.size(), suitable, count(NearColony), count(NearEnemy), count(TooFar),
           count(NearExpedition), d.ai.dry_laps, d.ai.colonies.size());
}

// The site was rejected from memory, which may be out of date.
const AiVisibleDeposit* deposit_worth_a_look(const Decision& d, DVec3 centre) {
    const auto rank = [&](const Seen<AiVisibleDeposit>& seen) {
        return std::tuple(chord_squared(seen.thing.normal, centre), -seen.thing.amount, ticks_since(seen.tick, d.view));
    };
    const Seen<AiVisibleDeposit>* best = nullptr;
    for (const auto& [cell, seen] : d.ai.memory.deposits) {
        const DVec3 place = seen.thing.normal;
        if (!is_worth_settling(seen.thing) || camera_over(d.view, place, 80)) continue;
        if (best && rank(seen) >= rank(*best)) continue;
        if (!closer_than(place, nearest_colony(d.ai, place).centre, COLONY_SPACING_M)) best = &seen;
    }
    return best ? &best->thing : nullptr;
}

Order look_for_deposits(Decision& d, DVec3 centre) {
    if (const AiVisibleDeposit* deposit = deposit_worth_a_look(d, centre)) {
        return look_at(d, deposit->normal, SEARCH_ALTITUDE_M);
    }
    const u64 k = d.ai.look_around + 17 * u64{d.ai.colonies.size()};
    const auto metres = static_cast<f64>(k % 40 * 3'600 + 2'400);
    Order look = look_at(d, spiral_point(centre, metres, k), SEARCH_ALTITUDE_M);
    if (look) count_up(d.ai.look_around);
    return look;
}

constexpr u64 DRY_WINDOW_TICKS = 1'800;
constexpr u64 EXPANSION_HOLD_TICKS = 2'700;
constexpr u64 PAUSE_AFTER_FIND_TICKS = 600;
constexpr u64 PAUSE_AFTER_BLANK_TICKS = 300;
constexpr f64 PROBE_RING_M = 1'500;

struct Network {
    DVec3 centre;
    f64 extent_m = 0;
};

Network colony_network(const AiCommander& ai) {
    DVec3 sum;
    for (const AiColony& colony : ai.colonies) sum = sum + colony.centre;
    Network network{normalize_or(sum, ai.home)};
    for (const AiColony& colony : ai.colonies) {
        network.extent_m = max(network.extent_m, distance_m(network.centre, colony.centre));
    }
    return network;
}

} // namespace

Order expand(Decision& d, DVec3 centre) {
    AiCommander& ai = d.ai;
    if (d.view.tick < ai.expansion_retry_tick && ai.phase != AiPhase::Expansion) return {};
    ai.phase = AiPhase::Expansion;
    if (!camera_high(d.view)) return look_at(d, centre, SEARCH_ALTITUDE_M);
    if (!camera_settled(d.view)) return {};

    const SiteJudge judge(d, reach_m(ai));
    if (const AiVisibleDeposit* site = judge.best_site()) return send_founder(d, site->normal);

    ai.dry_tick = d.view.tick;
    if (d.config.aidbg) note_famine(d, judge, centre);
    if (ai.colonies.size() < 2 || ai.dry_laps >= ai.colonies.size()) return look_for_deposits(d, centre);
    ++ai.dry_laps;
    serve_next(ai);
    return {};
}

bool prospecting_due(const Decision& d) {
    const AiCommander& ai = d.ai;
    return !d.config.noprospect && !ai.colonies.empty() && d.view.tick >= ai.prospect_tick && ai.dry_tick != 0 &&
           ticks_since(ai.dry_tick, d.view) <= DRY_WINDOW_TICKS;
}

Order start_probe(Decision& d) {
    AiCommander& ai = d.ai;
    const auto [centre, extent_m] = colony_network(ai);
    const u32 n = ai.prospect_count;
    const DVec3 target = spiral_point(centre, extent_m + PROBE_RING_M + n / 8 % 4 * PROBE_RING_M, n);
    Order look = look_at(d, target, SEARCH_ALTITUDE_M);
    if (look) {
        ai.prospect_target = target;
        count_up(ai.prospect_count);
        ai.phase = AiPhase::Prospect;
    }
    return look;
}

Order probe(Decision& d) {
    AiCommander& ai = d.ai;
    ai.phase = AiPhase::Prospect;
    if (!camera_surveys(d.view, *ai.prospect_target, SEARCH_ALTITUDE_M)) {
        return look_at(d, *ai.prospect_target, SEARCH_ALTITUDE_M);
    }
    if (!camera_settled(d.view)) return {};

    ai.prospect_target.reset();
    ai.prospect_free = SiteJudge(d).count(SiteVerdict::Free);
    count_up(ai.prospect_scans);
    d.note("ИИ-{}: разведка недр #{} — память залежей {}, СВОБОДНЫХ {}, сеть радиусом {:.1f} км", d.view.faction,
           ai.prospect_scans, ai.memory.deposits.size(), ai.prospect_free, colony_network(ai).extent_m / 1'000);
    if (ai.prospect_free > 0) {
        ai.dry_tick = 0;
        ai.expansion_hold_tick = d.view.tick + EXPANSION_HOLD_TICKS;
        ai.prospect_tick = d.view.tick + PAUSE_AFTER_FIND_TICKS;
        ai.phase = AiPhase::Expansion;
    } else {
        ai.prospect_tick = d.view.tick + PAUSE_AFTER_BLANK_TICKS;
        ai.phase = AiPhase::Colony;
    }
    return {};
}

} // namespace vantrel::ai_commander
