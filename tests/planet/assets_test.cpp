#include "base/files.h"
#include "planet/asset_container.h"
#include "planet/image.h"
#include "planet/texture.h"
#include "support/paths.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace vantrel::test {
namespace {

const std::vector<u8> FIRST{1, 2, 3}, SECOND{4, 5};

std::vector<u8> small_container() { return AssetIndex{{{"a", FIRST}, {"music/ё", SECOND}}}.to_container(); }

RgbImage gradient() {
    RgbImage image(40, 24);
    for (usize i = 0; i < image.samples.size(); ++i) image.samples[i] = static_cast<u8>(i / 120 * 4 + i % 3 * 60);
    return image;
}

TEST(AssetContainer, HasItsLayoutAndFindsNamesExactly) {
    const std::vector<u8> bytes = small_container();
    EXPECT_EQ(std::string(bytes.begin(), bytes.begin() + 20), std::string("VNLASST1\1\0\0\0\2\0\0\0\1\0a\x3d", 20));
    const auto index = AssetIndex::parse(bytes);
    ASSERT_TRUE(index);
    EXPECT_TRUE(std::ranges::equal(index->find("music/ё").value(), SECOND));
    EXPECT_FALSE(index->find("A"));
    EXPECT_FALSE(index->find("music\\ё"));
}

TEST(AssetContainer, RefusesDamage) {
    const std::vector<u8> whole = small_container();
    for (usize size = 0; size < whole.size(); ++size)
        EXPECT_FALSE(AssetIndex::parse(std::vector<u8>(whole.begin(), whole.begin() + size))) << size;
    // Magic, version, count, name length, name, and the top bytes of offset and size.
    for (const usize at : {0, 8, 15, 17, 18, 26, 34}) {
        std::vector<u8> bytes = whole;
        bytes[at] = 0xff;
        EXPECT_FALSE(AssetIndex::parse(bytes)) << at;
    }
}

TEST(Assets, ComeFromTheProgramFirstAndThenFromTheDisk) {
    const TempDir folder;
    const auto before = std::filesystem::current_path();
    std::filesystem::create_directory(folder.path / "assets");
    for (const char* name : {"window_icon_64.png", "extra.bin"})
        ASSERT_TRUE(files::write(folder.path / "assets" / name, FIRST));
    std::filesystem::current_path(folder.path);
    const auto icon = texture::load_asset("window_icon_64.png");
    const auto extra = texture::load_asset("extra.bin");
    const auto missing = texture::load_asset("missing.bin");
    std::filesystem::current_path(before);

    EXPECT_EQ(image::decode_rgba(*icon)->width, 64u);
    EXPECT_EQ(*extra, FIRST);
    ASSERT_FALSE(missing);
    EXPECT_TRUE(missing.error().message.starts_with("asset 'missing.bin' not found (looked in [\"assets"));
    EXPECT_EQ(std::ranges::count(missing.error().message, '"'), 8);
}

TEST(Images, SurviveEncodingAndChangeFormatOnRequest) {
    const RgbImage source = gradient();
    const std::vector<u8> png = *image::encode_png(source);
    EXPECT_EQ(image::decode_rgb(png)->samples, source.samples);
    for (const auto& bytes : {png, *image::encode_jpeg(source, 95)}) {
        const RgbaImage decoded = *image::decode_rgba(bytes);
        for (usize c = 0; c < 3; ++c) EXPECT_NEAR(decoded.pixel(7, 9)[c], source.pixel(7, 9)[c], 3);
        EXPECT_EQ(decoded.pixel(7, 9)[3], 255);
    }

    Grey16Image grey(2, 1);
    grey.samples = {0x1234, 0xff00};
    EXPECT_EQ(image::decode_grey16(*image::encode_png(grey))->samples, grey.samples);
    EXPECT_EQ(image::decode_rgb(*image::encode_png(grey))->samples[2], 0x12);
    EXPECT_EQ(image::decode_grey16(png)->samples.size(), source.width * source.height);
}

TEST(Images, BrokenOnesAreErrors) {
    for (const auto& whole : {*image::encode_png(gradient()), *image::encode_jpeg(gradient(), 95)})
        for (usize size = 0; size < whole.size(); ++size)
            EXPECT_FALSE(image::decode_rgba({whole.data(), size})) << size;
    EXPECT_FALSE(image::encode_png(RgbImage{}));
    EXPECT_FALSE(image::encode_jpeg(RgbImage{}, 95));

    std::vector<u8> huge = *image::encode_jpeg(gradient(), 95);
    const u8 frame_marker[] = {0xff, 0xc0};
    std::fill_n(std::ranges::search(huge, frame_marker).begin() + 5, 4, u8{0xf0}); // 61,680 pixels each way
    EXPECT_EQ(image::decode_rgba(huge).error().causes, "the image is too large");
}

} // namespace
} // namespace vantrel::test
