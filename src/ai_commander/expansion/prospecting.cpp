#include "ai_commander/expansion/prospecting.h"

#include "ai_commander/expansion/sites.h"

namespace vantrel::ai_commander {
namespace {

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
