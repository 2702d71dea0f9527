#include "places.h"
#include "planet/deposit.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace vantrel::test {
namespace {

std::vector<Deposit> deposits_near(DVec3 centre, f64 metres, const SurfaceClassifier* classifier = nullptr) {
    return Deposit::generate_near(SEED, centre, angle_of_metres(metres), classifier);
}

f64 count(const std::vector<Deposit>& deposits, DepositKind kind) {
    return static_cast<f64>(std::ranges::count(deposits, kind, &Deposit::kind));
}

struct Uniform : SurfaceClassifier {
    SurfaceClass surface;
    explicit Uniform(SurfaceClass everywhere) : surface(everywhere) {}
    SurfaceClass classify(DVec3) const override { return surface; }
};

TEST(Deposits, HaveTheirKnownValuesAtTheStart) {
    const auto wide = deposits_near(START, 15'000);
    EXPECT_EQ(count(wide, DepositKind::Regolith), 362);
    EXPECT_EQ(count(wide, DepositKind::Ore), 105);
    EXPECT_EQ(count(wide, DepositKind::Ice), 16);

    const Deposit expected[] = {{{}, 18.1018, DepositKind::Regolith, 508.2505f, 508.2505f, {1312, 986}},
                                {{}, 13.1618, DepositKind::Ore, 485.8027f, 485.8027f, {1313, 986}},
                                {{}, 22.8403, DepositKind::Regolith, 542.9777f, 542.9777f, {1314, 987}}};
    const auto close = deposits_near(START, 1000);
    ASSERT_EQ(close.size(), std::size(expected));
    for (usize i = 0; i < close.size(); ++i) {
        EXPECT_EQ(close[i].cell, expected[i].cell);
        EXPECT_EQ(close[i].kind, expected[i].kind);
        EXPECT_NEAR(close[i].radius_m, expected[i].radius_m, 1e-4);
        EXPECT_NEAR(close[i].amount, expected[i].amount, 1e-4);
        EXPECT_EQ(close[i].max, close[i].amount);
    }
}

TEST(Deposits, AreOneSetOnBothSidesOfTheAntimeridian) {
    const auto from_east = deposits_near(at_degrees(180 - 1e-9, 5), 6000);
    const auto from_west = deposits_near(at_degrees(-180 + 1e-9, 5), 6000);
    ASSERT_GT(from_east.size(), 50u);
    EXPECT_TRUE(std::ranges::equal(from_east, from_west, {}, &Deposit::cell, &Deposit::cell));
    EXPECT_TRUE(std::ranges::equal(from_east, from_west, {}, &Deposit::normal, &Deposit::normal));
}

TEST(Deposits, FollowLatitudeAndSurface) {
    const auto share = [](const std::vector<Deposit>& all, DepositKind kind) {
        return count(all, kind) / f64(all.size());
    };
    EXPECT_NEAR(share(deposits_near(at_degrees(0, -86), 30'000), DepositKind::Ice), 0.35, 0.03);

    const Uniform rough({.buildability = 0.2f}), icy({.ice_probability = 1}), volcanic({.material_id = 5});
    const f64 usual = f64(deposits_near(START, 30'000).size());
    EXPECT_NEAR(f64(deposits_near(START, 30'000, &rough).size()) / usual, 0.35, 0.03);
    EXPECT_NEAR(share(deposits_near(START, 30'000, &icy), DepositKind::Ice), 0.77, 0.03);
    const auto rich = deposits_near(START, 30'000, &volcanic);
    EXPECT_NEAR(share(rich, DepositKind::Ore), 0.54, 0.03);
    EXPECT_NEAR(std::ranges::max(rich, {}, &Deposit::amount).amount, 1.5 * 740, 5);
}

TEST(Deposits, ReachIsBounded) {
    EXPECT_TRUE(deposits_near(START, 0).empty());
    EXPECT_TRUE(deposits_near(START, -5000).empty());
    EXPECT_LE(deposits_near(START, NAN).size(), 9u);
    EXPECT_EQ(deposits_near(START, 1e6).size(), deposits_near(START, 2e5).size());
}

} // namespace
} // namespace vantrel::test
