#include "scene/robot_motion.h"

#include "simulation/snapshot/snapshot.h"

#include <algorithm>
#include <utility>

namespace vantrel {
namespace {

constexpr f64 LEAST_BLENDED_MOVE = angle_of_metres(0.005); // any less is no walk
constexpr f64 MOST_BLENDED_MOVE = angle_of_metres(30);     // any more was flown in a hopper
constexpr f64 MOST_TICKS_AHEAD = 0.3;
constexpr f64 LOST_TICKS = 15;
constexpr f64 PULL = 2;              // of the clock toward its place, per second
constexpr f64 NEW_TICK_SHARE = 0.02; // in the mean length of a tick
constexpr f64 PAUSE_S = 1;           // says nothing of how long ticks are
constexpr f32 ROBOT_REACH_M = 8;     // with its shadow and its caption

void note_tick_length(RobotMotion& motion, u64 ticks, f64 now_s) {
    const f64 passed_s = now_s - std::exchange(motion.sampled_s, now_s);
    if (passed_s > PAUSE_S) return;
    motion.tick_s = mix(motion.tick_s, passed_s / f64(ticks), min(NEW_TICK_SHARE * f64(ticks), 1.0));
}

void copy_place(RobotPlaces& places, const RobotPlaces& from, usize robot) {
    places.position[robot] = from.position[robot];
    places.heading[robot] = from.heading[robot];
    places.ground_m[robot] = from.ground_m[robot];
    places.gait_phase[robot] = from.gait_phase[robot];
}

// Robots newer than the moment that is shown stay where the snapshot has them.
void blend_places(RobotPlaces& places, const RobotPlaces& from, const RobotPlaces& to, f64 share) {
    for (usize i = 0; i < min(to.position.size(), places.position.size()); ++i) {
        copy_place(places, to, i);
        if (i >= from.position.size()) continue;
        const f64 move_squared = chord_squared(from.position[i], to.position[i]);
        if (move_squared < square(LEAST_BLENDED_MOVE) || move_squared > square(MOST_BLENDED_MOVE)) continue;
        places.position[i] = normalize_or(mix(from.position[i], to.position[i], share), to.position[i]);
        places.heading[i] = normalize_or(mix(from.heading[i], to.heading[i], share), to.heading[i]);
        places.ground_m[i] = mix(from.ground_m[i], to.ground_m[i], share);
        const f32 stepped = to.gait_phase[i] - from.gait_phase[i];
        places.gait_phase[i] = from.gait_phase[i] + (stepped < 0 ? stepped + TAU_F : stepped) * f32(share);
    }
}

// A hopper's passenger has the place where he boarded it until he gets off, and the picture is some ticks late. He is
// shown from the first where he first stands.
void place_passengers(RobotMotion& motion, const SimSnapshot& snapshot) {
    for (usize i = 0; i < min(motion.newest_state.size(), snapshot.unit_state.size()); ++i) {
        if (motion.newest_state[i] != UnitState::Dead || snapshot.unit_state[i] == UnitState::Dead) continue;
        copy_place(motion.newest, motion.poses, i);
        for (RobotMotion::Sample& sample : motion.samples)
            if (i < sample.robots.position.size()) copy_place(sample.robots, motion.poses, i);
    }
    motion.newest_state = snapshot.unit_state;
}

// On its way a robot stands still for a tick now and then, and in a queue it is pushed to and fro. Half a tick earlier,
// between two of its places, neither shows.
void take_sample(RobotMotion& motion, const SimSnapshot& snapshot, f64 now_s) {
    auto& samples = motion.samples;
    if (!samples.empty() && samples.back().tick == snapshot.tick) return;
    const u64 ticks = samples.empty() ? 1 : snapshot.tick - samples.back().tick;
    if (!samples.empty()) note_tick_length(motion, ticks, now_s);
    place_passengers(motion, snapshot);
    if (samples.size() > 2 && f64(samples[1].tick) <= motion.shown_tick)
        std::rotate(samples.begin(), samples.begin() + 1, samples.end()); // the first is done with
    else
        samples.emplace_back();
    RobotMotion::Sample& sample = samples.back();
    sample.tick = snapshot.tick;
    sample.robots = motion.poses; // as the snapshot has them
    blend_places(sample.robots, motion.newest, motion.poses, 1 - 0.5 / f64(ticks));
    motion.newest = motion.poses;
    sample.hoppers = snapshot.hoppers;
}

void run_clock(RobotMotion& motion, f64 now_s, f64 ticks_behind) {
    const f64 passed_s = now_s - std::exchange(motion.now_s, now_s), newest = f64(motion.samples.back().tick);
    const f64 expected = motion.shown_tick + passed_s / motion.tick_s, wanted = newest - ticks_behind;
    const bool is_lost = motion.samples.size() == 1 || std::abs(wanted - expected) > LOST_TICKS;
    const f64 led = is_lost ? wanted : max(mix(expected, wanted, min(PULL * passed_s, 1.0)), motion.shown_tick);
    motion.shown_tick = min(led, newest + MOST_TICKS_AHEAD);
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

void show_robots(RobotMotion& motion, const SimSnapshot& snapshot) {
    motion.poses.position = snapshot.unit_pos;
    motion.poses.heading = snapshot.unit_heading;
    motion.poses.ground_m = snapshot.ground_height;
    motion.poses.gait_phase = snapshot.unit_phase;
    motion.poses.hoppers = snapshot.hoppers;
}

void move_robots(RobotMotion& motion, const SimSnapshot& snapshot, f64 now_s, f64 ticks_behind) {
    show_robots(motion, snapshot);
    take_sample(motion, snapshot, now_s);
    run_clock(motion, now_s, ticks_behind);
    const auto& samples = motion.samples;
    if (samples.size() == 1) return;
    usize next = 1;
    while (next + 1 < samples.size() && f64(samples[next].tick) <= motion.shown_tick) ++next;
    const RobotMotion::Sample &from = samples[next - 1], &to = samples[next];
    const f64 share = max((motion.shown_tick - f64(from.tick)) / f64(to.tick - from.tick), 0.0);
    blend_places(motion.poses, from.robots, to.robots, share);
    if (from.hoppers.size() != snapshot.hoppers.size() || to.hoppers.size() != snapshot.hoppers.size()) return;
    motion.poses.hoppers = to.hoppers;
    for (usize i = 0; i < to.hoppers.size(); ++i) blend_hopper(motion.poses.hoppers[i], from.hoppers[i], share);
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
