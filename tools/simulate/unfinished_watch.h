#pragma once

#include "simulation/world/simulation.h"

#include <vector>

namespace vantrel {

// Whether enough robots of the player's side are near to push a hopper to its pad.
bool has_tow_crew(const Simulation& sim, DVec3 hopper);

// What a side works toward. Each is told from the others by all but its progress.
struct Aim {
    enum Kind : u8 { Site, Robot, Tow, Savings } kind = Site;
    DVec3 place;   // of the building or hopper
    u64 begun = 0; // changes when the same aim begins anew
    f64 progress = 0;
};

// Prints a line for whatever the player's side never finishes: a building, a robot that he ordered, the way of a hopper
// to its pad, or the price of a building that his stores could hold. Each may rest for three times the given time.
class UnfinishedWatch {
public:
    explicit UnfinishedWatch(u64 minutes) : patience_ticks_(3 * minutes * TICKS_PER_MINUTE) {}

    // After every tick.
    void watch(const Simulation& sim);

    u32 count() const { return count_; }

private:
    struct Seen {
        Aim aim; // with the most progress so far
        u64 moved_at = 0;
        bool reported = false;
    };

    u64 patience_ticks_;
    std::vector<Seen> seen_;
    f64 stock_ = 0;  // a second ago
    f64 income_ = 0; // all that ever came in, whatever it was spent on
    u32 count_ = 0;
};

} // namespace vantrel
