#pragma once

#include "runner/worker/pacing.h"
#include "savegame/save_header.h"
#include "simulation/snapshot/snapshot.h"
#include "vocabulary/command.h"

#include <functional>
#include <future>

namespace vantrel {

struct SaveRequest {
    std::optional<u64> slot; // none for a file beside the slots, among the earlier autosaves
    std::string name;
    DVec3 focus; // of the camera
    f64 altitude_m = 0;
    std::optional<SaveHeader> own_autosave{}; // the only one that this save may write over
};

namespace sim_thread {
struct Exchange;
class Worker;

// Stops every worker, and returns when their threads have ended and the last save is on the disk.
void finish_all();
} // namespace sim_thread

// Asks for a world without a thread, whose time begins at this second.
struct Stepped {
    f64 now_s = 0;
};

// Owns the thread that steps a world. From the hand-over on, others reach the world only through commands and see it
// only through snapshots. Every call returns at once, the destructor too: it tells the thread to end, and the end of
// the program waits for it.
//
// A stepped world has the same worker but no thread: its time passes only in advance_to(), so the same calls always
// give the same game.
class SimThread {
public:
    // The world follows real time, unless a horizon is given: then it stands still until the match clock starts.
    explicit SimThread(Simulation world, u64 horizon = sim_thread::NO_HORIZON);
    SimThread(Simulation world, Stepped stepped, u64 horizon = sim_thread::NO_HORIZON);
    ~SimThread();
    SimThread(const SimThread&) = delete;
    SimThread& operator=(const SimThread&) = delete;

    // The latest one; never null.
    SnapshotPtr snapshot() const;

    void send_commands(std::vector<TimedCommand> batch);
    void set_paused(bool paused);

    // Served in a pause too, and before the thread ends, after every command sent so far.
    std::future<SaveOutcome> request_save(SaveRequest request);

    // From now on the world goes in lock-step with a match that began at this instant.
    void start_clock(sim_thread::Clock::time_point match_start);
    // The tick that a world in lock-step does not pass.
    void set_horizon(u64 tick);

    // The time that this world goes by.
    sim_thread::Clock::time_point now() const;

    // Does all that the thread would have done until then. A world with a thread needs no telling.
    void advance_to(f64 now_s);
    // Sees every tick of a stepped world. Its snapshots may miss some, for a world in a match hurries at times.
    std::function<void(const Simulation&)> after_step;
    // Null for a world with a thread.
    const Simulation* stepped_world() const;

private:
    std::shared_ptr<sim_thread::Exchange> exchange_;
    std::unique_ptr<sim_thread::Worker> stepped_;
    sim_thread::Clock::time_point stepped_now_;
};

} // namespace vantrel
