#include "app/pilot/seats.h"

#include "base/log.h"

// Every pose here is taken anew from where the hopper is drawn in this frame: it falls by kilometres in a second.
namespace vantrel {
namespace {

constexpr f64 LEAVE_CABIN_M = 45'000;
constexpr f32 OUT_S = 3, LANDED_S = 3.2f, FADE_S = 3.4f;
constexpr f32 FADE_AFTER_S = 2;  // of the crew's walk
constexpr f32 LONGEST_WAIT_S = 15; // for a crew that does not come out

f64 ease(f32 share) { return smoothstep(0.0f, 1.0f, share); }

void advance(f32& share, f32 step) { share = min(share + step, 1.0f); }

DVec3 point_over(DVec3 place, f64 height_m, const Terrain& terrain) {
    return place * (PLANET_RADIUS_M + terrain.height_at(place) + height_m);
}

DVec3 level_heading(const HopperView& hopper) { return tangent_or_east(hopper.pos, hopper.heading); }

ViewPose cabin_pose(const HopperView& hopper, const Terrain& terrain) {
    const DVec3 eye = point_over(hopper.pos, hopper.altitude_m + 7, terrain);
    const DVec3 sight = normalize(0.58 * level_heading(hopper) - 0.82 * hopper.pos);
    const f64 fov = 70 + 25 * clamp((hopper.altitude_m - 20'000) / 180'000, 0.0, 1.0);
    return {eye, eye + 5000.0 * sight, hopper.pos, f32(radians(fov))};
}

// The bearing runs from the hopper's heading, where its ramp comes down. No hill may hide the target.
ViewPose pose_around(const HopperView& hopper, DVec3 target, f64 bearing, f64 elevation, f64 distance_m, f32 fov,
                     const Terrain& terrain) {
    const DVec3 level = turned_about(hopper.pos, level_heading(hopper), radians(bearing));
    DVec3 eye = target + (level * std::cos(radians(elevation)) + hopper.pos * std::sin(radians(elevation))) * distance_m;
    eye = normalize(eye) * max(length(eye), length(point_over(normalize(eye), 5, terrain)));
    return {eye, target, hopper.pos, radians(fov)};
}

// From behind and above, with the planet beyond it; lower down the camera swings round to the ramp's side.
ViewPose chase_pose(const HopperView& hopper, const Terrain& terrain) {
    const f64 low = 1 - smoothstep(std::log(60.0), std::log(20'000.0), std::log(max(hopper.altitude_m, 1.0)));
    const DVec3 middle = point_over(hopper.pos, hopper.altitude_m, terrain) + hopper.body_up * 18.0;
    return pose_around(hopper, middle, mix(180.0, 62.0, low), mix(24.0, 7.0, low), 105, 50, terrain);
}

ViewPose ramp_pose(const HopperView& hopper, const Terrain& terrain) {
    const DVec3 ramp = point_over(hopper.pos, hopper.altitude_m + 3, terrain) + level_heading(hopper) * 9.0;
    return pose_around(hopper, ramp, 52, 12, 27, 50, terrain);
}

std::optional<DVec3> walking_robot(const Surroundings& around) {
    const SimSnapshot& snapshot = around.snapshot;
    for (usize robot = 0; robot < snapshot.unit_side.size(); ++robot)
        if (snapshot.unit_side[robot] == 0 && snapshot.unit_state[robot] == UnitState::Walking)
            return around.poses.position[robot];
    return std::nullopt;
}

} // namespace

ViewPose IntroFilm::look(const Surroundings& around, const OrbitCamera& camera) {
    const HopperView& hopper = *own_hopper(around.poses.hoppers);
    const Terrain& terrain = around.terrain();
    const f32 dt = around.dt;
    clock_s += dt;

    if (!outside && hopper.altitude_m <= LEAVE_CABIN_M) {
        outside = true;
        log::info("qorv", "ВСТУПЛЕНИЕ: камера выходит наружу — сопровождение ракеты");
    }
    if (outside) advance(out, dt / OUT_S);
    if (hopper.ramp > 0.001f) advance(landed, dt / LANDED_S);
    if (hopper.state != HopperState::Flying) ramp_open_s += dt;
    const std::optional<DVec3> crew = ramp_open_s > 0 ? walking_robot(around) : std::nullopt;
    if (crew || crew_out_s > 0 || ramp_open_s > LONGEST_WAIT_S) crew_out_s += dt;
    if (crew_out_s > FADE_AFTER_S) advance(fade, dt / FADE_S);
    if (crew || crew_out_s == 0) place = crew.value_or(hopper.pos);

    ViewPose pose = cabin_pose(hopper, terrain);
    pose = out_blend.between(pose, chase_pose(hopper, terrain), ease(3 * (out - 0.05f)), terrain);
    pose = landed_blend.between(pose, ramp_pose(hopper, terrain), ease(landed), terrain);
    return fade_blend.between(pose, shown_pose(orbiting(camera, place, LAST_ALTITUDE_M, terrain)), ease(fade), terrain);
}

} // namespace vantrel
