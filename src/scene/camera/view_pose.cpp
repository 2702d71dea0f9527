#include "scene/camera/view_pose.h"

#include "base/sphere.h"

namespace vantrel {
namespace {

constexpr f32 WIDE_FOV = radians(70.0f);

DVec3 level_or_north(DVec3 n, DVec3 direction) { return normalize_or(reject(direction, n), tangent_basis(n).second); }

ViewPose looking(DVec3 n, f64 height_m, DVec3 level, f64 pitch, f64 reach_m) {
    const DVec3 eye = n * (PLANET_RADIUS_M + height_m);
    return {eye, eye + reach_m * normalize_or(std::sin(pitch) * n + std::cos(pitch) * level, level), n, WIDE_FOV};
}

} // namespace

ViewPose ViewPose::standing(DVec3 n, DVec3 toward, f64 ground_m, f64 extra_m, f32 pitch) {
    return looking(n, ground_m + 1.1 + extra_m, level_or_north(n, toward), pitch, 100);
}

ViewPose ViewPose::first_person(DVec3 n, DVec3 forward, f64 ground_m, f64 mount_m, u8 camera, f32 yaw, f32 pitch) {
    struct Mount {
        f32 yaw, pitch;
    };
    constexpr Mount MOUNTS[] = {{0, 0}, {PI_F / 2, 0}, {PI_F, 0}, {-PI_F / 2, 0}, {0, -1.4f}};
    const Mount mount = MOUNTS[min<u8>(camera, 4)];
    const DVec3 ahead = level_or_north(n, forward);
    const f64 turn = yaw + mount.yaw;
    const DVec3 level = std::cos(turn) * ahead + std::sin(turn) * cross(n, ahead);
    return looking(n, ground_m + mount_m + 7, level, clamp(pitch + mount.pitch, -1.52f, 1.52f), 200);
}

} // namespace vantrel
