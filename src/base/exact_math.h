#pragma once

#include "base/types.h"

// The system's own versions differ in their last bits between processors and systems. These use nothing but
// + - * / and sqrt, so every machine gets the same result, within one or two units in the last place of the true one.
namespace vantrel::exact {

template <class F>
struct SinCos {
    F sin = 0, cos = 1;
};

SinCos<f64> sin_cos(f64 x);
f64 sin(f64 x);
f64 cos(f64 x);
f64 tan(f64 x);
f64 asin(f64 x);
f64 acos(f64 x);
f64 atan(f64 x);
f64 atan2(f64 y, f64 x);
f64 exp(f64 x);
f64 log(f64 x);
f64 pow(f64 x, f64 y);
// For lengths whose squares neither overflow nor vanish.
f64 hypot(f64 x, f64 y);

inline SinCos<f32> sin_cos(f32 x) {
    const auto [s, c] = sin_cos(f64{x});
    return {f32(s), f32(c)};
}
inline f32 sin(f32 x) { return f32(sin(f64{x})); }
inline f32 cos(f32 x) { return f32(cos(f64{x})); }
inline f32 tan(f32 x) { return f32(tan(f64{x})); }
inline f32 asin(f32 x) { return f32(asin(f64{x})); }
inline f32 acos(f32 x) { return f32(acos(f64{x})); }
inline f32 atan(f32 x) { return f32(atan(f64{x})); }
inline f32 atan2(f32 y, f32 x) { return f32(atan2(f64{y}, f64{x})); }
inline f32 exp(f32 x) { return f32(exp(f64{x})); }
inline f32 log(f32 x) { return f32(log(f64{x})); }
inline f32 pow(f32 x, f32 y) { return f32(pow(f64{x}, f64{y})); }
inline f32 hypot(f32 x, f32 y) { return f32(hypot(f64{x}, f64{y})); }

} // namespace vantrel::exact
