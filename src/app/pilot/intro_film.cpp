#include "app/pilot/seats.h"
#include "base/log.h"

// Every pose here is taken anew from where the hopper is drawn in this frame: it falls by kilometres in a second.
namespace vantrel {
namespace {

constexpr f64 LEAVE_CABIN_M = 45'000;
constexpr f32 OUT_S = 3, LANDED_S = 3.2f, FADE_S = 3.4f;
constexpr f32 LOOK_AT_LEGS_S = 0.5f;
constexpr f32 FADE_AFTER_S = 2;    // of the crew's walk
constexpr f32 LONGEST_WAIT_S = 15; // for a crew that does not come out

f64 ease(f32 share) { return smoothstep(0.0f, 1.0f, share); }

void advance(f32& share, f32 step) { share = min(share + step, 1.0f); }

DVec3 point_over(DVec3 place, f64 height_m, const Terrain& terrain) {
    return place * (PLANET_RADIUS_M + terrain.height_at(place) + height_m);
}

// The camera sits on the hull's skin, so that the hull comes in from the picture's edge when it moves away. The reach
// sets the near plane, which must be close from then on.
ViewPose cabin_pose(const HopperView& hopper, DVec3 ahead, f64 reach_m, const Terrain& terrain) {
    const DVec3 eye =
        point_over(hopper.pos, hopper.altitude_m + 7, terrain) + turned_about(hopper.pos, ahead, radians(35.0)) * 8.0;
    const f64 fov = 70 + 25 * clamp((hopper.altitude_m - 20'000) / 180'000, 0.0, 1.0);
    return {eye, eye + reach_m * normalize(0.58 * ahead - 0.82 * hopper.pos), hopper.pos, f32(radians(fov))};
}

// From behind and above, with the planet beyond the hull. Lower down the camera sinks to its side, and after the
// touchdown it circles in to the ramp. No hill may hide what it looks at.
ViewPose outside_pose(const HopperView& hopper, DVec3 ahead, f64 landed, const Terrain& terrain) {
    const DVec3 up = hopper.pos, base = point_over(up, hopper.altitude_m, terrain);
    const f64 low = 1 - smoothstep(std::log(60.0), std::log(20'000.0), std::log(max(hopper.altitude_m, 1.0)));
    const DVec3 behind = turned_about(up, ahead, radians(mix(115.0, 160.0, low))),
                ramp = tangent_or_east(up, hopper.heading);
    const f64 to_ramp = std::atan2(dot(ramp, cross(up, behind)), dot(ramp, behind));
    const DVec3 level = turned_about(up, behind, landed * (to_ramp - std::copysign(radians(50.0), to_ramp)));

    const DVec3 target = base + mix(hopper.body_up * 18.0, up * 3.0 + ramp * 9.0, landed);
    const f64 elevation = radians(mix(mix(24.0, 7.0, low), 12.0, landed));
    const DVec3 eye = target + (level * std::cos(elevation) + up * std::sin(elevation)) * mix(105.0, 27.0, landed);
    const DVec3 lowest = point_over(normalize(eye), 4, terrain);
    return {length(eye) > length(lowest) ? eye : lowest, target, up, radians(50.0f)};
}

std::optional<DVec3> walking_robot(const ShownWorld& around) {
    const SimSnapshot& snapshot = around.snapshot;
    for (usize robot = 0; robot < snapshot.unit_side.size(); ++robot)
        if (snapshot.unit_side[robot] == 0 && snapshot.unit_state[robot] == UnitState::Walking)
            return around.poses.position[robot];
    return std::nullopt;
}

} // namespace

ViewPose IntroFilm::look(const ShownWorld& around, const OrbitCamera& camera) {
    const HopperView& hopper = *own_hopper(around.poses.hoppers);
    const Terrain& terrain = around.terrain();
    const f32 dt = around.dt;
    clock_s += dt;

    if (!outside && hopper.altitude_m <= LEAVE_CABIN_M) {
        outside = true;
        log::info("qorv", "ВСТУПЛЕНИЕ: камера выходит наружу — сопровождение ракеты");
    }
    if (outside) advance(out, dt / OUT_S);
    if (hopper.state != HopperState::Flying) down_s += dt;
    if (down_s > LOOK_AT_LEGS_S) advance(landed, dt / LANDED_S);
    const std::optional<DVec3> crew = down_s > 0 ? walking_robot(around) : std::nullopt;
    if (crew || crew_out_s > 0 || down_s > LONGEST_WAIT_S) crew_out_s += dt;
    if (crew_out_s > FADE_AFTER_S) advance(fade, dt / FADE_S);
    if (crew || crew_out_s == 0) place = crew.value_or(down_s > 0 ? hopper.pos : hopper.launch_to);

    ahead = tangent_or_east(hopper.pos, ahead);
    const ViewPose pose =
        out_blend.between(cabin_pose(hopper, ahead, outside ? 8 : 5000, terrain),
                          outside_pose(hopper, ahead, ease(landed), terrain), ease(3 * (out - 0.05f)), terrain);

    // The last move turns about what is looked at, so that the crew stays in the picture.
    const ViewPose last = shown_pose(orbiting(camera, place, LAST_ALTITUDE_M, terrain));
    const ViewPose turned = fade_blend.between(pose, last, ease(fade), terrain);
    const DVec3 target = mix(pose.target, last.target, ease(fade));
    return {turned.eye + (target - turned.target), target, turned.up, turned.fov_y};
}

} // namespace vantrel
