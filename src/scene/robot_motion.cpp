#include "scene/robot_motion.h"

#include "simulation/snapshot/snapshot.h"

namespace vantrel {
namespace {

constexpr f64 LEAST_BLENDED_MOVE = angle_of_metres(0.06);
constexpr f64 MOST_BLENDED_MOVE = angle_of_metres(30); // any more was flown in a hopper
constexpr f64 MOST_OVERSHOOT = 1.2;
constexpr f64 MOST_JITTER = 0.4; // of the time between snapshots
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
    motion.current.hoppers = snapshot.hoppers;
    motion.tick = snapshot.tick;
    motion.arrival_s = now_s;
    // A snapshot is noticed only when a frame begins. Taken at its word, that would shake whoever rides a robot.
    const f64 late_s = now_s - (motion.beat_s + motion.interval_s);
    motion.beat_s = std::abs(late_s) < MOST_JITTER * motion.interval_s ? now_s - 0.85 * late_s : now_s;
}

void blend_poses(RobotMotion& motion, f64 share) {
    const auto &from = motion.previous, &to = motion.current;
    RobotPoses& poses = motion.poses;
    const usize count = min(min(from.position.size(), to.position.size()), poses.position.size());
    for (usize i = 0; i < count; ++i) {
        const f64 move_squared = chord_squared(from.position[i], to.position[i]);
        if (move_squared < square(LEAST_BLENDED_MOVE) || move_squared > square(MOST_BLENDED_MOVE)) continue;
        poses.position[i] = normalize_or(mix(from.position[i], to.position[i], share), to.position[i]);
        poses.heading[i] = normalize_or(mix(from.heading[i], to.heading[i], share), to.heading[i]);
        poses.ground_m[i] = mix(from.ground_m[i], to.ground_m[i], share);
        const f32 stepped = to.gait_phase[i] - from.gait_phase[i];
        poses.gait_phase[i] = from.gait_phase[i] + (stepped < 0 ? stepped + TAU_F : stepped) * f32(share);
    }
}

void blend_hopper(HopperView& shown, const HopperView& from, f64 share) {
    const bool replaced = from.state == HopperState::Crashed && shown.state != HopperState::Crashed;
    if (from.side != shown.side || replaced) return;
    for (const auto axis : {&HopperView::pos, &HopperView::heading, &HopperView::body_up, &HopperView::body_forward})
        shown.*axis = normalize_or(mix(from.*axis, shown.*axis, share), shown.*axis);
    shown.altitude_m = mix(from.altitude_m, shown.altitude_m, share);
    for (const auto travel : {&HopperView::legs, &HopperView::ramp, &HopperView::throttle, &HopperView::pitch})
        shown.*travel = mix(from.*travel, shown.*travel, clamp(f32(share), 0.0f, 1.0f));
}

} // namespace

void move_robots(RobotMotion& motion, const SimSnapshot& snapshot, f64 now_s, bool blend) {
    motion.poses.position = snapshot.unit_pos;
    motion.poses.heading = snapshot.unit_heading;
    motion.poses.ground_m = snapshot.ground_height;
    motion.poses.gait_phase = snapshot.unit_phase;
    motion.poses.hoppers = snapshot.hoppers;
    if (!blend) return;
    if (motion.tick != snapshot.tick) take_snapshot(motion, snapshot, now_s);
    if (motion.interval_s <= 1e-4f) return;
    const f64 share = clamp((now_s - motion.beat_s) / motion.interval_s, -MOST_JITTER, MOST_OVERSHOOT);
    blend_poses(motion, share);
    if (motion.previous.hoppers.size() != snapshot.hoppers.size()) return;
    for (usize i = 0; i < snapshot.hoppers.size(); ++i)
        blend_hopper(motion.poses.hoppers[i], motion.previous.hoppers[i], share);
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
