#include "app/frame/frame_stats.h"

#include "base/log.h"
#include "simulation/snapshot/snapshot.h"

#include <algorithm>

namespace vantrel {
namespace {

constexpr f32 LEAST_LISTED_MS = 0.02f;

void log_frame_rate(const FrameStats& stats, f32 fps, const SimSnapshot& snapshot, f64 altitude_m) {
    const f32 frames = f32(stats.frames);
    // A frame is drawn into a target of our own, so there is never a wait for the window's.
    const f32 acquire_ms = 0;
    log::info("qorv",
              "FPS: {:.1f} | снимок {:.1f} захват {:.1f} отрисовка {:.1f} present {:.1f} мс | alt {:.0f} | A {} B {}",
              fps, stats.stages.snapshot / frames, acquire_ms, stats.stages.drawing / frames,
              stats.stages.present / frames, altitude_m, snapshot.alive[0], snapshot.alive[1]);
}

void print_worker_times(f32 fps, const TickTiming& timing, f64 altitude_m) {
    log::print("FPSLOG {:.0f}м {:.1f} | tps {:.1f} шаг {:.1f}мс макс {:.1f}мс сним {:.1f}мс роли {:.1f} ии {:.1f}",
               altitude_m, fps, timing.ticks_per_second, timing.tick_ms, timing.tick_ms_peak, timing.snapshot_ms,
               timing.phase_ms[0], timing.ai_ms);
}

void print_profile(FrameStats& stats, f32 fps) {
    std::ranges::stable_sort(stats.profile, std::greater{}, &ProfileSample::ms);
    f32 sum_ms = 0;
    std::string listed;
    for (const auto& [label, total_ms] : stats.profile) {
        const f32 ms = total_ms / f32(stats.frames);
        sum_ms += ms;
        if (ms >= LEAST_LISTED_MS) listed += fmt::format("{}{} {:.2f}", listed.empty() ? "" : " | ", label, ms);
    }
    log::print("FRAMEPROF fps {:.1f} сумма {:.2f} мс: {}", fps, sum_ms, listed);
}

} // namespace

void add_profile(FrameStats& stats, std::span<const ProfileSample> samples) {
    for (const ProfileSample& sample : samples) {
        const auto total = std::ranges::find(stats.profile, sample.label, &ProfileSample::label);
        if (total == stats.profile.end())
            stats.profile.push_back(sample);
        else
            total->ms += sample.ms;
    }
}

void count_frame(FrameStats& stats, f64 now_s, const Switches& switches, const SimSnapshot& snapshot, f64 altitude_m) {
    ++stats.frames;
    if (stats.since_s) {
        const f32 seconds = f32(now_s - *stats.since_s);
        if (seconds < 1) return;
        const f32 fps = f32(stats.frames) / seconds;
        log_frame_rate(stats, fps, snapshot, altitude_m);
        if (switches.fps_log) print_worker_times(fps, snapshot.tick_timing, altitude_m);
        if (!stats.profile.empty()) print_profile(stats, fps);
    }
    stats = {.since_s = now_s};
}

} // namespace vantrel
