#include "simulation/commanders/smoke_watch.h"

#include "base/log.h"
#include "simulation/snapshot/snapshot.h"
#include "simulation/world/captions.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr u16 REPORTED_IDLE_MINUTES = 3;
constexpr f64 STANDING_STILL_M = 2;
constexpr int MOST_STALL_LINES = 8;

bool means_walking(Activity activity) {
    using enum Activity;
    constexpr Activity WALKS[] = {CalculatingRoute, GoingToBuild,  GoingToDeposit, CarryingToWarehouse,
                                  CarryingRegolith, CarryingMetal, FetchingCargo,  Scouting,
                                  PathBlocked,      ExecutingOrder};
    return std::ranges::count(WALKS, activity) > 0;
}

std::string standing(const SimSnapshot& snapshot, Side side) {
    u32 robots = 0;
    u32 waiting = 0;
    for (usize unit = 0; unit < snapshot.unit_pos.size(); ++unit) {
        if (snapshot.unit_side[unit] != side || snapshot.unit_state[unit] == UnitState::Dead) continue;
        ++robots;
        waiting += snapshot.unit_activity[unit] == Activity::AwaitingOrders;
    }
    const auto buildings = std::ranges::count_if(snapshot.buildings, [&](const BuildingView& building) {
        return building.side == side && building.state == BuildingState::Operational;
    });
    return fmt::format("P{}: юн={} жду={} зд={} рег={:.0f} мет={:.0f}", side, robots, waiting, buildings,
                       snapshot.resources[side].regolith, snapshot.resources[side].metal);
}

} // namespace

void SmokeWatch::watch(const SimSnapshot& snapshot) {
    if (!is_due(snapshot.tick)) return;
    last_tick_ = snapshot.tick;
    log::print("AISMOKE_STAT tick={} {} | {}", snapshot.tick, standing(snapshot, 0), standing(snapshot, 1));
    report_stalls(snapshot);
    last_places_ = snapshot.unit_pos;
}

void SmokeWatch::report_stalls(const SimSnapshot& snapshot) {
    idle_minutes_.resize(snapshot.unit_pos.size());
    int lines = 0;
    for (usize unit = 0; unit < idle_minutes_.size(); ++unit) {
        const Side side = snapshot.unit_side[unit];
        const Activity activity =
            snapshot.unit_state[unit] == UnitState::Dead ? Activity::None : snapshot.unit_activity[unit];
        u16& idle = idle_minutes_[unit];
        idle = activity == Activity::AwaitingOrders ? saturating_add(idle, 1) : 0;
        if (idle == REPORTED_IDLE_MINUTES && lines++ < MOST_STALL_LINES)
            log::print("STALL ЖДУН #{} (стор {}): 3 мин «ЖДУ КОМАНДЫ» на месте", unit, side);

        if (!means_walking(activity) || unit >= last_places_.size()) continue;
        const f64 moved_m = chord(last_places_[unit], snapshot.unit_pos[unit]) * PLANET_RADIUS_M;
        if (moved_m < STANDING_STILL_M && lines++ < MOST_STALL_LINES)
            log::print("STALL ЗАВИС #{} (стор {}): «{}» но {:.1f} м за минуту", unit, side,
                       caption_of(activity).russian, moved_m);
    }
}

} // namespace vantrel::simulation
