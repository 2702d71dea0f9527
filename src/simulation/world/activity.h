#pragma once

#include "simulation/world/robots.h"

// What a robot does in this tick. Rules ask what keeps it in place; its caption follows from that, and only shows it.
namespace vantrel::simulation {

constexpr Activity activity_of(KeptBy reason) {
    switch (reason) {
    case KeptBy::Nothing: break;
    case KeptBy::LoadingQueue: return Activity::QueueForLoading;
    case KeptBy::UnloadingQueue: return Activity::QueueForUnloading;
    case KeptBy::Loading: return Activity::Loading;
    case KeptBy::Unloading: return Activity::Unloading;
    case KeptBy::MissingRegolith: return Activity::WaitingForRegolith;
    case KeptBy::MissingFuel: return Activity::WaitingForFuel;
    case KeptBy::FullWorkshop: return Activity::WorkshopFull;
    case KeptBy::FullStore: return Activity::WarehouseFull;
    case KeptBy::Digging: return Activity::Digging;
    case KeptBy::Building: return Activity::Building;
    }
    return Activity::None;
}

// Without a reason to stay in place, the robot shows `otherwise`.
inline void keep(Robots& robots, usize unit, KeptBy reason, Activity otherwise = Activity::None) {
    robots.unit_kept_by[unit] = reason;
    robots.unit_activity[unit] = reason == KeptBy::Nothing ? otherwise : activity_of(reason);
}

// For a robot that nothing keeps in place.
inline void show(Robots& robots, usize unit, Activity caption) { keep(robots, unit, KeptBy::Nothing, caption); }

} // namespace vantrel::simulation
