#pragma once

#include "gpu/device.h"

#include <span>
#include <vector>

namespace vantrel::gpu {

enum class Format : u8 { R8, Rg8, Rgba8, Rgba8Srgb, Depth32 };
enum class Shape : u8 { Flat, Array, Volume };

struct TextureDesc {
    std::string_view label;
    Format format = Format::Rgba8;
    u32 width = 1, height = 1;
    u32 depth = 1; // layers of an array, slices of a volume
    Shape shape = Shape::Flat;
    bool mipmapped = false; // every level down to one texel
    u32 samples = 1;
};

struct Texture {
    Handle handle;
    TextureDesc desc;
};

Texture make_texture(const TextureDesc& desc);

// One whole level with all its layers or slices, rows from the top, tightly packed.
void write_level(Texture& texture, u32 level, std::span<const u8> texels);
void generate_mipmaps(Texture& texture);
// From the texels of level 0.
Texture make_mipmapped(TextureDesc desc, std::span<const u8> texels);

// Level 0 of one layer; waits for the GPU. Depths come as f32.
std::vector<u8> read_back(const Texture& texture, u32 layer = 0);

struct SamplerDesc {
    bool repeat_u = false, repeat_v = false; // v also stands for the third axis
    bool smooth = true;
    f32 anisotropy = 1;
    bool compare_depth = false; // less or equal
};

struct Sampler {
    Handle handle;
};

Sampler make_sampler(const SamplerDesc& desc = {});

} // namespace vantrel::gpu
