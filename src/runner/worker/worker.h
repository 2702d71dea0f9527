#pragma once

#include "runner/worker/sim_thread.h"
#include "savegame/save_thread.h"
#include "simulation/commands/schedule.h"
#include "simulation/world/simulation.h"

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
    std::promise<SaveOutcome> outcome;
};

// All that the handle and the worker share. The lock is held only to copy or swap.
struct Exchange {
    std::mutex mutex;
    Control control;
    std::vector<TimedCommand> commands;
    std::vector<PendingSave> saves;
    SnapshotPtr snapshot;
};

// Steps a world by the time that it is told. A thread tells it the clock's; a stepped world's owner tells it any.
class Worker {
public:
    // A stepped world has no writer: a save is on the disk when the pass that took it ends.
    Worker(Simulation world, Exchange& exchange, savegame::SaveThread* writer, Clock::time_point now);

    // Files what has come in, serves the saves, and takes the steps that are due. Gives the rest to take until the
    // next pass, or none once it has been told to stop.
    std::optional<Clock::duration> pass(Clock::time_point now);

    const Simulation& world() const { return sim_; }

private:
    bool is_stepped() const { return !writer_; }
    Control receive();
    void save(PendingSave pending);
    u32 follow_real_time(const Control& control, Clock::time_point now);
    u32 follow_match_clock(const Control& control, Clock::time_point now);
    void step();
    void sample_step_rate(u32 steps, Clock::time_point now);
    const std::shared_ptr<SimSnapshot>& unread_snapshot();
    void publish();

    Simulation sim_;
    Exchange& exchange_;
    savegame::SaveThread* writer_;
    CommandSchedule schedule_;
    std::vector<std::shared_ptr<SimSnapshot>> snapshots_; // each is written over once no reader holds it
    HashedTick last_hashed_;
    u64 tick0_, forgiven_ = 0; // the tick it began at, and the ticks that were due but will never be made up
    Clock::time_point started_, last_step_, rate_window_start_;
    u32 rate_count_ = 0;
};

} // namespace vantrel::sim_thread
