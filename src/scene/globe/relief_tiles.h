#pragma once

#include "gpu/texture.h"
#include "scene/globe/tile_noise.h"

// The patterns that stand in for all that is smaller than the planet's maps know.
namespace vantrel::globe {

enum class ReliefTile : u8 { Gravel, Soil, Plain, Upland, RockFace };

// Made once, by gen. One layer for each ReliefTile. Red and green: the slope along its axes. Blue: tone, from bare rock
// to bright dust. Alpha: the slope of wind ripples, which run across its first axis.
gpu::Texture load_relief_tiles();
// The same relief as heights, in half as many texels a side.
gpu::Texture load_relief_heights();

// Patches that differ from world to world. Red: how sandy the ground is. Green: its hue.
std::vector<u8> bake_noise(u64 seed);
gpu::Texture make_noise_lut(std::span<const u8> texels);

} // namespace vantrel::globe
