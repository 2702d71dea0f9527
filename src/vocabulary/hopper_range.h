#pragma once

#include "base/exact_math.h"
#include "base/scalar.h"

namespace vantrel::simulation {

inline constexpr f64 MARS_GRAVITY = 3.71; // m/s^2 at the surface
inline constexpr f64 HOPPER_DRY_KG = 2500;
inline constexpr f64 PASSENGER_KG = 100;
inline constexpr f64 EXHAUST_SPEED = 3629.7001552581787; // m/s
inline constexpr f64 SHORTEST_HOP_M = 1000;

inline f64 hopper_mass_kg(f32 fuel_kg, usize passengers) {
    return max(f64{fuel_kg}, 0.0) + (PASSENGER_KG * static_cast<f64>(passengers) + HOPPER_DRY_KG);
}

// The longest hop that a launch accepts, whoever asks for it.
inline f64 hopper_range_m(f32 fuel_kg, usize passengers) {
    constexpr f64 usable_fuel = 0.9;
    constexpr f64 spent_on_boost = 0.25; // the rest climbs, brakes and lands
    constexpr f64 arc_efficiency = 0.829;
    const f64 wet = hopper_mass_kg(fuel_kg, passengers);
    const f64 dry = max(wet - usable_fuel * fuel_kg, 1.0);
    const f64 speed = exact::log(wet / dry) * EXHAUST_SPEED * spent_on_boost;
    return speed * speed * arc_efficiency / MARS_GRAVITY;
}

} // namespace vantrel::simulation
