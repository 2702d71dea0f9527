#pragma once

#include "simulation/world/statistics.h"

#include <chrono>

namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

// Under which heading a phase's time is shown. The first four are `phase_ms`.
enum class Stretch : u8 { Economy, Upkeep, RobotLoop, Separation, Ai, Rest, Untimed };

inline f32 milliseconds(std::chrono::steady_clock::duration time) {
    return std::chrono::duration<f32, std::milli>(time).count();
}

// Books the time of one tick to the stretches it passes through.
class TickProfile {
public:
    explicit TickProfile(u64 tick) : tick_(tick) {}

    void enter(Stretch stretch);
    void finish(TickTiming& timing);

private:
    f32& spent_ms(Stretch stretch) { return spent_ms_[static_cast<usize>(stretch)]; }

    u64 tick_;
    Stretch current_ = Stretch::Untimed;
    std::chrono::steady_clock::time_point entered_;
    std::array<f32, static_cast<usize>(Stretch::Untimed)> spent_ms_{};
};

// Keeps this tick's counters for the snapshot and starts the next tick's at zero.
void close_tick_counters(Simulation& sim);

} // namespace vantrel::simulation
