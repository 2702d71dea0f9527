#include "simulation/movement/gap_ahead.h"

#include "simulation/movement/contact_grid.h"
#include "simulation/world/robots.h"

#include <array>
#include <utility>

namespace vantrel::simulation {
namespace {

constexpr f64 SIGHT = angle_of_metres(2.2);
constexpr f64 AHEAD_COSINE = 0.85;
// A cone that starts this much farther back holds every point within a step of the true one.
constexpr f64 STEP_BACK = 1.9 * SHORT_STEP;
static_assert(square(STEP_BACK) * (1 - square(AHEAD_COSINE)) > square(SHORT_STEP));

bool in_cone(DVec3 offset, DVec3 way, f64 reach_sq) {
    const f64 apart_sq = length_squared(offset);
    const f64 along = dot(offset, way);
    return (apart_sq < reach_sq) & (along * std::abs(along) > square(AHEAD_COSINE) * apart_sq);
}

// One robot's look along its way. The first filter has no branches, because the processor could not predict them.
class Lookout {
public:
    Lookout(const Robots& robots, u32 unit, DVec3 aim, std::span<const TurnProgress> progress)
        : robots_(robots), progress_(progress), unit_(unit), way_(tangent_toward(robots.unit_pos[unit], aim)) {}

    void meet(std::span<const u32> others) {
        const DVec3 behind = robots_.unit_pos[unit_] - way_ * STEP_BACK;
        for (const u32 other : others) {
            candidates_[count_] = other;
            const bool ahead =
                in_cone(robots_.unit_prev_pos[other] - behind, way_, square(SIGHT + STEP_BACK + SHORT_STEP));
            count_ += ahead | !progress_[other].stays_close;
            if (count_ == candidates_.size()) measure_candidates();
        }
    }

    std::optional<f32> gap_m() {
        measure_candidates();
        const f64 nearest = std::sqrt(nearest_sq_);
        if (doubt_ < nearest) return std::nullopt;
        return nearest_sq_ < square(SIGHT) ? static_cast<f32>(nearest * PLANET_RADIUS_M) : NO_DISTANCE;
    }

private:
    void measure_candidates() {
        for (const u32 other : std::span(candidates_).first(std::exchange(count_, 0))) {
            if (other == unit_ || robots_.unit_group_id[other] != robots_.unit_group_id[unit_]) continue;
            const bool earlier = other < unit_;
            const bool has_moved = earlier & progress_[other].done;
            const DVec3 offset =
                (has_moved ? robots_.unit_pos : robots_.unit_prev_pos)[other] - robots_.unit_pos[unit_];
            if (earlier != has_moved)
                doubt_ = min(doubt_, progress_[other].stays_close ? length(offset) - SHORT_STEP : 0);
            else if (in_cone(offset, way_, nearest_sq_))
                nearest_sq_ = length_squared(offset);
        }
    }

    const Robots& robots_;
    std::span<const TurnProgress> progress_;
    u32 unit_;
    DVec3 way_;
    f64 nearest_sq_ = square(SIGHT);
    f64 doubt_ = INF; // the least gap that an earlier mate who is not done yet could leave
    std::array<u32, 32> candidates_;
    usize count_ = 0;
};

} // namespace

std::optional<f32> gap_ahead_m(const Robots& robots, u32 unit, DVec3 aim, const ContactGrid& contacts,
                               std::span<const TurnProgress> progress) {
    Lookout lookout(robots, unit, aim, progress);
    contacts.around(robots.unit_pos[unit], [&](Buckets::Stretch stretch) {
        lookout.meet(contacts.robots().subspan(stretch.begin, stretch.end - stretch.begin));
    });
    return lookout.gap_m();
}

} // namespace vantrel::simulation
