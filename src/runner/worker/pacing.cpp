#include "runner/worker/pacing.h"

#include "vocabulary/constants.h"

namespace vantrel::sim_thread {
namespace {

constexpr u64 TICKS_BEHIND_MATCH_CLOCK = 6;

} // namespace

u64 ticks_in(Clock::duration time) {
    return saturate_cast<u64>(std::chrono::duration<f64>(time).count() / f64{TICK_DT});
}

u64 lock_step_target(Clock::duration since_match_start, u64 horizon) {
    return min(saturating_sub(ticks_in(since_match_start), TICKS_BEHIND_MATCH_CLOCK), horizon);
}

std::chrono::nanoseconds lock_step_pace(u64 lag) {
    const f32 steps_per_second = lag < 4 ? 30.0f : lag < 16 ? 45.0f : 60.0f;
    return std::chrono::round<std::chrono::nanoseconds>(std::chrono::duration<f64>(1.0f / steps_per_second));
}

} // namespace vantrel::sim_thread
