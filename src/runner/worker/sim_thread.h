#pragma once

#include "base/result.h"
#include "runner/worker/pacing.h"
#include "simulation/snapshot/snapshot.h"
#include "vocabulary/command.h"

#include <future>

namespace vantrel {

struct SaveRequest {
    u64 slot = 0;
    std::string name;
    DVec3 focus; // of the camera
    f64 altitude_m = 0;
};

namespace sim_thread {
struct Exchange;
}

// Owns the thread that steps a world. From the hand-over on, others reach the world only through commands and see it
// only through snapshots. Every call returns at once, the destructor too: it tells the thread to end, and the end of
// the program waits for it.
class SimThread {
public:
    // The world follows real time, unless a horizon is given: then it stands still until the match clock starts.
    explicit SimThread(Simulation world, u64 horizon = sim_thread::NO_HORIZON);
    ~SimThread();
    SimThread(const SimThread&) = delete;
    SimThread& operator=(const SimThread&) = delete;

    // The latest one; never null.
    SnapshotPtr snapshot() const;

    void send_commands(std::vector<TimedCommand> batch);
    void set_paused(bool paused);

    // Served in a pause too, and before the thread ends, after every command sent so far. Tells how the write went.
    std::future<Status> request_save(SaveRequest request);

    // From now on the world goes in lock-step with a match that began at this instant.
    void start_clock(sim_thread::Clock::time_point match_start);
    // The tick that a world in lock-step does not pass.
    void set_horizon(u64 tick);

private:
    std::shared_ptr<sim_thread::Exchange> exchange_;
};

} // namespace vantrel
