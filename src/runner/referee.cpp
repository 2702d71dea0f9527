#include "runner/referee.h"

#include "base/log.h"
#include "simulation/snapshot/snapshot.h"

#include <algorithm>
#include <utility>

namespace vantrel::simulation {
namespace {

std::optional<Side> leader(PerSide<u32> alive) {
    if (alive[0] == alive[1]) return {};
    return alive[0] > alive[1] ? 0 : 1;
}

} // namespace

void Referee::watch(u64 tick, PerSide<u32> alive) {
    if (result_) return;
    both_seen_ |= alive[0] > 0 && alive[1] > 0;
    const std::optional<Side> winner = leader(alive);
    if (both_seen_ && winner && alive[other_side(*winner)] == 0) {
        result_ = {winner, tick};
        log::print("MATCH_RESULT winner=faction{} alive={} enemy_alive=0 tick={}", *winner, alive[*winner], tick);
    } else if (limit_tick_ && tick > *limit_tick_) {
        result_ = {winner, tick, true};
        log::print("MATCH_RESULT winner=faction{} alive={} enemy_alive={} tick={} reason=timeout", winner.value_or(2),
                   alive[0], alive[1], tick);
    }
}

MatchScore score_of(const SimSnapshot& world) {
    const auto sites = std::ranges::count(world.buildings, BuildingState::UnderConstruction, &BuildingView::state);
    return {world.alive, u32(world.buildings.size()), u32(sites)};
}

// A watcher of snapshots may see a tick twice or miss it, so the line comes with the first tick seen of each minute.
void StallWatch::watch(u64 tick, const MatchScore& score) {
    const bool new_minute = tick / TICKS_PER_MINUTE != std::exchange(seen_tick_, tick) / TICKS_PER_MINUTE;
    if (std::exchange(score_, score) != score)
        changed_tick_ = tick;
    else if (new_minute && tick > changed_tick_ + 2 * TICKS_PER_MINUTE)
        log::print("MATCH_STALL tick={} счёт {}:{}, зданий {}, строек {} — без изменений >2 мин", tick, score.alive[0],
                   score.alive[1], score.buildings, score.sites);
}

} // namespace vantrel::simulation
