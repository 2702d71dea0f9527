#include "scene/robot_motion.h"

#include "simulation/snapshot/snapshot.h"

namespace vantrel {
namespace {

constexpr f64 LEAST_BLENDED_MOVE = angle_of_metres(0.06);
constexpr f64 MOST_OVERSHOOT = 1.2;
constexpr f32 ROBOT_REACH_M = 8; // with its shadow and its caption

void take_snapshot(RobotMotion& motion, const SimSnapshot& snapshot, f64 now_s) {
    const f32 interval_s = f32(now_s - motion.arrival_s);
    if (motion.tick && interval_s >= 0.001f && interval_s <= 2)
        motion.interval_s = mix(motion.interval_s, interval_s, 0.1f);
    std::swap(motion.previous, motion.current);
    motion.current.position = snapshot.unit_pos;
    motion.current.heading = snapshot.unit_heading;
    motion.current.ground_m = snapshot.ground_height;
    motion.current.gait_phase = snapshot.unit_phase;
    motion.tick = snapshot.tick;
    motion.arrival_s = now_s;
}

void blend_poses(RobotMotion& motion, f64 share) {
    const auto &from = motion.previous, &to = motion.current;
    RobotPoses& poses = motion.poses;
    const usize count = min(min(from.position.size(), to.position.size()), poses.position.size());
    for (usize i = 0; i < count; ++i) {
        if (chord_squared(from.position[i], to.position[i]) < square(LEAST_BLENDED_MOVE)) continue;
        poses.position[i] = normalize_or(mix(from.position[i], to.position[i], share), to.position[i]);
        poses.heading[i] = normalize_or(mix(from.heading[i], to.heading[i], share), to.heading[i]);
        poses.ground_m[i] = mix(from.ground_m[i], to.ground_m[i], share);
        const f32 stepped = to.gait_phase[i] - from.gait_phase[i];
        poses.gait_phase[i] = from.gait_phase[i] + (stepped < 0 ? stepped + TAU_F : stepped) * f32(share);
    }
}

} // namespace

void move_robots(RobotMotion& motion, const SimSnapshot& snapshot, f64 now_s, bool blend) {
    motion.poses.position = snapshot.unit_pos;
    motion.poses.heading = snapshot.unit_heading;
    motion.poses.ground_m = snapshot.ground_height;
    motion.poses.gait_phase = snapshot.unit_phase;
    if (!blend) return;
    if (motion.tick != snapshot.tick) take_snapshot(motion, snapshot, now_s);
    if (motion.interval_s > 1e-4f)
        blend_poses(motion, clamp((now_s - motion.arrival_s) / motion.interval_s, 0.0, MOST_OVERSHOOT));
}

void place_robots(RobotPoses& poses, const SimSnapshot& snapshot, const View& view) {
    poses.from_eye.resize(poses.position.size());
    poses.in_view.clear();
    for (u32 i = 0; i < poses.position.size(); ++i) {
        poses.from_eye[i] = from_eye(view, poses.position[i], poses.ground_m[i]);
        if (snapshot.unit_state[i] != UnitState::Dead &&
            may_see(view, poses.from_eye[i], ROBOT_REACH_M + snapshot.unit_air[i]))
            poses.in_view.push_back(i);
    }
}

} // namespace vantrel
