#pragma once

#include "base/types.h"

namespace vantrel::gen {

// Four numbers that go through the same arithmetic, which the compiler does in one instruction.
struct alignas(16) Lanes {
    f32 a = 0, b = 0, c = 0, d = 0;

    friend Lanes operator+(Lanes p, Lanes q) { return {p.a + q.a, p.b + q.b, p.c + q.c, p.d + q.d}; }
    friend Lanes operator-(Lanes p, Lanes q) { return {p.a - q.a, p.b - q.b, p.c - q.c, p.d - q.d}; }
    friend Lanes operator*(Lanes p, f32 k) { return {p.a * k, p.b * k, p.c * k, p.d * k}; }
};

} // namespace vantrel::gen
