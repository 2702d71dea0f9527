#include "app/pilot/seats.h"
#include "bus/command.h"

#include <algorithm>
#include <utility>

namespace vantrel {
namespace {

constexpr f32 YAW_RATE = 0.85f, PITCH_RATE = 0.72f, ROLL_RATE = 1.1f; // radians per second
constexpr f32 THROTTLE_RATE = 0.6f;
constexpr f64 ON_ITS_LEGS_M = 0.5;
constexpr f32 WIDEST_LOOK = 1.35f;
constexpr f32 STEEPEST_PITCH = 1.553f; // as the world limits it

f32 sign_of(int sum) { return f32(clamp(sum, -1, 1)); }

} // namespace

const HopperView* own_hopper(std::span<const HopperView> hoppers) {
    const auto own = std::ranges::find(hoppers, Side{0}, &HopperView::side);
    return own == hoppers.end() ? nullptr : &*own;
}

bool CockpitSeat::is_lost(const ShownWorld& around) {
    const HopperView* hopper = own_hopper(around.snapshot.hoppers);
    return !hopper || (boarding.is_back(around) && hopper->state != HopperState::Manual);
}

void CockpitSeat::steer(Hands& hands, const ShownWorld& around, BusQueue& bus) {
    using enum UiButton::Code;
    const f32 dt = around.dt;
    const Vec2 look_to = look_offset + std::exchange(hands.look, {});
    look_offset = {clamp(look_to.x, -WIDEST_LOOK, WIDEST_LOOK), clamp(look_to.y, -WIDEST_LOOK, WIDEST_LOOK)};

    const bool opens = hands.is_down(KeyCode::W) || hands.is_down(KeyCode::Up) || hands.is_down(KeyCode::Shift);
    const bool closes = hands.is_down(KeyCode::S) || hands.is_down(KeyCode::Down);
    cmd::HopperCtl order{
        .turn = -YAW_RATE * dt * f32(hands.rightward() + hands.stick_x()),
        .pitch = PITCH_RATE * dt * f32(hands.keys(KeyCode::R, KeyCode::F) + hands.stick_y()),
        .roll = ROLL_RATE * dt *
                sign_of(hands.keys(KeyCode::E, KeyCode::Q) + hands.touch_keys(HopperRollRight, HopperRollLeft)),
        .throttle = clamp(throttle + THROTTLE_RATE * dt * f32(opens - closes), 0.0f, 1.0f),
        .rcs = sign_of(hands.keys(KeyCode::Space, KeyCode::Control) + hands.touch_keys(HopperRcsUp, HopperRcsDown))};

    if (pitch_echo.is_back(around)) pitch = own_hopper(around.snapshot.hoppers)->pitch;
    if (order.pitch != 0)
        auto_trim = false;
    else if (auto_trim && std::abs(pitch) > 1e-4f)
        order.pitch = clamp(-pitch, -PITCH_RATE * dt, PITCH_RATE * dt);
    if (order.pitch != 0) {
        pitch = clamp(pitch + order.pitch, -STEEPEST_PITCH, STEEPEST_PITCH);
        pitch_echo.expect(around);
    }

    if (order.turn != 0 || order.pitch != 0 || order.roll != 0 || order.throttle != throttle || order.rcs != rcs)
        bus.push(order, hands.origin());
    throttle = order.throttle;
    rcs = order.rcs;
}

// The autopilot has no time to raise a nose that was lowered on the ground, and the hopper would be wrecked where it
// stands.
void CockpitSeat::prepare_landing(const ShownWorld& around, BusQueue& bus) {
    auto_trim = false;
    const HopperView* hopper = own_hopper(around.snapshot.hoppers);
    if (hopper && hopper->altitude_m <= hopper->ground_m + ON_ITS_LEGS_M)
        bus.push(cmd::HopperCtl{.pitch = 2 * STEEPEST_PITCH}, bus.origin_at_hand);
}

void CockpitSeat::set_throttle(f32 value, BusQueue& bus, CommandOrigin origin) {
    throttle = clamp(value, 0.0f, 1.0f);
    bus.push(cmd::HopperCtl{.throttle = throttle, .rcs = rcs}, origin);
}

ViewPose CockpitSeat::look(const ShownWorld& around) {
    // The mounts go round to the left, the keys to the right.
    constexpr u8 MOUNT_OF[] = {0, 3, 2, 1, 4};
    const HopperView& hopper = *own_hopper(around.poses.hoppers);
    place = hopper.pos;
    return ViewPose::first_person(place, hopper.heading, around.terrain().height_at(place), hopper.altitude_m,
                                  MOUNT_OF[usize(camera)], look_offset.x, look_offset.y);
}

} // namespace vantrel
