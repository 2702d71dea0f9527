#include "scene/globe/planet_maps.h"

#include "base/parallel.h"
#include "base/sphere.h"
#include "planet/image.h"
#include "planet/terrain.h"
#include "planet/texture.h"

namespace vantrel::globe {
namespace {

constexpr f32 SLOPE_KNEE = 0.3f; // as in ground.glsl

// Gentle slopes get the finest steps.
u8 slope_code(f32 slope) { return u8(127.5f + 127 * slope / (std::abs(slope) + SLOPE_KNEE)); }

void slope_row(const TerrainGrid& grid, usize y, u8* out) {
    const usize width = grid.width, last_row = grid.height - 1;
    const f64 row_angle = PI / f64(max<usize>(last_row, 1));
    const f64 shrink = max(std::sin(f64(y) * row_angle), 0.002);
    // Toward the poles the columns crowd, so the neighbours are taken from further off.
    const usize stride = min(usize(1 / shrink + 0.5), width / 4 + 1);
    const f32 per_east = f32(f64(width) / (2 * f64(stride) * shrink * TAU * PLANET_RADIUS_M));
    const f32 per_north = f32(1 / (2 * row_angle * PLANET_RADIUS_M));
    const auto row = [&](usize index) { return &grid.heights[min(index, last_row) * width]; };
    const f32 *north = row(max<usize>(y, 1) - 1), *here = row(y), *south = row(y + 1);
    for (usize x = 0; x < width; ++x) {
        const usize east = x + stride - (x + stride < width ? 0 : width), west = x - stride + (x < stride ? width : 0);
        *out++ = slope_code((here[east] - here[west]) * per_east);
        *out++ = slope_code((north[x] - south[x]) * per_north);
    }
}

// All texels of the outermost rows meet in the pole, and would show there as a star.
void blend_poles(RgbaImage& map) {
    const usize rows = min<usize>(6, map.height / 2);
    for (usize step = 0; step < rows; ++step)
        for (const usize y : {step, map.height - 1 - step})
            for (usize channel = 0; channel < 3; ++channel) {
                f32 mean = 0;
                for (usize x = 0; x < map.width; ++x) mean += f32(map.pixel(x, y)[channel]) / f32(map.width);
                for (usize x = 0; x < map.width; ++x) {
                    u8& value = map.pixel(x, y)[channel];
                    value = u8(mix(mean, f32(value), f32(step) / f32(rows)) + 0.5f);
                }
            }
}

} // namespace

RgbaImage read_colours() {
    const auto bytes = texture::load_asset("mars_color.jpg");
    if (!bytes) fatal("mars_color.jpg missing: " + bytes.error().message);
    auto picture = image::decode_rgba(*bytes);
    if (!picture) fatal("mars texture: " + picture.error().message);
    return std::move(*picture);
}

gpu::Texture make_colour_map(std::string_view label, RgbaImage picture) {
    blend_poles(picture);
    return gpu::make_mipmapped({label, gpu::Format::Rgba8Srgb, u32(picture.width), u32(picture.height)},
                               picture.samples);
}

gpu::Texture make_slope_map(const TerrainGrid& grid) {
    const usize size = 2 * grid.heights.size();
    const auto texels = std::make_unique_for_overwrite<u8[]>(size);
    parallel_each(grid.height, [&](usize y) { slope_row(grid, y, &texels[2 * y * grid.width]); });
    return gpu::make_mipmapped({"globe-slopes", gpu::Format::Rg8, u32(grid.width), u32(grid.height)},
                               {texels.get(), size});
}

} // namespace vantrel::globe
