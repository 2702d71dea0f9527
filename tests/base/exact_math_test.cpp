#include "base/exact_math.h"
#include "base/hash.h"
#include "base/scalar.h"

#include <bit>
#include <gtest/gtest.h>

namespace vantrel {
namespace {

using Reference = long double;

// mingw's sine is the x87's, which is far off near multiples of pi. The hashes still pin our bits there.
#ifdef __MINGW32__
constexpr bool REFERENCE_IS_SOUND = false;
#else
constexpr bool REFERENCE_IS_SOUND = true;
#endif

struct Case {
    const char* name;
    f64 (*ours)(f64, f64);
    Reference (*reference)(Reference, Reference);
    f64 low, high;
    f64 allowed_ulp;
    u64 hash;
};

#define UNARY(f) #f, [](f64 x, f64) { return exact::f(x); }, [](Reference x, Reference) { return std::f(x); }
#define BINARY(f) #f, [](f64 x, f64 y) { return exact::f(x, y); }, [](Reference x, Reference y) { return std::f(x, y); }

const Case CASES[] = {
    {UNARY(sin), -1e5, 1e5, 1, 0xf9c7407d1d1dcb99},   {UNARY(cos), -1e5, 1e5, 1, 0x25f73d5463e3dcbb},
    {UNARY(tan), -100, 100, 2.5, 0x74b7ca27f0f4c416}, {UNARY(asin), -1, 1, 2, 0x20b15dfa19ff5b},
    {UNARY(acos), -1, 1, 2, 0xd7652b2de460adbd},      {BINARY(atan2), -10, 10, 1.7, 0x39ad286fd120ac5f},
    {UNARY(exp), -700, 700, 1, 0x94a686f3362a7386},   {UNARY(log), 0, 1e4, 1, 0xcf7fcfb2cfee993d},
    {BINARY(pow), 0, 30, 1, 0xa37693d8864a7eda},      {BINARY(hypot), -1e4, 1e4, 1.3, 0x8aeea19e331199a8},
};

// Every other argument is scaled far down: the game's angles are mostly tiny.
f64 argument(const Case& c, u64 index) {
    const u64 bits = hash_word(0, index);
    return std::ldexp(mix(c.low, c.high, f64(bits >> 11) * 0x1p-53), bits & 1 ? -int(bits >> 1 & 31) : 0);
}

TEST(ExactMath, GivesTheRecordedBitsCloseToTheTrueValue) {
    for (const Case& c : CASES) {
        u64 hash = 0;
        f64 worst_ulp = 0;
        for (u64 i = 0; i < 100'000; ++i) {
            const f64 x = argument(c, 2 * i), y = argument(c, 2 * i + 1);
            const f64 value = c.ours(x, y);
            hash = hash_word(hash, std::bit_cast<u64>(value));
            const f64 ulp = std::nextafter(std::abs(value), INF) - std::abs(value);
            worst_ulp = max(worst_ulp, f64(std::abs(value - c.reference(x, y)) / ulp));
        }
        const f64 reference_ulp = sizeof(Reference) > sizeof(f64) ? 0 : 1;
        if (REFERENCE_IS_SOUND) {
            EXPECT_LE(worst_ulp, c.allowed_ulp + reference_ulp) << c.name;
        }
        EXPECT_EQ(hash, c.hash) << c.name << " now gives 0x" << std::hex << hash;
    }
}

TEST(ExactMath, TreatsTheEdgesAsTheSystemDoes) {
    constexpr f64 EDGES[] = {0.0, -0.0, 1, -1, 2, -3, 0.5, INF, -INF, std::numeric_limits<f64>::quiet_NaN()};
    for (const Case& c : CASES) {
        for (const f64 x : EDGES) {
            for (const f64 y : EDGES) {
                if (!std::isfinite(x + y) && c.name == std::string_view("hypot")) continue;
                const f64 expected = f64(c.reference(x, y)), value = c.ours(x, y);
                SCOPED_TRACE(testing::Message() << c.name << '(' << x << ", " << y << ')');
                if (std::isnan(expected))
                    EXPECT_TRUE(std::isnan(value));
                else
                    EXPECT_DOUBLE_EQ(value, expected);
            }
        }
    }
}

} // namespace
} // namespace vantrel
