#pragma once

#include "base/vec.h"

#include <vector>

namespace vantrel {
struct SimSnapshot;
}

namespace vantrel::simulation {

// For unattended matches. Each minute it prints how both sides stand (AISMOKE_STAT), and names robots that have
// waited for orders for three minutes or have walked for one without getting anywhere (STALL).
class SmokeWatch {
public:
    bool is_due(u64 tick) const { return tick >= last_tick_ + 1'800; }

    // Does nothing unless it is due.
    void watch(const SimSnapshot& snapshot);

private:
    void report_stalls(const SimSnapshot& snapshot);

    u64 last_tick_ = 0;
    std::vector<u16> idle_minutes_;
    std::vector<DVec3> last_places_;
};

} // namespace vantrel::simulation
