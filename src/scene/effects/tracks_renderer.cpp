#include "scene/effects/tracks_renderer.h"

#include "base/hash.h"
#include "scene/screen.h"

#include <algorithm>
#include <bit>

namespace vantrel::tracks {
namespace {

constexpr f64 STRIDE_M = 1.3, LONGEST_STRIDE_M = 3; // any more was not walked in sight
constexpr f32 LIFE_S = 60;
constexpr usize MOST_STRIDES = 5000, MOST_WALKERS = 256;
constexpr f32 CLEAR_BELOW_M_PER_DOT = 0.15f, GONE_ABOVE_M_PER_DOT = 0.3f;

} // namespace

void TracksRenderer::reset() {
    strides_.clear();
    last_step_.clear();
}

void TracksRenderer::update(const Frame& frame) {
    const f32 clarity = smoothstep(GONE_ABOVE_M_PER_DOT, CLEAR_BELOW_M_PER_DOT, metres_per_dot(frame));
    for (Stride& stride : strides_) stride.age_s += frame.dt;
    if (clarity > 0) follow_robots(frame);
    auto first_kept = std::ranges::partition_point(strides_, [](const Stride& old) { return old.age_s >= LIFE_S; });
    if (strides_.size() > MOST_STRIDES) first_kept = std::max(first_kept, strides_.end() - MOST_STRIDES);
    strides_.erase(strides_.begin(), first_kept);

    sprites_.items.clear();
    if (clarity > 0) place_strides(frame, clarity);
    sprites_.upload();
}

void TracksRenderer::follow_robots(const Frame& frame) {
    const RobotPoses& poses = frame.robots;
    last_step_.resize(poses.position.size());
    // Of an army, the same few leave prints from frame to frame.
    const usize skipped = std::bit_ceil(poses.in_view.size() / MOST_WALKERS + 1) - 1;
    for (const u32 unit : poses.in_view) {
        if (hash_word(0, unit) & skipped) continue;
        const DVec3 here = frame.view.eye + to_f64(poses.from_eye[unit]), way = here - last_step_[unit];
        if (length_squared(way) < square(STRIDE_M)) continue;
        last_step_[unit] = here;
        if (length_squared(way) < square(LONGEST_STRIDE_M) && frame.snapshot.unit_air[unit] == 0)
            strides_.push_back({here - way / 2, to_f32(way / 2)});
    }
}

void TracksRenderer::place_strides(const Frame& frame, f32 clarity) {
    usize younger = strides_.size();
    for (const Stride& stride : strides_) {
        const f32 worn = max(stride.age_s / LIFE_S, f32(younger--) / MOST_STRIDES);
        const Vec3 middle = to_f32(stride.middle - frame.view.eye);
        if (may_see(frame.view, middle, LONGEST_STRIDE_M))
            sprites_.items.push_back({with_w(middle, clarity * (1 - worn)), with_w(stride.half_way, 0)});
    }
}

} // namespace vantrel::tracks
