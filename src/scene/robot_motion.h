#pragma once

#include "scene/camera/view.h"
#include "simulation/snapshot/views.h"

#include <optional>
#include <vector>

namespace vantrel {

struct SimSnapshot;

// Where the robots are drawn in this frame, by robot index, and the hoppers.
struct RobotPoses {
    std::vector<DVec3> position, heading;
    std::vector<f64> ground_m;
    std::vector<f32> gait_phase;
    std::vector<Vec3> from_eye; // the ground under the robot
    std::vector<u32> in_view;   // the live robots that may be in the picture, ascending
    std::vector<HopperView> hoppers;
};

// Snapshots come 30 times a second; frames in between show the robots part of the way.
struct RobotMotion {
    struct Sample {
        std::vector<DVec3> position, heading;
        std::vector<f64> ground_m;
        std::vector<f32> gait_phase;
        std::vector<HopperView> hoppers;
    };

    Sample previous, current;
    std::optional<u64> tick;
    f64 arrival_s = 0;
    f64 beat_s = 0;     // the same, evened out
    f32 interval_s = 0; // between snapshots, smoothed; 0 until measured
    RobotPoses poses;
};

// `now_s` is any steady clock. Without `blend`, robots stand where the snapshot has them.
void move_robots(RobotMotion& motion, const SimSnapshot& snapshot, f64 now_s, bool blend);
void place_robots(RobotPoses& poses, const SimSnapshot& snapshot, const View& view);

} // namespace vantrel
