#pragma once

#include "simulation/world/simulation.h"

#include <vector>

namespace vantrel {

// Prints a line for every colony that has goods, a place for them and hands, and where nobody has dug, loaded, unloaded
// or built for the given time.
class IdleColonyWatch {
public:
    explicit IdleColonyWatch(u64 minutes) : patience_ticks_(minutes * TICKS_PER_MINUTE) {}

    // After every tick.
    void watch(const Simulation& sim);

    u32 count() const { return count_; }

private:
    struct Seen {
        Side side = 0;
        DVec3 hq;
        u64 worked_at = 0; // or had nothing to do, or nobody to do it
        bool reported = false;
    };

    Seen& seen(Side side, DVec3 hq, u64 tick);

    u64 patience_ticks_;
    std::vector<Seen> colonies_;
    std::vector<f32> loads_; // of each robot, a second ago
    u32 count_ = 0;
};

} // namespace vantrel
