#pragma once

#include "base/vec.h"

#include <vector>

namespace vantrel {

struct Simulation;

enum class StopReason : u8 { None, Arrived, Stalled, GaveUpTask, Released };

// Kept only with QORV_MOVEDBG, which also prints it every ten seconds. It never influences the world.
struct MoveStatistics {
    struct Robot {
        DVec3 last_motion_dir;
        u32 misaligned_ticks = 0;
        u32 stalled_ticks = 0;
        u32 slide_ticks = 0;
    };

    std::vector<Robot> robots;
    StopReason mark = StopReason::None; // why a robot last stopped
    u64 steps = 0;
    u64 steps_toward = 0;
    u64 pushouts = 0;
    u64 reversals = 0;
    u32 misaligned_max = 0;
    u32 stalled_max = 0;
    u32 slide_max = 0;
    u64 slide_count_moving = 0;
    u64 slide_count_other = 0;
};

namespace simulation {

MoveStatistics& move_statistics(const Simulation& sim);
void mark_stop(Simulation& sim, StopReason reason);
void print_ramp_walkers(const Simulation& sim, f32 dt);

} // namespace simulation
} // namespace vantrel
