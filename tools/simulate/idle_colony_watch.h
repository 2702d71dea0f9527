#pragma once

#include "simulation/world/simulation.h"

#include <vector>

namespace vantrel {

// Prints a line for every colony that has goods, a place for them and hands, and where nobody has dug, loaded, unloaded
// or built for the given time; and for one that could have earned something for three times as long, and has not,
// whatever else went on there.
class IdleColonyWatch {
public:
    explicit IdleColonyWatch(u64 minutes) : patience_ticks_(minutes * TICKS_PER_MINUTE) {}

    // After every tick.
    void watch(const Simulation& sim);

    u32 count() const { return count_; }

private:
    struct Wait {
        u64 ticks = 0;
        bool reported = false;
    };

    struct Seen {
        Side side = 0;
        DVec3 hq;
        Wait idle;
        Wait poor; // goes on when there was nothing to earn, or nobody to earn it, for a while
    };

    Seen& seen(Side side, DVec3 hq);
    bool has_waited(Wait& wait, u64 ticks);

    u64 patience_ticks_;
    std::vector<Seen> colonies_;
    std::vector<f32> loads_; // of each robot, a second ago
    u32 count_ = 0;
};

} // namespace vantrel
