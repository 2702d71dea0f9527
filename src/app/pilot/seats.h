#pragma once

#include "app/pilot/blend.h"
#include "app/pilot/hands.h"
#include "models/solids/placed_body.h"
#include "scene/robot_motion.h"
#include "simulation/snapshot/snapshot.h"

// The three places from which the player can look besides the orbit. Each is a small machine from the hands and the
// snapshot to a pose and commands, and knows neither the window nor how the camera gets there.
namespace vantrel {

// The world as this frame draws it.
struct ShownWorld {
    const Terrain& terrain() const { return *snapshot.terrain; }

    const SimSnapshot& snapshot;
    const SpecTable& specs;
    const RobotPoses& poses;
    std::span<const PlacedBody> bodies;
    f32 dt = 0;
};

// The player's; null when there is none.
const HopperView* own_hopper(std::span<const HopperView> hoppers);

// A command takes a few ticks to show in a snapshot. Until then the seat trusts its own count.
struct Echo {
    void expect(const ShownWorld& around) { *this = {around.snapshot.tick + 6, 0.35f}; }
    bool is_back(const ShownWorld& around) {
        wait_s -= around.dt;
        return wait_s <= 0 && around.snapshot.tick >= tick;
    }

    u64 tick = 0;
    f32 wait_s = 0;
};

// In a robot's head.
struct RobotSeat {
    RobotSeat(RobotIndex driven, const SimSnapshot& snapshot);

    bool is_lost(const SimSnapshot& snapshot) const;
    void steer(Hands& hands, const ShownWorld& around, BusQueue& bus);
    ViewPose look(const ShownWorld& around);

    RobotIndex robot;
    DVec3 place, heading; // the heading and the pitch answer the mouse at once, ahead of the world
    f32 pitch = 0;
    Echo echo;
    i8 sent_forward = 0, sent_strafe = 0;
    std::optional<f64> floor_m;
    f32 bob_phase = 0, bob_share = 0;
};

enum class HullCamera : u8 { Nose, Right, Rear, Left, Down };

// At a hopper's controls.
struct CockpitSeat {
    bool is_lost(const ShownWorld& around);
    void steer(Hands& hands, const ShownWorld& around, BusQueue& bus);
    void prepare_landing(const ShownWorld& around, BusQueue& bus);
    void set_throttle(f32 value, BusQueue& bus, CommandOrigin origin);
    ViewPose look(const ShownWorld& around);

    DVec3 place;
    Echo boarding, pitch_echo;
    HullCamera camera = HullCamera::Nose;
    Vec2 look_offset; // yaw and pitch
    f32 throttle = 0, rcs = 0, pitch = 0;
    bool auto_trim = false;
};

// The descent that opens a game: from the cabin, then from outside, then down by the ramp until the crew is out.
struct IntroFilm {
    // The ordinary view over the crew comes last, so the film ends without a cut.
    ViewPose look(const ShownWorld& around, const OrbitCamera& camera);
    bool is_over() const { return fade >= 1; }

    static constexpr f64 LAST_ALTITUDE_M = 50;

    DVec3 place; // of the landing, or of the crew once it walks
    DVec3 ahead; // the hopper's own heading swings about as it comes down on its mark
    f32 clock_s = 0;
    bool outside = false;
    f32 out = 0, landed = 0, fade = 0; // how far each of the three moves has come
    f32 down_s = 0, crew_out_s = 0;
    PoseBlend out_blend, fade_blend;

    f32 last_shot_s = 0;
    u32 shots = 0;
};

} // namespace vantrel
