#include "simulation/movement/gap_ahead.h"

#include "simulation/movement/contact_grid.h"
#include "simulation/world/robots.h"

namespace vantrel::simulation {
namespace {

constexpr f64 SIGHT = angle_of_metres(2.2);
constexpr f64 AHEAD_COSINE = 0.85;
// A cone that starts this much farther back holds every point within a step of the true one.
constexpr f64 STEP_BACK = 1.9 * SHORT_STEP;
static_assert(square(STEP_BACK) * (1 - square(AHEAD_COSINE)) > square(SHORT_STEP));

// One test for "near enough and inside the cone" keeps the branch predictable.
bool in_cone(DVec3 offset, DVec3 way, f64 reach_sq) {
    const f64 apart_sq = length_squared(offset);
    const f64 along = dot(offset, way);
    return min(reach_sq - apart_sq, along * std::abs(along) - square(AHEAD_COSINE) * apart_sq) > 0;
}

} // namespace

std::optional<f32> gap_ahead_m(const Robots& robots, u32 unit, DVec3 aim, const ContactGrid& contacts,
                               std::span<const TurnProgress> progress) {
    const DVec3 position = robots.unit_pos[unit];
    const DVec3 way = tangent_toward(position, aim);
    const DVec3 behind = position - way * STEP_BACK;
    f64 nearest_sq = square(SIGHT);
    bool in_doubt = false;
    const auto meet = [&](u32 other) {
        const bool has_moved = other < unit && progress[other].done;
        const DVec3 offset = (has_moved ? robots.unit_pos : robots.unit_prev_pos)[other] - position;
        if (other < unit && !has_moved)
            in_doubt = true;
        else if (in_cone(offset, way, nearest_sq))
            nearest_sq = length_squared(offset);
    };
    contacts.around(position, [&](Buckets::Stretch stretch) {
        for (u32 k = stretch.begin; k < stretch.end; ++k) {
            const u32 other = contacts.robots()[k];
            const bool may_be_ahead =
                in_cone(robots.unit_prev_pos[other] - behind, way, square(SIGHT + STEP_BACK + SHORT_STEP)) ||
                !progress[other].stays_close;
            if (may_be_ahead && robots.unit_group_id[other] == robots.unit_group_id[unit]) meet(other);
        }
    });
    if (in_doubt) return std::nullopt;
    return nearest_sq < square(SIGHT) ? static_cast<f32>(std::sqrt(nearest_sq) * PLANET_RADIUS_M) : NO_DISTANCE;
}

} // namespace vantrel::simulation
