#include "places.h"
#include "planet/relief_ramp.h"
#include "planet/site_relief.h"
#include "planet/terrain_build.h"
#include "planet/terrain_probes.h"

#include <gtest/gtest.h>

namespace vantrel::test {
namespace {

constexpr TerrainShaping UNSHAPED{.ve = 1, .ve_low = 1, .mola_lon = 0};

template <class HeightAt>
TerrainGrid grid_of(usize width, usize height, HeightAt height_at) {
    TerrainGrid grid{{}, width, height};
    for (usize i = 0; i < width * height; ++i)
        grid.heights.push_back(static_cast<f32>(height_at(i % width, i / width)));
    return grid;
}

TerrainGrid bumpy_grid(usize width, usize height) {
    return grid_of(width, height, [](usize x, usize y) { return (x * 7919 + y * y * 104729) % 1000; });
}

TEST(DetailNoise, HasItsKnownValues) {
    EXPECT_NEAR(terrain::detail_noise(SEED, START, 0, 0), 153.549971, 1e-6);
    EXPECT_NEAR(terrain::detail_noise(SEED, START, 1500, 0), 115.788354, 1e-6);
    EXPECT_NEAR(terrain::detail_noise(SEED, START, 0, 1500), 51.461491, 1e-6);
    EXPECT_NEAR(terrain::detail_noise(7, {1, 0, 0}, 0, 0), -131.373589, 1e-6);
    EXPECT_EQ(terrain::detail_noise(SEED, START, 2501, 0), 0);
    EXPECT_EQ(terrain::detail_noise(SEED, START, 0, 2501), 0);
}

TEST(Terrain, FilterWeighsItsTaps) {
    EXPECT_NEAR(terrain::mitchell4(18, 0, 0, 0, 0), 1, 1e-12);
    EXPECT_NEAR(terrain::mitchell4(0, 18, 0, 0, 0), 16, 1e-12);
    EXPECT_NEAR(terrain::mitchell4(1, 2, 3, 4, 0.3), 2.3, 1e-12);
}

TEST(Terrain, IsContinuousAcrossTheSeamAndLevelledAtTheStart) {
    const Terrain ground = terrain::from_grid(START, bumpy_grid(64, 32), SEED, {.mola_lon = 0});
    EXPECT_NEAR(ground.height_at(at_degrees(180 - 1e-9, 20)), ground.height_at(at_degrees(-180 + 1e-9, 20)), 1e-3);
    EXPECT_NEAR(ground.height_at(START), terrain::detail_noise(SEED, START, 0, 0), 1e-6);
    EXPECT_EQ(ground.sample_grid_uv(99, 0.3, 0.6), ground.sample_grid_uv(ground.levels->size() - 1, 0.3, 0.6));
}

TEST(Terrain, HeightsAreTheSameWithCellsKeptOnTheWay) {
    const Terrain ground = terrain::from_grid(START, bumpy_grid(64, 32), SEED, {});
    NoiseCells kept;
    for (int step = 0; step < 200; ++step) {
        const DVec3 place = point_beside(START, 37.0 * step, -21.0 * step);
        EXPECT_EQ(ground.height_at(place, kept), ground.height_at(place)) << step;
    }
}

TEST(Terrain, AnswersOnAnyGridAndForAnyDirection) {
    struct Case {
        usize width, height, lods;
    };
    for (const Case c : {Case{1, 1, 0}, {1, 5, 0}, {5, 1, 0}, {3, 3, 0}, {9, 9, 1}, {17, 17, 1}, {18, 18, 2}}) {
        const Terrain ground = terrain::from_grid(START, bumpy_grid(c.width, c.height), SEED, {.slope_max = 45});
        EXPECT_EQ(ground.levels->size(), 1 + c.lods);
        for (const DVec3 dir : {DVec3{0, 1, 0}, {0, -1, 0}, {0, 0, -1}})
            EXPECT_TRUE(std::isfinite(ground.height_at(dir)));
        EXPECT_TRUE(std::isnan(ground.height_at({NAN, NAN, NAN})));
    }
    EXPECT_EQ(Terrain{.flat_height_m = 12}.height_at({0, 1, 0}), 12);
}

TEST(Terrain, ExaggeratesDetailAndTrendApart) {
    // A spike on the seam: two passes of a 3 x 3 box leave 9 / 81 of it in the middle and 6 / 81 beside it.
    const auto spike = grid_of(16, 12, [](usize x, usize y) { return x == 0 && y == 6 ? 81 : 0; });
    const Terrain ground = terrain::from_grid(START, spike, SEED, {.ve = 5, .ve_low = 2, .trend_km = 0});
    EXPECT_NEAR(ground.grid().heights[6 * 16], (81 - 9) * 5 + 9 * 2, 1e-3);
    EXPECT_NEAR(ground.grid().heights[6 * 16 + 15], -6 * 5 + 6 * 2, 1e-3);
}

TEST(Terrain, SlopeLimitWearsASpikeDownAndKeepsItsVolume) {
    const auto spike = grid_of(32, 16, [](usize x, usize y) { return x == 0 && y == 8 ? 100'000 : 0; });
    TerrainShaping shaping = UNSHAPED;
    shaping.slope_max = 1;
    const std::vector<f32> heights = terrain::from_grid(START, spike, SEED, shaping).grid().heights;
    const f64 step_m = exact::tan(radians(1.0)) * PI * PLANET_RADIUS_M / 16;
    f64 steepest_m = 0;
    for (usize i = 32; i < heights.size(); ++i)
        for (const usize beside : {i - 32, i - i % 32 + (i + 1) % 32})
            steepest_m = max<f64>(steepest_m, std::abs(heights[i] - heights[beside]));
    EXPECT_NEAR(steepest_m, step_m, 0.02 * step_m);
    f64 volume = 0;
    for (const f32 height : heights) volume += height;
    EXPECT_NEAR(volume, 100'000, 1);
}

TEST(Terrain, ReadsElevationBackFromRampColours) {
    for (const f32 metres : {-8000.0f, -3000.0f, 0.0f, 4500.0f, 15'000.0f})
        EXPECT_NEAR(relief_ramp::metres_of(relief_ramp::colour_of(metres)), metres, 1);
}

TEST(Terrain, ProbesNameThePlaceOfTheirHeightWhateverTheOffset) {
    const auto hill =
        grid_of(360, 180, [](usize x, usize y) { return max(0.0, 9000 - 2000 * exact::hypot(x - 40.0, y - 60.0)); });
    for (const f64 offset : {0.0, 0.5, 0.75}) {
        TerrainShaping shaping = UNSHAPED;
        shaping.mola_lon = offset;
        const Terrain ground = terrain::from_grid(START, hill, SEED, shaping);
        const TerrainProbe top = terrain::extreme_probes(ground).at(0);
        EXPECT_GT(ground.sample_grid(at_degrees(top.lon_deg, top.lat_deg)), 7000) << offset;
    }
    EXPECT_TRUE(terrain::extreme_probes(Terrain{}).empty());
}

TEST(SiteRelief, MeasuresAnIncline) {
    // Rises by 1 in 2 towards the south; the detail noise is a small part of that over 20 km.
    const f64 rise_per_row = 0.5 * PI * PLANET_RADIUS_M / 99;
    const auto incline = grid_of(8, 100, [&](usize, usize y) { return y * rise_per_row; });
    const Terrain ground = terrain::from_grid(START, incline, SEED, UNSHAPED);
    const SiteRelief site = terrain::site_relief(START * 3.0, 20'000, ground);
    EXPECT_NEAR(site.slope, 0.5, 0.05);
    EXPECT_NEAR(site.relief_m, 20'000, 624);
    const HeightSpan span = terrain::ring_height_span(START, 20'000, PLANET_RADIUS_M, ground);
    EXPECT_NEAR(span.lowest, -10'000, 312);
    EXPECT_NEAR(span.highest, 10'000, 312);
}

TEST(SiteRelief, IsLevelOnFlatGroundAndAtLeastAMetreWide) {
    const SiteRelief site = terrain::site_relief({0, 1, 0}, -3, Terrain{});
    EXPECT_EQ(site.relief_m, 0);
    EXPECT_EQ(site.slope, 0);
    EXPECT_DOUBLE_EQ(site.tolerance_m, 1.07);
}

} // namespace
} // namespace vantrel::test
