#include "app/frame/blend_report.h"

#include "base/log.h"
#include "simulation/navigation/short_range.h"
#include "simulation/snapshot/snapshot.h"

#include <utility>

namespace vantrel {
namespace {

using simulation::metres_between;

// Less is standing, more is no walk.
constexpr f64 SHORTEST_STEP_M = 0.001, LONGEST_STEP_M = 1.5;

} // namespace

void BlendReport::Steps::add(f64 step_m) {
    sum_m += step_m;
    longest_m = max(longest_m, step_m);
}

void BlendReport::note_frame(const RobotMotion& motion, const SimSnapshot& snapshot, f64 now_s, f32 cost_ms) {
    const bool is_new = std::exchange(last_tick_, snapshot.tick) != snapshot.tick;
    if (is_new) last_places_ = std::exchange(places_, snapshot.unit_pos);
    const auto &from = last_places_, &to = places_, &drawn = motion.poses.position;
    for (usize i = 0; i < min(min(from.size(), to.size()), min(drawn.size(), last_drawn_.size())); ++i) {
        const f64 step_m = metres_between(from[i], to[i]);
        if (snapshot.unit_state[i] == UnitState::Dead || step_m < SHORTEST_STEP_M || step_m > LONGEST_STEP_M) continue;
        ++period_.samples;
        period_.unblended.add(step_m);
        period_.blended.add(metres_between(last_drawn_[i], drawn[i]));
        if (is_new) period_.at_new_snapshot.add(metres_between(last_drawn_[i], to[i]));
    }
    last_drawn_ = drawn;
    ++period_.frames;
    period_.cost_ms += cost_ms;
    if (!period_.start_s) period_.start_s = now_s;
    if (now_s - *period_.start_s < 1) return;
    print(motion.tick_s);
    period_ = {.start_s = now_s};
}

void BlendReport::print(f64 interval_s) const {
    const Period& p = period_;
    const f64 samples = f64(max<u64>(p.samples, 1));
    log::print("INTERP_DBG интервал~{:.1f} мс, кадров/с~{} | МЕЖ СНИМКАМИ прыжок/кадр ДО avg {:.3f}/max {:.3f} м → "
               "ПОСЛЕ avg {:.3f}/max {:.3f} м | скачок смены снимка ДО max {:.3f} м | "
               "стоимость {:.1f} мкс/кадр (выборка {})",
               1000 * interval_s, p.frames, p.unblended.sum_m / samples, p.unblended.longest_m,
               p.blended.sum_m / samples, p.blended.longest_m, p.at_new_snapshot.longest_m, 1000 * p.cost_ms / p.frames,
               p.samples);
}

} // namespace vantrel
