#include "places.h"
#include "runner/start/world_switches.h"
#include "support/scoped_env.h"

#include <gtest/gtest.h>

namespace vantrel::test {
namespace {

WorldParams with(const char* name, const char* value, bool keep_seed = false) {
    const ScopedEnv variable(name, value);
    return simulation::params_from_env(keep_seed);
}

TEST(WorldParams, ReadsRobotCounts) {
    const std::pair<const char*, u64> cases[] = {{"50000", 20'000}, {"+12", 12}, {"-3", 0}, {"12a", 0}, {" 4", 0}};
    for (const auto& [value, count] : cases) EXPECT_EQ(with("QORV_PERSIDE", value).per_side, count) << value;
    const ScopedEnv autoplay("QORV_AUTOPLAY", "0");
    EXPECT_EQ(with("QORV_PERSIDE", "x").per_side, 1000u);
    EXPECT_EQ(with("QORV_PERSIDE", "5").per_side, 5u);
}

TEST(WorldParams, ReadsShapingAndLeavesItOnNonsense) {
    EXPECT_EQ(with("QORV_VE", "5e-1").shaping.ve, 0.5);
    for (const char* bad : {" 5", "nan", "inf", "5m"}) EXPECT_EQ(with("QORV_VE", bad).shaping.ve, TerrainShaping{}.ve);
    EXPECT_EQ(with("QORV_MOLALON", "-90").shaping.mola_lon, 0.75);
    EXPECT_EQ(with("QORV_MOLALON", "720").shaping.mola_lon, 0);
    EXPECT_TRUE(with("QORV_TERRAIN_BACKEND", "pack").pack);
    EXPECT_FALSE(with("QORV_TERRAIN_BACKEND", "Pack").pack);
}

TEST(WorldParams, ReadsTheStartPoint) {
    EXPECT_LT(distance_m(with("QORV_FOCUS", " -70 , 12.5 ").focus, at_degrees(-70, 12.5)), 1e-3);
    for (const char* bad : {"20", "20;15", "20,15,3", "nan,0"}) EXPECT_EQ(with("QORV_FOCUS", bad).focus, START) << bad;
}

TEST(WorldParams, OnlyAnOrdinaryGameDrawsItsSeed) {
    EXPECT_EQ(with("QORV_SEED", "7").seed, 7u);
    EXPECT_NE(with("QORV_SEED", "seven").seed, SEED);
    EXPECT_EQ(with("QORV_SEED", "seven", /*keep_seed=*/true).seed, SEED);
    for (const char* name : {"QORV_PERSIDE", "QORV_BENCH", "QORV_PERFTEST", "QORV_MARCHTEST"})
        EXPECT_EQ(with(name, "1").seed, SEED) << name;
}

} // namespace
} // namespace vantrel::test
