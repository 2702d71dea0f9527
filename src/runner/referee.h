#pragma once

#include "vocabulary/indices.h"

#include <optional>

// For matches that nobody attends: their result and their standstill, as lines on standard error.
namespace vantrel {
struct SimSnapshot;
}

namespace vantrel::simulation {

struct MatchResult {
    std::optional<Side> winner; // none: a tie
    u64 tick = 0;
    bool timed_out = false;
};

// A side without robots loses; past the limit, the side with fewer.
class Referee {
public:
    explicit Referee(std::optional<u64> limit_tick = {}) : limit_tick_(limit_tick) {}

    // Prints MATCH_RESULT when it decides.
    void watch(u64 tick, PerSide<u32> alive);

    const std::optional<MatchResult>& result() const { return result_; }

    // The result has been on show for ten seconds.
    bool is_over(u64 tick) const { return result_ && tick > result_->tick + 300; }

private:
    std::optional<u64> limit_tick_;
    bool both_seen_ = false;
    std::optional<MatchResult> result_;
};

// What a game that goes on would change.
struct MatchScore {
    PerSide<u32> alive{};
    u32 buildings = 0;
    u32 sites = 0;

    bool operator==(const MatchScore&) const = default;
};

MatchScore score_of(const SimSnapshot& world);

// Prints MATCH_STALL each minute once the score has not changed for two.
class StallWatch {
public:
    void watch(u64 tick, const MatchScore& score);

private:
    MatchScore score_;
    u64 changed_tick_ = 0;
    u64 seen_tick_ = 0;
};

} // namespace vantrel::simulation
