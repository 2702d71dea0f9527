#pragma once

#include "base/types.h"

#include <array>
#include <compare>
#include <string_view>

// A planet map pack is a folder of maps of Mars, cut into pages of 512 x 512 texels on the six faces of a cube. Each
// level has twice the texels of the one before along an edge; the finer ones may cover only parts of the planet.
// For a pack named S it holds, all little-endian:
//   S.manifest.json  "pack_version" 1, "page_size" 512, "height_quantization" {"min_m", "max_m"}
//   S.index          "VMPKIDX1", 4 spare bytes, u32 count; then records of 40 bytes: u8 face, layer, lod, codec;
//                    u32 x, y; u64 offset; u32 stored_len, raw_len, crc32; 8 spare bytes
//   S_LAYER.pak      "VMPK1PAK", 4 spare bytes, u8 layer, 3 spare bytes; then the stored pages
namespace vantrel {

enum class PackLayer : u8 {
    Color,  // R, G, B
    Luma,   // scales the colour
    Height, // u16, from min_m to max_m
    Masks,  // slope, roughness, geological unit, ice probability
    Micro,  // patches of fine relief; not on the cube: the face is the biome and x the patch
};

enum class PageCodec : u8 { Stored, Zstd };

struct MarsTileKey {
    u8 face = 0;
    PackLayer layer = PackLayer::Color;
    u8 lod = 0;
    u32 x = 0, y = 0;

    auto operator<=>(const MarsTileKey&) const = default;
};

struct PackIndexEntry {
    u64 offset = 0; // in the layer's file
    u32 stored_len = 0, raw_len = 0;
    u32 crc32 = 0; // of the decoded page
    PageCodec codec = PageCodec::Stored;
};

namespace pack_format {

inline constexpr u32 VERSION = 1;
inline constexpr u32 PAGE_SIDE = 512;
inline constexpr u8 FACES = 6;
inline constexpr u8 FINEST_LOD = 22; // beyond it the texels of an edge no longer fit 32 bits
inline constexpr u8 BIOMES = 3, PATCHES_PER_BIOME = 6;

inline constexpr std::string_view MANIFEST_SUFFIX = ".manifest.json";
inline constexpr std::string_view INDEX_MAGIC = "VMPKIDX1", PAK_MAGIC = "VMPK1PAK";
inline constexpr usize HEADER_BYTES = 16, RECORD_BYTES = 40;

struct Layer {
    std::string_view name, file_part;
    usize texel_bytes = 1;
};

// By PackLayer.
inline constexpr std::array<Layer, 5> LAYERS{{{"Color", "color", 3},
                                              {"Luma", "luma", 1},
                                              {"Height", "height", 2},
                                              {"Masks", "masks", 4},
                                              {"Micro", "micro", 1}}};

constexpr usize page_bytes(PackLayer layer) { return LAYERS[usize(layer)].texel_bytes * PAGE_SIDE * PAGE_SIDE; }

} // namespace pack_format
} // namespace vantrel
