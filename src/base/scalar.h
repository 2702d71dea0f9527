#pragma once

#include "base/types.h"

#include <cmath>
#include <concepts>
#include <limits>
#include <type_traits>

namespace vantrel {

inline constexpr f64 PI = 3.141592653589793;
inline constexpr f64 TAU = 2 * PI;
inline constexpr f32 PI_F = static_cast<f32>(PI);
inline constexpr f32 TAU_F = static_cast<f32>(TAU);
inline constexpr f64 INF = std::numeric_limits<f64>::infinity();
inline constexpr f32 INF_F = std::numeric_limits<f32>::infinity();

template <class T>
concept Number = std::is_arithmetic_v<T>;

// Of a number and a NaN, min and max give the number; clamp passes a NaN on.
template <Number T>
constexpr T min(T a, T b) {
    return b < a || a != a ? b : a;
}

template <Number T>
constexpr T max(T a, T b) {
    return b > a || a != a ? b : a;
}

template <Number T>
constexpr T clamp(T value, T low, T high) {
    return value < low ? low : value > high ? high : value;
}

// Toward zero, stopping at the ends of the integer's range; NaN gives 0.
template <std::integral To, std::floating_point From>
constexpr To saturate_cast(From value) {
    using Limits = std::numeric_limits<To>;
    if (value >= static_cast<From>(Limits::max())) return Limits::max();
    if (value > static_cast<From>(Limits::min())) return static_cast<To>(value);
    return value != value ? To{0} : Limits::min();
}

template <std::unsigned_integral T>
constexpr T saturating_add(T a, std::type_identity_t<T> b) {
    const T sum = static_cast<T>(a + b);
    return sum < a ? std::numeric_limits<T>::max() : sum;
}

template <std::unsigned_integral T>
constexpr T saturating_sub(T a, std::type_identity_t<T> b) {
    return a > b ? static_cast<T>(a - b) : T{0};
}

// The remainder that is never negative; the period must be positive.
template <Number T>
T wrap(T value, T period) {
    T rest;
    if constexpr (std::integral<T>)
        rest = value % period;
    else
        rest = std::fmod(value, period);
    return rest < 0 ? rest + period : rest;
}

template <Number T>
constexpr T square(T value) {
    return value * value;
}

template <class T, std::floating_point F>
constexpr T mix(T from, T to, F share) {
    return from + (to - from) * share;
}

template <std::floating_point F>
constexpr F smoothstep(F low, F high, F value) {
    const F t = clamp((value - low) / (high - low), F{0}, F{1});
    return t * t * (3 - 2 * t);
}

template <std::floating_point F>
constexpr F radians(F angle_degrees) {
    return angle_degrees * (static_cast<F>(PI) / 180);
}

template <std::floating_point F>
constexpr F degrees(F angle_radians) {
    return angle_radians * static_cast<F>(180 / PI);
}

} // namespace vantrel
