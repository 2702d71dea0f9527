#pragma once

#include "base/sphere.h"

namespace vantrel {

inline constexpr u64 TICKS_PER_SECOND = 30;
inline constexpr u64 TICKS_PER_MINUTE = 60 * TICKS_PER_SECOND;
inline constexpr f32 TICK_DT = 1.0f / 30.0f; // seconds

// A position that nothing has set yet. It is a true place, on the equator, so that whatever is computed from it stays
// finite.
inline constexpr DVec3 UNSET_PLACE{0, 0, 1};

inline constexpr f64 UNIT_SPEED_M_S = 5.0;
inline constexpr f64 UNIT_SPEED = UNIT_SPEED_M_S / PLANET_RADIUS_M; // radians per second
inline constexpr f64 TURN_RATE = 18.0;                              // radians per second
inline constexpr f64 UNIT_CLEARANCE = 0.9 / PLANET_RADIUS_M;        // radians
// Squared chords of 12 m and 0.7 m.
inline constexpr f64 FIRE_RANGE_SQ = (12.0 / PLANET_RADIUS_M) * (12.0 / PLANET_RADIUS_M);
inline constexpr f64 ARRIVE_DIST_SQ = (0.7 / PLANET_RADIUS_M) * (0.7 / PLANET_RADIUS_M);

inline constexpr f32 UNIT_FULL_HEALTH = 100.0f;
inline constexpr f32 SHOT_DAMAGE = 34.0f;
inline constexpr f32 SHOT_RELOAD_S = 0.18f;

inline constexpr f32 LOAD_PRESENT = 0.001f; // a robot with more than this carries something
inline constexpr f32 METAL_PER_ROBOT = 20.0f;
inline constexpr u32 MOST_CARRIERS = 20; // that one building can ask for

} // namespace vantrel
