#pragma once

#include "runner/worker/sim_thread.h"
#include "savegame/save_thread.h"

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

struct PendingSave {
    SaveRequest request;
    std::promise<Status> outcome;
};

// All that the handle and the worker share. The lock is held only to copy or swap.
struct Exchange {
    std::mutex mutex;
    Control control;
    std::vector<TimedCommand> commands;
    std::vector<PendingSave> saves;
    SnapshotPtr snapshot;
};

// The body of the thread: steps the world until it is told to stop.
void run(Simulation world, Exchange& exchange, savegame::SaveThread& writer);

} // namespace vantrel::sim_thread
