#include "app/pilot/seats.h"
#include "bus/command.h"
#include "scene/placed_bodies.h"

#include <utility>

namespace vantrel {
namespace {

constexpr f32 STEEPEST_LOOK = 1.4f; // as the world limits it
constexpr f32 CATCH_UP_RATE = 20, FLOOR_RATE = 18, BOB_RATE = 8;
constexpr f32 BOB_RADIANS_PER_S = 20.9439526f, BOB_M = 0.03f;
constexpr f64 FORELEGS_M = 1.4;
constexpr f64 MOST_FLOOR_LAG_M = 0.5;

f32 eased(f32 rate, f32 dt) { return 1 - std::exp(-rate * dt); }

f64 floor_at(const ShownWorld& around, DVec3 foot, bool on_hopper) {
    const f64 ground_m = around.terrain().height_at(foot);
    f64 floor_m = max(ground_m, mesh::deck_height(around.bodies, on_hopper, foot).value_or(-INF));
    for (const PlacedBody& body : around.bodies) {
        if (body.kind != BuildingKind::LandingPad) continue;
        const Vec3 local = body.frame.local_point(foot * (PLANET_RADIUS_M + ground_m));
        if (const f32 pad_m = pad_floor_m(around.specs, local); pad_m > 0)
            floor_m = max(floor_m, ground_m - local.y + pad_m);
    }
    return floor_m;
}

// The higher of what lies under the body and under the forelegs, so that the eye never dips into a slope or a ramp.
f64 floor_under(const ShownWorld& around, DVec3 place, DVec3 heading, bool on_hopper) {
    return max(floor_at(around, place, on_hopper),
               floor_at(around, great_circle_step(place, heading, angle_of_metres(FORELEGS_M)), on_hopper));
}

} // namespace

RobotSeat::RobotSeat(RobotIndex driven, const SimSnapshot& snapshot)
    : robot(driven), place(snapshot.unit_pos[driven]), heading(snapshot.unit_heading[driven]) {}

bool RobotSeat::is_lost(const SimSnapshot& snapshot) const {
    return !robot.in(snapshot.unit_state) || snapshot.unit_state[robot] == UnitState::Dead;
}

void RobotSeat::steer(Hands& hands, const ShownWorld& around, BusQueue& bus) {
    const i8 forward = hands.stick_y() ? hands.stick_y() : hands.forward();
    const i8 strafe = hands.stick_x() ? hands.stick_x() : hands.rightward();
    const Vec2 turn = std::exchange(hands.look, {});
    const bool turns = std::abs(turn.x) > 1e-6f || std::abs(turn.y) > 1e-7f;
    if (!turns && forward == sent_forward && strafe == sent_strafe) return;
    bus.push(cmd::AvatarCtl{robot, forward, strafe, turn.x, turn.y}, hands.origin());
    sent_forward = forward;
    sent_strafe = strafe;
    if (!turns) return;
    heading = turned_about(place, heading, turn.x);
    pitch = clamp(pitch + turn.y, -STEEPEST_LOOK, STEEPEST_LOOK);
    echo.expect(around);
}

ViewPose RobotSeat::look(const ShownWorld& around) {
    const SimSnapshot& snapshot = around.snapshot;
    const f32 dt = around.dt;
    place = around.poses.position[robot];
    if (echo.is_back(around)) {
        const DVec3 told = snapshot.unit_heading[robot];
        const f64 behind = std::atan2(dot(told, cross(place, heading)), dot(told, heading));
        heading = turned_about(place, heading, behind * eased(CATCH_UP_RATE, dt));
        pitch = mix(pitch, snapshot.avatar_pitch[robot], eased(CATCH_UP_RATE, dt));
    }
    heading = tangent_or_east(place, heading);

    const f64 floor_now_m = floor_under(around, place, heading, snapshot.unit_in_hopper_zone[robot]);
    floor_m = max(mix(floor_m.value_or(floor_now_m), floor_now_m, f64{eased(FLOOR_RATE, dt)}),
                  floor_now_m - MOST_FLOOR_LAG_M);
    bob_phase = wrap(bob_phase + BOB_RADIANS_PER_S * dt, TAU_F);
    bob_share = mix(bob_share, f32(snapshot.unit_state[robot] == UnitState::Walking), min(BOB_RATE * dt, 1.0f));
    return ViewPose::standing(place, heading, *floor_m, std::sin(bob_phase) * BOB_M * bob_share, pitch);
}

} // namespace vantrel
