#include "app/frame/frame_clock.h"

#include "base/scalar.h"

#include <chrono>
#include <cmath>

namespace vantrel {
namespace {

constexpr f32 LONGEST_FRAME_S = 0.1f;
constexpr f32 AVERAGE_WINDOW_S = 3;

} // namespace

f64 steady_seconds() {
    using Clock = std::chrono::steady_clock;
    static const Clock::time_point start = Clock::now();
    return std::chrono::duration<f64>(Clock::now() - start).count();
}

void FrameClock::begin_frame(f64 frame_start_s) {
    const f32 passed_s = max(f32(frame_start_s - now_s), 0.0f);
    dt = min(passed_s, LONGEST_FRAME_S);
    now_s = frame_start_s;
    rate_now = passed_s > 0.0001f ? 1 / passed_s : 0;
    window_s += passed_s;
    rate_average = f32(++window_frames) / max(window_s, 0.001f);
    if (window_s < AVERAGE_WINDOW_S) return;
    window_s = 0;
    window_frames = 0;
}

f32 FrameClock::animation_s() const { return f32(std::fmod(now_s, 35'500.0)); }

} // namespace vantrel
