#include "scene/globe/relief_tiles.h"

#include "base/parallel.h"
#include "planet/texture.h"

namespace vantrel::globe {

gpu::Texture load_relief_tiles() {
    const auto texels = texture::embedded_asset("relief_tiles.rgba");
    if (!texels) fatal("relief_tiles.rgba missing");
    const u32 layers = u32(texels->size() / (4 * TILE_TEXELS * TILE_TEXELS));
    return gpu::make_mipmapped(
        {"globe-relief", gpu::Format::Rgba8, TILE_TEXELS, TILE_TEXELS, layers, gpu::Shape::Array}, *texels);
}

std::vector<u8> bake_noise(u64 seed) {
    const u32 salt = u32(seed ^ seed >> 32);
    std::vector<u8> texels(2 * TILE_TEXELS * TILE_TEXELS);
    parallel_each(TILE_TEXELS, [&](usize y) {
        for (usize x = 0; x < TILE_TEXELS; ++x) {
            const Vec2 place = warped(Vec2{f32(x), f32(y)} / f32(TILE_TEXELS), 9, 0.025f, salt);
            u8* const out = &texels[2 * (y * TILE_TEXELS + x)];
            out[0] = signed_byte(0.7f * rough_noise(place, 6, 4, 0.55f, salt + 7));
            out[1] = signed_byte(0.7f * rough_noise(place, 5, 4, 0.6f, salt + 8));
        }
    });
    return texels;
}

gpu::Texture make_noise_lut(std::span<const u8> texels) {
    return gpu::make_mipmapped({"globe-noise-lut", gpu::Format::Rg8, TILE_TEXELS, TILE_TEXELS}, texels);
}

} // namespace vantrel::globe
