#pragma once

#include "simulation/commands/command.h"
#include "simulation/snapshot/snapshot.h"
#include "simulation/worker/pacing.h"

#include <mutex>

namespace vantrel::sim_thread {

// What the handle tells the worker about time.
struct Control {
    bool stop = false;
    std::optional<Clock::time_point> pause_started;
    Clock::duration paused_total{};
    std::optional<Clock::time_point> match_start;
    u64 horizon = NO_HORIZON;
};

// All that the handle and the worker share. The lock is held only to copy or swap.
struct Exchange {
    std::mutex mutex;
    Control control;
    std::vector<TimedCommand> commands;
    SnapshotPtr snapshot;
};

// The body of the thread: steps the world until it is told to stop.
void run(Simulation world, Exchange& exchange);

} // namespace vantrel::sim_thread
