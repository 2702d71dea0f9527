#pragma once

#include "base/vec.h"

namespace vantrel {

// Column by column, as shaders read it.
struct Mat4 {
    Vec4 x{1, 0, 0, 0}, y{0, 1, 0, 0}, z{0, 0, 1, 0}, w{0, 0, 0, 1};
};

constexpr Vec4 operator*(const Mat4& m, Vec4 v) {
    const auto row = [&](f32 Vec4::*c) { return m.x.*c * v.x + m.y.*c * v.y + m.z.*c * v.z + m.w.*c * v.w; };
    return {row(&Vec4::x), row(&Vec4::y), row(&Vec4::z), row(&Vec4::w)};
}

constexpr Mat4 operator*(const Mat4& a, const Mat4& b) { return {a * b.x, a * b.y, a * b.z, a * b.w}; }

constexpr Mat4 from_rows(Vec4 a, Vec4 b, Vec4 c, Vec4 d) {
    return {{a.x, b.x, c.x, d.x}, {a.y, b.y, c.y, d.y}, {a.z, b.z, c.z, d.z}, {a.w, b.w, c.w, d.w}};
}

} // namespace vantrel
