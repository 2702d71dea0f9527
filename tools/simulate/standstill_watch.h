#pragma once

#include "simulation/world/simulation.h"

#include <vector>

namespace vantrel {

// Prints a line for every robot that has work and hands nothing over: one that also stays on its spot for the given
// time, and one that walks to and fro for three times as long. Waiting for goods or room that do not exist is no fault.
class StandstillWatch {
public:
    explicit StandstillWatch(u64 minutes) : patience_ticks_(minutes * TICKS_PER_MINUTE) {}

    // After every tick.
    void watch(const Simulation& sim);

    u32 count() const { return count_; }

private:
    struct Seen {
        DVec3 place;
        DVec3 start; // of the errand
        std::array<i64, 3> order{};
        f32 load = -1; // so that the first look starts the record
        u64 busy_at = 0;
        u64 moved_at = 0;
        u64 worked_at = 0; // or got farther from the start than before
        f64 farthest_m = 0;
        bool reported = false; // since it last worked
    };

    u64 patience_ticks_;
    std::vector<Seen> seen_; // for each robot
    u32 count_ = 0;
};

} // namespace vantrel
