#include "app/pilot/blend.h"

namespace vantrel {
namespace {

constexpr f64 NEAR_GROUND_M = 30; // below this, a descent no longer slows
constexpr f64 LEAST_CLEARANCE_M = 0.5;

// A pose without roll, in the terms in which it is blended.
struct Gaze {
    DVec3 place, ahead;
    f64 radius_m, height_m, pitch, reach_m;
};

Gaze gaze_of(const ViewPose& pose, const Terrain& terrain) {
    const DVec3 place = normalize(pose.eye), sight = normalize_or(pose.target - pose.eye, -place);
    const f64 radius_m = length(pose.eye);
    return {place,
            tangent_or_east(place, cross(place, cross(sight, pose.up))),
            radius_m,
            max(radius_m - PLANET_RADIUS_M - terrain.height_at(place), 0.0),
            std::asin(clamp(dot(sight, place), -1.0, 1.0)),
            max(length(pose.target - pose.eye), 1.0)};
}

f64 mix_by_ratio(f64 from, f64 to, f64 share) { return from * std::pow(to / from, share); }

} // namespace

ViewPose PoseBlend::between(const ViewPose& from, const ViewPose& to, f64 share, const Terrain& terrain) {
    if (share <= 0 || share >= 1) return share <= 0 ? from : to;
    const Gaze a = gaze_of(from, terrain), b = gaze_of(to, terrain);

    const f64 start = a.height_m + NEAR_GROUND_M, end = b.height_m + NEAR_GROUND_M;
    const f64 way = std::abs(end - start) < 0.01 ? share : (mix_by_ratio(start, end, share) - start) / (end - start);
    const DVec3 place = normalize_or(mix(a.place, b.place, way), b.place);
    const f64 lowest_m = PLANET_RADIUS_M + terrain.height_at(place) + LEAST_CLEARANCE_M;
    const DVec3 eye = place * max(mix(a.radius_m, b.radius_m, way), lowest_m);

    const DVec3 first = tangent_or_east(place, a.ahead);
    turn_ += std::remainder(std::atan2(dot(b.ahead, cross(place, first)), dot(b.ahead, first)) - turn_, TAU);
    const DVec3 ahead = turned_about(place, first, turn_ * share);
    // An eye that looks down on its goal keeps it in sight until it is nearly there.
    const f64 tilt = start > 2 * end ? share * share : end > 2 * start ? 1 - square(1 - share) : share;
    const f64 pitch = mix(a.pitch, b.pitch, tilt), sin = std::sin(pitch), cos = std::cos(pitch);
    return {eye, eye + (ahead * cos + place * sin) * mix_by_ratio(a.reach_m, b.reach_m, share),
            place * cos - ahead * sin, mix(from.fov_y, to.fov_y, f32(share))};
}

ViewPose shown_pose(const OrbitCamera& camera) {
    if (camera.pose) return *camera.pose;
    return {camera.eye(), camera.focus * (PLANET_RADIUS_M + camera.ground_m), camera.heading_at(camera.focus),
            f32(camera.effective_fov())};
}

OrbitCamera orbiting(OrbitCamera camera, DVec3 focus, f64 altitude_m, const Terrain& terrain) {
    camera.pose.reset();
    camera.set_focus(focus);
    camera.set_altitude(altitude_m);
    camera.ground_m = INF; // too far off to be eased
    camera.update_ground(terrain);
    return camera;
}

void show_pose(OrbitCamera& camera, const ViewPose& pose) {
    camera.pose = pose;
    camera.fling_speed = 0;
    camera.set_focus(pose.eye);
    camera.set_altitude(length(pose.eye) - PLANET_RADIUS_M - camera.ground_m);
}

} // namespace vantrel
