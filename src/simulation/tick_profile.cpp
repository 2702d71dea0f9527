#include "simulation/tick_profile.h"

#include "simulation/world/simulation.h"

#include <algorithm>
#include <numeric>

namespace vantrel::simulation {

void TickProfile::enter(Stretch stretch) {
    if (stretch == current_) return;
    const auto now = std::chrono::steady_clock::now();
    if (current_ != Stretch::Untimed) spent_ms(current_) += milliseconds(now - entered_);
    current_ = stretch;
    entered_ = now;
}

void TickProfile::finish(TickTiming& timing) {
    enter(Stretch::Untimed);
    timing.tick_ms = std::accumulate(spent_ms_.begin(), spent_ms_.end(), 0.0f);
    timing.tick_ms_peak = tick_ % TICKS_PER_SECOND == 0 ? timing.tick_ms : max(timing.tick_ms_peak, timing.tick_ms);
    std::copy_n(spent_ms_.begin(), timing.phase_ms.size(), timing.phase_ms.begin());
    timing.ai_ms = spent_ms(Stretch::Ai);
    timing.rest_ms = spent_ms(Stretch::Rest) + timing.ai_ms;
}

void close_tick_counters(Simulation& sim) {
    sim.tick_counters = std::exchange(sim.counters, {});
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        sim.tick_counters.moving_units += is_alive(sim, unit) && sim.has_move[unit];
}

} // namespace vantrel::simulation
