#pragma once

#include "scene/camera/view.h"
#include "simulation/snapshot/views.h"
#include "vocabulary/constants.h"

#include <vector>

namespace vantrel {

struct SimSnapshot;

// By robot index.
struct RobotPlaces {
    std::vector<DVec3> position, heading;
    std::vector<f64> ground_m;
    std::vector<f32> gait_phase;
};

// Where the robots are drawn in this frame, and the hoppers.
struct RobotPoses : RobotPlaces {
    std::vector<Vec3> from_eye; // the ground under the robot
    std::vector<u32> in_view;   // the live robots that may be in the picture, ascending
    std::vector<HopperView> hoppers;
};

// How far behind the newest snapshot the picture is, in ticks, and its robots half a tick more. From above nobody feels
// the wait, and it bridges ticks that come late. Whoever drives a robot or a hopper feels it.
constexpr f64 TICKS_BEHIND = 2.5, TICKS_BEHIND_AT_CONTROLS = 0.5;

// Snapshots come 30 times a second, now sooner and now later. The picture goes by a clock of its own, which runs evenly
// and is only led to keep its distance from them.
struct RobotMotion {
    struct Sample {
        u64 tick = 0;
        RobotPlaces robots; // half a tick earlier
        std::vector<HopperView> hoppers;
    };

    std::vector<Sample> samples; // the last shown one, and all after it
    RobotPlaces newest;          // where the newest snapshot has the robots
    std::vector<UnitState> newest_state;
    f64 shown_tick = 0;
    f64 tick_s = TICK_DT; // what a tick takes on the average
    f64 now_s = 0, sampled_s = 0;
    RobotPoses poses;
};

// `now_s` is any steady clock.
void move_robots(RobotMotion& motion, const SimSnapshot& snapshot, f64 now_s, f64 ticks_behind);
// Where the snapshot has them.
void show_robots(RobotMotion& motion, const SimSnapshot& snapshot);
void place_robots(RobotPoses& poses, const SimSnapshot& snapshot, const View& view);

} // namespace vantrel
