#pragma once

#include "base/result.h"
#include "base/types.h"

#include <span>
#include <vector>

namespace vantrel {

// Rows from top to bottom, the channels of a pixel side by side.
template <class Sample, usize CHANNELS>
struct Image {
    usize width = 0;
    usize height = 0;
    std::vector<Sample> samples;

    Image() = default;
    Image(usize columns, usize rows) : width(columns), height(rows), samples(columns * rows * CHANNELS) {}

    Sample* pixel(usize x, usize y) { return &samples[(y * width + x) * CHANNELS]; }
    const Sample* pixel(usize x, usize y) const { return &samples[(y * width + x) * CHANNELS]; }
};

using RgbImage = Image<u8, 3>;
using RgbaImage = Image<u8, 4>;
using Grey16Image = Image<u16, 1>;

namespace image {

// From PNG or JPEG, whichever the bytes are. A damaged or cut-off file is an error.
Result<RgbImage> decode_rgb(std::span<const u8> bytes);
Result<RgbaImage> decode_rgba(std::span<const u8> bytes);
// From PNG.
Result<Grey16Image> decode_grey16(std::span<const u8> bytes);

// An image that the format cannot hold, an empty one for instance, is an error.
Result<std::vector<u8>> encode_png(const RgbImage& image);
Result<std::vector<u8>> encode_png(const RgbaImage& image);
Result<std::vector<u8>> encode_png(const Grey16Image& image);
Result<std::vector<u8>> encode_jpeg(const RgbImage& image, int quality);

} // namespace image
} // namespace vantrel
