#pragma once

#include "scene/robot_motion.h"

namespace vantrel {

// QORV_INTERP_DBG: each second, how far robots jump per frame without blending and with it.
class BlendReport {
public:
    void note_frame(const RobotMotion& motion, const SimSnapshot& snapshot, f64 now_s, f32 cost_ms);

private:
    struct Steps {
        void add(f64 step_m);
        f64 sum_m = 0, longest_m = 0;
    };
    struct Period {
        std::optional<f64> start_s;
        u32 frames = 0;
        u64 samples = 0;
        f64 cost_ms = 0;
        Steps unblended, blended, at_new_snapshot;
    };

    void print(f64 interval_s) const;

    Period period_;
    std::vector<DVec3> last_places_, places_; // as the last two snapshots have them
    std::vector<DVec3> last_drawn_;
    u64 last_tick_ = 0;
};

} // namespace vantrel
