#include "base/sphere.h"
#include "packs.h"
#include "planet/deposit.h"
#include "planet/pack/detail_window.h"

#include <gtest/gtest.h>

namespace vantrel::test {
namespace {

using Pixel = std::array<int, 4>;

Pixel pixel_at(const std::vector<u8>& rgba, usize width, usize column, usize row) {
    const u8* pixel = &rgba[4 * (row * width + column)];
    return {pixel[0], pixel[1], pixel[2], pixel[3]};
}

DVec3 place(f64 lon_deg, f64 lat_deg) { return from_lon_lat(radians(lon_deg), radians(lat_deg)); }

TEST(Cube, GivesEachDirectionItsPageAndTexel) {
    using Pos = std::tuple<int, u32, u32, f64, f64>;
    const std::tuple<DVec3, u8, Pos> cases[] = {
        {{1, 1, 1}, 0, {0, 0, 0, 0, 0}},          {{0, 1, 1}, 0, {2, 0, 0, 255.5, 511}},
        {{0, 0, -1}, 0, {5, 0, 0, 255.5, 255.5}}, {{1, 0, 0}, 1, {0, 0, 0, 511.5, 511.5}},
        {{1, 0, 1}, 0, {0, 0, 0, 0, 255.5}},      {{4, 1, 2}, 0, {0, 0, 0, 127.5, 191.5}},
        {{-4, 1, 2}, 0, {1, 0, 0, 383.5, 191.5}}, {{1, 4, 2}, 0, {2, 0, 0, 319.5, 383.5}},
        {{1, -4, 2}, 0, {3, 0, 0, 319.5, 127.5}}, {{1, 2, 4}, 2, {4, 2, 0, 255.5, 511.5}},
        {{1, 2, -4}, 0, {5, 0, 0, 191.5, 127.5}}, {{1, -1, -1}, 22, {0, 4194303, 4194303, 511, 511}}};
    for (const auto& [dir, lod, expected] : cases) {
        const TilePos pos = mars_layers::tile_for_dir(dir, lod);
        EXPECT_EQ(Pos(pos.face, pos.x, pos.y, pos.tx, pos.ty), expected) << dir.x << " " << dir.y << " " << dir.z;
    }
}

TEST(LayerSampler, BlendsHeightsAndTakesTheNearestMasksOfTheFinestPageThereIs) {
    std::vector<u8> peak = plain({0, 0}), masks = plain({0, 0, 0, 0});
    peak[2 * (255 * 512 + 256)] = peak[2 * (255 * 512 + 256) + 1] = 255;
    std::ranges::copy(std::array<u8, 4>{51, 102, 5, 255}, &masks[4 * (256 * 512 + 256)]);
    const HandMade folder({gen::store_page({0, Height}, peak), gen::store_page({4, Height}, plain({255, 255})),
                           gen::store_page({4, Height, 3, 7, 0}, plain({0, 128})), gen::store_page({0, Masks}, masks),
                           gen::store_page({0, Luma}, plain({51}))});
    const auto pack = folder.open();
    PageCache cache(MIB);
    LayerSampler sampler(*pack, cache);
    EXPECT_FLOAT_EQ(*sampler.height_m({512, 1, -1}, 7), 22'000);
    EXPECT_FLOAT_EQ(*sampler.height_m({512, -1, -1}, 7), -11'000);
    EXPECT_NEAR(*sampler.height_m({0.9, 0.9, 1}, 7), 5500.25, 0.01);
    EXPECT_FLOAT_EQ(*sampler.height_m({0.9, 0.9, 1}, 2), 22'000);
    EXPECT_FLOAT_EQ(*sampler.height_m({0.7, 0.9, 1}, 7), 22'000);

    const MapSampleValues middle = *sampler.sample({1, 0, 0}, 0);
    EXPECT_FLOAT_EQ(middle.height_m, -2750);
    EXPECT_FLOAT_EQ(middle.luma, 0.2f);
    EXPECT_FLOAT_EQ(middle.masks.buildability(), 0.54f);
    EXPECT_EQ(mars_layers::geology_unit_name(middle.masks.material_id), "вулканический, гесперийский");
    EXPECT_EQ(mars_layers::geology_unit_name(22), "нет данных");

    const auto classifier = mars_layers::pack_surface_classifier(pack);
    EXPECT_EQ(classifier->classify({1, 0, 0}).ice_probability, 1);
    EXPECT_EQ(classifier->classify({0, 1, 0}).buildability, 1) << "neutral without a page";
}

TEST(LayerSampler, FindsTheOneFaceThatDoesNotFit) {
    Pages pages;
    add_cube(pages, Height, {0, 0});
    EXPECT_EQ(*mars_layers::height_seam_max(*HandMade(pages).open()), 0);
    pages.push_back(gen::store_page({3, Height}, plain({255, 255})));
    EXPECT_FLOAT_EQ(*mars_layers::height_seam_max(*HandMade(pages).open()), 33'000);
}

TEST(ColourBake, ScalesColourByLumaAndFailsAsAWhole) {
    Pages pages;
    add_cube(pages, Luma, {128});
    pages.push_back(gen::store_page({0, Luma}, plain({255})));
    add_cube(pages, Color, {200, 100, 50});
    const RgbaImage map = *mars_layers::bake_color_map(*HandMade(pages).open(), 100);
    ASSERT_EQ(map.width, 2048u);
    EXPECT_EQ(pixel_at(map.samples, 2048, 512, 512), (Pixel{200, 100, 50, 255}));
    EXPECT_EQ(pixel_at(map.samples, 2048, 1536, 512), (Pixel{255, 145, 72, 255})) << "90° E";
    pages.pop_back();
    EXPECT_EQ(failure_of(mars_layers::bake_color_map(*HandMade(pages).open(), 8192)),
              "MarsPack: страницы color/luma не читаются (битый пак?)");
}

TEST(MicroAtlas, NeedsAllItsPatchesAndKeepsThemApart) {
    Pages pages;
    for (u8 i = 0; i < 18; ++i) pages.push_back(gen::store_page({u8(i / 6), Micro, 0, i % 6u}, plain({i})));
    std::vector<u8> stripes = plain({0, 255});
    stripes.resize(512 * 512);
    pages[0] = gen::store_page({0, Micro}, stripes);
    const MipChain atlas = *planet_lod::micro_atlas(*HandMade(pages).open());
    ASSERT_EQ(atlas.size(), 10u);
    EXPECT_EQ(atlas[9], (std::vector<u8>{128, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17}));
    pages[17] = gen::store_page(pages[17].key, {1});
    EXPECT_FALSE(planet_lod::micro_atlas(*HandMade(pages).open()));
}

// On face 5, level 3 is red west of 180° and green east of it, north of the equator alone.
Pages sharp_at_the_date_line() {
    return {gen::store_page({5, Color, 3, 3, 3}, plain({200, 0, 0})),
            gen::store_page({5, Color, 3, 4, 3}, plain({0, 200, 0})), gen::store_page({5, Masks}, plain({0, 0, 8, 0}))};
}

TEST(DetailWindow, WrapsRoundTheDateLineAtThePacksFinestScale) {
    const HandMade folder(sharp_at_the_date_line());
    PageCache cache(16 * MIB);
    const auto [levels, at] = planet_lod::build_detail_window(*folder.open(), cache, place(179, 0), 1);
    EXPECT_NEAR(at.metres_per_pixel, 1299.857, 0.001);
    EXPECT_NEAR(at.u_west, 359 / 360.0 - 1 / 16.0, 1e-6);
    ASSERT_EQ(levels.size(), 12u);
    EXPECT_EQ(pixel_at(levels[0], 2048, 1060, 1000), (Pixel{200, 0, 0, 128}));
    EXPECT_EQ(pixel_at(levels[0], 2048, 1080, 1000), (Pixel{0, 200, 0, 128}));
    EXPECT_EQ(pixel_at(levels[1], 1024, 540, 600), (Pixel{120, 90, 70, 128}));
}

TEST(DetailWindow, IsBuiltOnceForAStillCameraAndAgainWhenItHasLeft) {
    const HandMade folder(sharp_at_the_date_line());
    const auto pack = folder.open();
    pack->count_main_thread_reads();
    DetailWindow window(pack);
    f64 now_s = 0;
    const auto builds = [&](DVec3 focus, f64 metres_per_pixel, int tenths) {
        int count = 0;
        for (; tenths > 0; --tenths, now_s += 0.11) {
            window.poll(focus, metres_per_pixel, now_s);
            count += window.is_busy();
            for (; window.is_busy(); std::this_thread::sleep_for(std::chrono::milliseconds(2)))
                window.poll(focus, metres_per_pixel, now_s);
        }
        return count;
    };
    EXPECT_EQ(builds(place(180, 81), 1, 20), 0);
    EXPECT_EQ(builds(place(180, 10), 1, 50), 1) << "from 50 m";
    EXPECT_EQ(builds(place(90, 10), 1, 3) + builds(place(180, 10), 1, 9), 0) << "back in time";
    EXPECT_EQ(builds(place(180, 10), 2331, 50), 1) << "from 2,000 km";
    EXPECT_EQ(builds(place(180, 75), 1, 50), 1);
    EXPECT_EQ(builds(place(120, 75), 1, 50), 1) << "a third of the window's width further";
    EXPECT_EQ(pack->main_thread_reads(), 0u);

    DetailWindow left_during_a_build(pack);
    left_during_a_build.poll(place(0, 0), 1, 0);
    EXPECT_TRUE(left_during_a_build.is_busy());
}

} // namespace
} // namespace vantrel::test
