#pragma once

#include "ai_commander/decision.h"

namespace vantrel::ai_commander {

// A new colony keeps this far from the side's other colonies.
inline constexpr f64 COLONY_SPACING_M = 700;

// Why a deposit cannot take a new colony, the first reason that applies.
enum class SiteVerdict : u8 { Unsuitable, TooFar, NearColony, NearEnemy, NearExpedition, Free };

// Judges remembered deposits as sites for new colonies.
class SiteJudge {
public:
    // Sites farther than `reach_m` from every colony are too far.
    explicit SiteJudge(const Decision& d, std::optional<f64> reach_m = {});

    SiteVerdict judge(const AiVisibleDeposit& deposit) const;

    // The free site nearest to a colony; of equals the richer, then the one in the smaller cell.
    const AiVisibleDeposit* best_site() const;

    u32 count(SiteVerdict verdict) const;

private:
    const AiCommander& ai_;
    std::optional<f64> reach_m_;
    std::vector<DVec3> enemy_;
    std::vector<DVec3> goals_;
};

bool is_worth_settling(const AiVisibleDeposit& deposit);

} // namespace vantrel::ai_commander
