#include "base/files.h"
#include "base/hash.h"
#include "places.h"
#include "planet/builtin_relief.h"
#include "planet/terrain_build.h"
#include "planet/terrain_probes.h"
#include "planet/texture.h"
#include "support/paths.h"

#include <gtest/gtest.h>

namespace vantrel::test {
namespace {

Terrain raw_elevation() { return {.levels = one_level(*terrain::load_elevation()), .lon_offset = 0.5}; }

template <class T>
u64 hash_of(const std::vector<T>& values) {
    return hash_bytes(0, {reinterpret_cast<const u8*>(values.data()), values.size() * sizeof(T)});
}

void expect_olympus_and_the_canyon(const Terrain& ground) {
    const auto probes = terrain::extreme_probes(ground);
    ASSERT_EQ(probes.size(), 3u);
    EXPECT_LT(distance_m(at_degrees(probes[0].lon_deg, probes[0].lat_deg), at_degrees(-133, 17)), 120'000);
    EXPECT_LT(distance_m(at_degrees(probes[1].lon_deg, probes[1].lat_deg), at_degrees(-58, -14)), 120'000);
}

// Saved games and network matches stand on this ground: changing these numbers breaks them all.
TEST(Mars, GroundIsTheSameToTheLastBit) {
    const Grey16Image image = *image::decode_grey16(*texture::load_asset("mars_dem.png"));
    EXPECT_EQ(image.width, 6144u);
    EXPECT_EQ(image.height, 3072u);
    EXPECT_EQ(hash_of(image.samples), 0x632cedae6e81beb2u);

    const auto ground = *terrain::builtin_relief({});
    std::vector<f64> heights;
    for (int i = 0; i <= 10'000; ++i)
        heights.push_back(ground->height_at(from_lon_lat(i * GOLDEN_ANGLE, (i / 1e4 - 0.5) * PI)));
    EXPECT_EQ(hash_of(heights), 0xa98ae006712cc71au);
}

TEST(Mars, BothReliefImagesPutTheLandmarksInPlace) {
    expect_olympus_and_the_canyon(**terrain::builtin_relief({}));
    const RgbImage ramp = *image::decode_rgb(*texture::load_asset("mars_mola.png"));
    expect_olympus_and_the_canyon(terrain::from_color_relief(START, ramp, SEED, {}));
}

TEST(Mars, SyrtisIsDarkerThanTharsis) {
    const RgbImage map = *image::decode_rgb(*texture::load_asset("mars_color.jpg"));
    ASSERT_EQ(map.width, 2 * map.height);
    const auto red = [&](f64 lon, f64 lat) {
        return *map.pixel(usize((lon + 180) / 360 * f64(map.width)), usize((90 - lat) / 180 * f64(map.height)));
    };
    EXPECT_LT(red(69.5, 8.4), 0.65 * red(-110.5, 8.4));
}

TEST(Mars, ElevationHasNoStepAtThePolesOrTheMeridians) {
    const Terrain raw = raw_elevation();
    for (const f64 lat : {-90.0, 90.0})
        for (f64 lon = 0; lon < 360; lon += 15)
            EXPECT_NEAR(raw.sample_grid(at_degrees(lon, lat * 0.99999)), raw.sample_grid(at_degrees(0, lat)), 0.1)
                << lat;

    const auto roughness = [&](f64 lon) {
        f64 sum = 0;
        for (f64 lat = -89; lat < 89; lat += 0.1)
            sum +=
                std::abs(raw.sample_grid(at_degrees(lon + 0.03, lat)) - raw.sample_grid(at_degrees(lon - 0.03, lat)));
        return sum;
    };
    for (const f64 seam : {0.0, 180.0})
        EXPECT_LT(roughness(seam), 0.6 * (roughness(seam - 0.12) + roughness(seam + 0.12)));
}

TEST(Mars, AddedReliefLeavesTheStartLevelEnoughToBuildOn) {
    const Grey16Image table = *image::decode_grey16(*files::read(source_dir() / "assets/sources/elevation.png"));
    const Terrain measured{.levels =
                               one_level({{table.samples.begin(), table.samples.end()}, table.width, table.height})};
    const Terrain raw = raw_elevation();
    const auto added_m = [&](f64 east_m, f64 north_m) {
        const auto [east, north] = tangent_basis(START);
        const DVec3 dir = offset_on_sphere(START, east, north, angle_of_metres(east_m), angle_of_metres(north_m));
        const auto [u, v] = measured.grid_point(dir);
        return raw.sample_grid(dir) - measured.sample_grid_uv(0, u, (v * 360 - 0.5) / 359);
    };
    f64 steepest = 0;
    for (f64 x = -30'000; x <= 30'000; x += 1000)
        for (f64 y = -30'000; y <= 30'000; y += 1000)
            steepest =
                max(steepest, exact::hypot(added_m(x + 1, y) - added_m(x, y), added_m(x, y + 1) - added_m(x, y)));
    EXPECT_LT(steepest, 0.01);
}

} // namespace
} // namespace vantrel::test
