#include "base/exact_math.h"

#include "base/scalar.h"

#include <array>

namespace vantrel::exact {
namespace {

// A number as the unevaluated sum of two: about 106 bits.
struct Wide {
    f64 high = 0, low = 0;
};

constexpr f64 NOT_A_NUMBER = std::numeric_limits<f64>::quiet_NaN();
constexpr Wide HALF_PI = {0x1.921fb54442d18p+0, 0x1.1a62633145c07p-54};
// The leading pieces have 32 bits, so that their products with a small whole number are exact.
constexpr f64 HALF_PI_PIECES[] = {0x1.921fb54400000p+0, 0x1.0b4611a600000p-34, 0x1.3198a2e037073p-69};
constexpr Wide LN_2 = {0x1.62e42fee00000p-1, 0x1.a39ef35793c76p-33};
constexpr Wide ATAN_OF_SIXTEENTHS[] = {
    {0x0.0p+0, 0x0.0p+0},
    {0x1.ff55bb72cfdeap-5, -0x1.c934d86d23f1dp-60},
    {0x1.fd5ba9aac2f6ep-4, -0x1.cd37686760c17p-59},
    {0x1.7b97b4bce5b02p-3, 0x1.347b0b4f881cap-58},
    {0x1.f5b75f92c80ddp-3, 0x1.8ab6e3cf7afbdp-57},
    {0x1.362773707ebccp-2, -0x1.963a544b672d8p-57},
    {0x1.6f61941e4def1p-2, -0x1.c63aae6f6e918p-56},
    {0x1.a64eec3cc23fdp-2, -0x1.24dec1b50b7ffp-56},
    {0x1.dac670561bb4fp-2, 0x1.a2b7f222f65e2p-56},
    {0x1.0657e94db30d0p-1, -0x1.d5b495f6349e6p-56},
    {0x1.1e00babdefeb4p-1, -0x1.928df287a668fp-58},
    {0x1.345f01cce37bbp-1, 0x1.1021137c71102p-55},
    {0x1.4978fa3269ee1p-1, 0x1.2419a87f2a458p-56},
    {0x1.5d58987169b18p-1, 0x1.0028e4bc5e7cap-57},
    {0x1.700a7c5784634p-1, -0x1.8c34d25aadef6p-56},
    {0x1.819d0b7158a4dp-1, -0x1.bf76229d3b917p-56},
    {0x1.921fb54442d18p-1, 0x1.1a62633145c07p-55},
};

Wide wide_sum(f64 a, f64 b) {
    const f64 sum = a + b;
    const f64 b_taken = sum - a;
    return {sum, (a - (sum - b_taken)) + (b - b_taken)};
}

Wide halves(f64 a) {
    const f64 scaled = a * (0x1p27 + 1);
    const f64 high = scaled - (scaled - a);
    return {high, a - high};
}

inline Wide wide_product(f64 a, f64 b) {
    const f64 product = a * b;
    const Wide x = halves(a), y = halves(b);
    return {product, x.high * y.high - product + x.high * y.low + x.low * y.high + x.low * y.low};
}

Wide wide_difference(Wide a, Wide b) {
    const Wide lead = wide_sum(a.high, -b.high);
    return {lead.high, lead.low + (a.low - b.low)};
}

constexpr f64 factorial(int n) { return n < 2 ? 1 : n * factorial(n - 1); }
constexpr f64 alternating(int n) { return n % 2 == 0 ? 1 : -1; }

template <usize N>
constexpr std::array<f64, N> series(f64 (*term)(int)) {
    std::array<f64, N> terms{};
    for (usize n = 0; n < N; ++n) terms[n] = term(static_cast<int>(n));
    return terms;
}

// Taylor series without their leading terms, which the callers add last to keep them exact.
constexpr auto SIN_TAIL = series<8>([](int n) { return -alternating(n) / factorial(2 * n + 3); });
constexpr auto COS_TAIL = series<8>([](int n) { return alternating(n) / factorial(2 * n + 4); });
constexpr auto ATAN_TAIL = series<6>([](int n) { return -alternating(n) / (2 * n + 3); });
constexpr auto EXP_TAIL = series<12>([](int n) { return 1 / factorial(n + 2); });
constexpr auto ATANH_TAIL = series<12>([](int n) { return 1.0 / (2 * n + 3); });

// Even and odd terms form two chains that the processor works on side by side.
template <usize N>
f64 polynomial(const std::array<f64, N>& terms, f64 x) {
    static_assert(N % 2 == 0);
    const f64 x2 = x * x;
    f64 even = terms[N - 2], odd = terms[N - 1];
    for (usize n = N - 2; n > 0; n -= 2) {
        even = even * x2 + terms[n - 2];
        odd = odd * x2 + terms[n - 1];
    }
    return even + odd * x;
}

// Below this (400 m on the planet, so every step and most distances) two terms of a series are enough.
constexpr f64 TINY_ANGLE = 0x1p-13;

SinCos<f64> sin_cos_of_octant(Wide angle) {
    const auto [x, low] = angle;
    const f64 x2 = x * x;
    const f64 lead = 1 - x2 / 2;
    const f64 lead_error = (1 - lead) - x2 / 2;
    return {x + (x * x2 * polynomial(SIN_TAIL, x2) + low * lead),
            lead + (lead_error + (x2 * x2 * polynomial(COS_TAIL, x2) - low * x))};
}

Wide atan_up_to_one(f64 t) {
    const int step = static_cast<int>(t * 16);
    const f64 anchor = step / 16.0;
    const f64 z = (t - anchor) / (1 + t * anchor);
    const Wide base = ATAN_OF_SIXTEENTHS[step];
    return {base.high, z + (z * z * z * polynomial(ATAN_TAIL, z * z) + base.low)};
}

f64 wide_exp(Wide x) {
    if (x.high > 710) return INF;
    if (x.high < -746) return 0;
    const f64 doublings = std::floor(x.high / LN_2.high + 0.5);
    const Wide r = wide_sum(x.high - doublings * LN_2.high, x.low - doublings * LN_2.low);
    const Wide lead = wide_sum(1, r.high);
    const f64 tail = r.high * r.high * polynomial(EXP_TAIL, r.high) + r.low * lead.high;
    return std::ldexp(lead.high + (lead.low + tail), static_cast<int>(doublings));
}

// ln m = 2 atanh((m - 1) / (m + 1)) for the mantissa m nearest to 1.
Wide wide_log(f64 x) {
    int exponent = 0;
    f64 m = std::frexp(x, &exponent);
    if (m < 0.7071067811865476) {
        m *= 2;
        --exponent;
    }
    const Wide divisor = wide_sum(m, 1);
    const f64 s = (m - 1) / divisor.high;
    const Wide back = wide_product(s, divisor.high);
    const f64 s_low = ((m - 1 - back.high) - back.low - s * divisor.low) / divisor.high;
    const f64 tail = 2 * (s_low / (1 - s * s) + s * s * s * polynomial(ATANH_TAIL, s * s));
    const Wide lead = wide_sum(exponent * LN_2.high, 2 * s);
    return wide_sum(lead.high, lead.low + (tail + exponent * LN_2.low));
}

f64 pow_of_magnitude(f64 x, f64 y) {
    if (x == 1) return 1;
    if (x == 0 || x == INF || std::abs(y) > 1e100) return (x > 1) == (y > 0) ? INF : 0;
    const Wide ln = wide_log(x);
    const Wide product = wide_product(y, ln.high);
    return wide_exp({product.high, product.low + y * ln.low});
}

f64 cosine_from_sine(f64 x) {
    const Wide x2 = wide_product(x, x);
    return std::sqrt((1 - x2.high) - x2.low);
}

} // namespace

SinCos<f64> sin_cos(f64 x) {
    if (std::abs(x) < TINY_ANGLE) return {x + x * x * x * SIN_TAIL[0], 1 - x * x / 2};
    if (!std::isfinite(x)) return {NOT_A_NUMBER, NOT_A_NUMBER};
    if (std::abs(x) > 0x1p21) x = std::fmod(x, TAU);

    const f64 quarters = std::floor(x * (2 / PI) + 0.5);
    const Wide rest = wide_sum(x - quarters * HALF_PI_PIECES[0], -quarters * HALF_PI_PIECES[1]);
    const auto [s, c] = sin_cos_of_octant(wide_sum(rest.high, rest.low - quarters * HALF_PI_PIECES[2]));
    switch (static_cast<int>(quarters) & 3) {
    case 0: return {s, c};
    case 1: return {c, -s};
    case 2: return {-s, -c};
    default: return {-c, s};
    }
}

f64 sin(f64 x) { return sin_cos(x).sin; }
f64 cos(f64 x) { return sin_cos(x).cos; }

f64 tan(f64 x) {
    const auto [s, c] = sin_cos(x);
    return s / c;
}

f64 atan2(f64 y, f64 x) {
    if (x != x || y != y) return NOT_A_NUMBER;
    const f64 across = std::abs(y), along = std::abs(x);
    const bool steep = across > along;
    const f64 ratio = across == along ? (across == 0 ? 0 : 1) : steep ? along / across : across / along;
    Wide angle = atan_up_to_one(ratio);
    if (steep) angle = wide_difference(HALF_PI, angle);
    if (std::signbit(x)) angle = wide_difference({2 * HALF_PI.high, 2 * HALF_PI.low}, angle);
    return std::copysign(angle.high + angle.low, y);
}

f64 atan(f64 x) { return atan2(x, 1.0); }

f64 asin(f64 x) {
    if (std::abs(x) < TINY_ANGLE) return x - x * x * x * SIN_TAIL[0];
    return atan2(x, cosine_from_sine(x));
}

f64 acos(f64 x) { return atan2(cosine_from_sine(x), x); }

f64 exp(f64 x) { return x != x ? NOT_A_NUMBER : wide_exp({x, 0}); }

f64 log(f64 x) {
    if (x == 0) return -INF;
    if (!(x > 0)) return NOT_A_NUMBER;
    return x == INF ? INF : wide_log(x).high;
}

f64 pow(f64 x, f64 y) {
    if (y == 0 || x == 1) return 1;
    if (x != x || y != y || (x < 0 && x != -INF && y != std::floor(y))) return NOT_A_NUMBER;
    const f64 magnitude = pow_of_magnitude(std::abs(x), y);
    return std::signbit(x) && std::abs(std::fmod(y, 2)) == 1 ? -magnitude : magnitude;
}

f64 hypot(f64 x, f64 y) { return std::sqrt(x * x + y * y); }

} // namespace vantrel::exact
