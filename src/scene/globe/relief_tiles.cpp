#include "scene/globe/relief_tiles.h"

#include "base/parallel.h"
#include "planet/texture.h"

namespace vantrel::globe {
namespace {

gpu::Texture load_layers(gpu::TextureDesc desc, std::string_view asset, u32 texel_bytes) {
    const auto texels = texture::embedded_asset(asset);
    if (!texels) fatal(std::string(asset) + " missing");
    desc.height = desc.width;
    desc.depth = u32(texels->size() / (texel_bytes * desc.width * desc.width));
    desc.shape = gpu::Shape::Array;
    return gpu::make_mipmapped(desc, *texels);
}

} // namespace

gpu::Texture load_relief_tiles() {
    return load_layers({"globe-relief", gpu::Format::Rgba8, TILE_TEXELS}, "relief_tiles.rgba", 4);
}

gpu::Texture load_relief_heights() {
    return load_layers({"globe-heights", gpu::Format::R8, TILE_TEXELS / 2}, "relief_heights.r", 1);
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
