#pragma once

#include "models/solids/hopper_parts.h"
#include "simulation/navigation/short_range.h"
#include "simulation/world/buildings.h"
#include "vocabulary/hopper.h"

#include <algorithm>

// What the rest of the world asks about a hopper on the ground.
namespace vantrel::simulation {

inline constexpr f64 PAD_REACH_M = 30;    // a hopper this close to its side's pad stands on it
inline constexpr f64 TOW_REACH_M = 800;   // robots push a hopper to a pad from no farther
inline constexpr f64 HOPPER_REACH_M = 21; // from its axis to the end of the longest ramp
inline constexpr f64 FOOT_CIRCLE_M = 9.5; // where the feet of legs at their built length stand
inline constexpr f64 FOOT_RADIUS_M = 1.55;
inline constexpr f64 HOPPER_CABIN_RADIUS_M = 4.3;
inline constexpr f64 HOPPER_RAMP_HALF_WIDTH_M = 2.1;
inline constexpr f64 HOPPER_HINGE_HEIGHT_M = 4.25; // above the hull's base
inline constexpr f64 HOPPER_HINGE_OFFSET_M = 4.35; // ahead of its axis

// Both can be asked of a hopper and of what a snapshot shows of it.
bool touches_ground(const auto& hopper) { return hopper.altitude_m <= hopper.ground_m + 1.0; }
bool is_in_the_air(const auto& hopper) {
    return hopper.state == HopperState::Flying || (hopper.state == HopperState::Manual && !touches_ground(hopper));
}

inline bool is_landed(const Hopper& hopper) {
    return hopper.state == HopperState::Ready || hopper.state == HopperState::LandedWild;
}

inline bool ramp_is_open(const Hopper& hopper) { return hopper.ramp >= mesh::HOPPER_RAMP_OPEN; }

inline f64 limit_ramp_drop(f64 drop_m) { return clamp(drop_m, 0.5, 15.5); }

// How far from the hopper's axis its 16 m ramp ends when it falls by `drop_m`.
inline f64 ramp_end_m(f64 drop_m) {
    return std::sqrt(max(256 - square(limit_ramp_drop(drop_m)), 1.0)) + HOPPER_HINGE_OFFSET_M;
}

// How far from the axis a foot stands that reaches `drop_m` down from its hip.
inline f64 foot_distance_m(f64 drop_m) { return drop_m * 0.85 + 4.35; }

// How far from its axis a hopper on the ground keeps robots off.
inline f64 outline_m(const Hopper& hopper, bool ramp_is_out) {
    const f64 legs_m = max(foot_distance_m(std::ranges::max(hopper.leg_lengths)), 0.0) + FOOT_RADIUS_M;
    return ramp_is_out ? max(legs_m, ramp_end_m(hopper.sill_m)) : legs_m;
}

// A wreck comes to rest tipped 80 degrees toward its heading.
inline DVec3 wreck_axis(const Hopper& wreck) {
    return normalize(tangent_or_east(wreck.pos, wreck.heading) * 0.985 + wreck.pos * 0.174);
}

// The horizontal axes of the hull.
struct HopperAxes {
    DVec3 forward;
    DVec3 side;

    DVec3 leg_direction(usize leg) const {
        const auto [sin, cos] = exact::sin_cos(static_cast<f64>(leg) * (TAU / 6));
        return forward * sin + side * cos;
    }
};

inline HopperAxes hopper_axes(const Hopper& hopper) {
    const DVec3 forward = tangent_or_east(hopper.pos, hopper.heading);
    return {forward, normalize(cross(hopper.pos, forward))};
}

// The nearest operational LandingPad of the hopper's side within `reach_m`, or null.
inline const Building* nearest_pad(std::span<const Building> buildings, const Hopper& hopper, f64 reach_m) {
    const Building* nearest = nullptr;
    for (const Building& pad : buildings) {
        if (!is_operational(pad, hopper.side, BuildingKind::LandingPad)) continue;
        const f64 metres = metres_between(pad.normal, hopper.pos);
        if (metres >= reach_m) continue;
        nearest = &pad;
        reach_m = metres;
    }
    return nearest;
}

} // namespace vantrel::simulation
