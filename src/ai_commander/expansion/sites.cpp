#include "ai_commander/expansion/sites.h"

#include "ai_commander/colony/manager.h"

#include <algorithm>

namespace vantrel::ai_commander {

bool is_worth_settling(const AiVisibleDeposit& deposit) {
    return deposit.kind != DepositKind::Ice && deposit.amount > 100 && deposit.buildable;
}

SiteJudge::SiteJudge(const Decision& d, std::optional<f64> reach_m)
    : ai_(d.ai), reach_m_(reach_m), enemy_(enemy_sites(d)) {
    for (const Expedition& expedition : ai_.expeditions) goals_.push_back(expedition.goal);
    if (ai_.hopper_trip) goals_.push_back(ai_.hopper_trip->destination);
}

SiteVerdict SiteJudge::judge(const AiVisibleDeposit& deposit) const {
    if (!is_worth_settling(deposit)) return SiteVerdict::Unsuitable;
    if (!ai_.colonies.empty()) {
        const DVec3 colony = nearest_colony(ai_, deposit.normal).centre;
        if (reach_m_ && !no_farther_than(deposit.normal, colony, *reach_m_)) return SiteVerdict::TooFar;
        if (closer_than(deposit.normal, colony, COLONY_SPACING_M)) return SiteVerdict::NearColony;
    }
    if (any_closer_than(enemy_, deposit.normal, COLONY_RADIUS_M)) return SiteVerdict::NearEnemy;
    if (any_closer_than(goals_, deposit.normal, COLONY_SPACING_M)) return SiteVerdict::NearExpedition;
    return SiteVerdict::Free;
}

const AiVisibleDeposit* SiteJudge::best_site() const {
    const AiVisibleDeposit* best = nullptr;
    std::pair<f64, f32> best_rank;
    for (const auto& [cell, seen] : ai_.memory.deposits) {
        const AiVisibleDeposit& deposit = seen.thing;
        if (!is_worth_settling(deposit)) continue;
        const DVec3 colony = nearest_colony(ai_, deposit.normal).centre;
        const std::pair rank(chord_squared(deposit.normal, colony), -deposit.amount);
        if ((!best || rank < best_rank) && judge(deposit) == SiteVerdict::Free) {
            best = &deposit;
            best_rank = rank;
        }
    }
    return best;
}

u32 SiteJudge::count(SiteVerdict verdict) const {
    return static_cast<u32>(std::ranges::count_if(
        ai_.memory.deposits, [&](const auto& entry) { return judge(entry.second.thing) == verdict; }));
}

} // namespace vantrel::ai_commander
