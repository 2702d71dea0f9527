#pragma once

#include "base/scalar.h"

namespace vantrel {

template <class T>
struct Vector2 {
    T x = 0, y = 0;

    friend constexpr bool operator==(Vector2, Vector2) = default;
    friend constexpr Vector2 operator-(Vector2 a) { return {-a.x, -a.y}; }
    friend constexpr Vector2 operator+(Vector2 a, Vector2 b) { return {a.x + b.x, a.y + b.y}; }
    friend constexpr Vector2 operator-(Vector2 a, Vector2 b) { return {a.x - b.x, a.y - b.y}; }
    friend constexpr Vector2 operator*(Vector2 a, T k) { return {a.x * k, a.y * k}; }
    friend constexpr Vector2 operator*(T k, Vector2 a) { return a * k; }
    friend constexpr Vector2 operator/(Vector2 a, T k) { return {a.x / k, a.y / k}; }
    constexpr Vector2& operator+=(Vector2 b) { return *this = *this + b; }
    constexpr Vector2& operator-=(Vector2 b) { return *this = *this - b; }
    constexpr Vector2& operator*=(T k) { return *this = *this * k; }
};

template <class T>
struct Vector3 {
    T x = 0, y = 0, z = 0;

    friend constexpr bool operator==(Vector3, Vector3) = default;
    friend constexpr Vector3 operator-(Vector3 a) { return {-a.x, -a.y, -a.z}; }
    friend constexpr Vector3 operator+(Vector3 a, Vector3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend constexpr Vector3 operator-(Vector3 a, Vector3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend constexpr Vector3 operator*(Vector3 a, T k) { return {a.x * k, a.y * k, a.z * k}; }
    friend constexpr Vector3 operator*(T k, Vector3 a) { return a * k; }
    friend constexpr Vector3 operator/(Vector3 a, T k) { return {a.x / k, a.y / k, a.z / k}; }
    constexpr Vector3& operator+=(Vector3 b) { return *this = *this + b; }
    constexpr Vector3& operator-=(Vector3 b) { return *this = *this - b; }
    constexpr Vector3& operator*=(T k) { return *this = *this * k; }
};

struct Vec4 {
    f32 x = 0, y = 0, z = 0, w = 0;

    friend constexpr bool operator==(Vec4, Vec4) = default;
};

using Vec2 = Vector2<f32>;
using Vec3 = Vector3<f32>;
using DVec2 = Vector2<f64>;
using DVec3 = Vector3<f64>;

constexpr Vec3 to_f32(DVec3 v) { return {f32(v.x), f32(v.y), f32(v.z)}; }
constexpr DVec3 to_f64(Vec3 v) { return {v.x, v.y, v.z}; }
constexpr Vec4 with_w(Vec3 v, f32 w) { return {v.x, v.y, v.z, w}; }
constexpr Vec3 xyz(Vec4 v) { return {v.x, v.y, v.z}; }

template <class T>
constexpr T dot(Vector2<T> a, Vector2<T> b) {
    return a.x * b.x + a.y * b.y;
}

template <class T>
constexpr T dot(Vector3<T> a, Vector3<T> b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}

template <class T>
constexpr Vector3<T> cross(Vector3<T> a, Vector3<T> b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

template <class T>
bool is_finite(Vector3<T> v) {
    return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z);
}

template <class V>
concept AnyVector = requires(V v) {
    dot(v, v);
};

template <AnyVector V>
constexpr auto length_squared(V v) {
    return dot(v, v);
}

template <AnyVector V>
auto length(V v) {
    return std::sqrt(dot(v, v));
}

template <AnyVector V>
V normalize(V v) {
    return v * (1 / length(v));
}

template <AnyVector V>
V normalize_or(V v, V fallback) {
    const auto inverse = 1 / length(v);
    return inverse > 0 && std::isfinite(inverse) ? v * inverse : fallback;
}

template <AnyVector V>
V normalize_or_zero(V v) {
    return normalize_or(v, V{});
}

// v, shortened where it is longer than the limit.
template <class T>
Vector3<T> clamp_length(Vector3<T> v, std::type_identity_t<T> limit) {
    const T size = length(v);
    return size > limit ? v * (limit / size) : v;
}

// Whether the vector can be normalised.
inline bool is_direction(DVec3 v) { return normalize_or_zero(v) != DVec3{}; }

// Normalising again would change last bits, so a vector that is of length 1 already stays as it is.
inline DVec3 to_unit(DVec3 v) { return std::abs(length(v) - 1) <= 1e-12 ? v : normalize(v); }

// What is left of v without its part along the unit vector n.
template <AnyVector V>
constexpr V reject(V v, V n) {
    return v - n * dot(n, v);
}

} // namespace vantrel
