#pragma once

#include "base/result.h"
#include "planet/image.h"
#include "planet/terrain.h"
#include "planet/world_params.h"

#include <stop_token>

// From the cube of a pack to maps by longitude and latitude.
namespace vantrel {

class MarsPack;
class PageCache;

// Each level is half as wide and half as high as the one before, down to a width of one texel.
using MipChain = std::vector<std::vector<u8>>;

// Where a detail window lies: u is the fraction of a turn east of 180° W, v of the way from pole to pole.
struct WindowPlacement {
    DVec3 center;
    f64 metres_per_pixel = 1;
    f32 u_west = 0, v_north = 0, u_span = 1, v_span = 1;
};

// RGBA in sRGB. Alpha is the biome of the micro-relief: 0, 128 or 255.
struct DetailWindowImage {
    MipChain levels;
    WindowPlacement placement;
};

namespace terrain {

// Heights and deposits by the pack. One page of heights that cannot be read fails the whole.
Result<Terrain> from_pack(DVec3 spawn_dir, const std::shared_ptr<const MarsPack>& pack, u64 seed,
                          TerrainShaping shaping);

} // namespace terrain

namespace mars_layers {

bool has_colours(const MarsPack& pack);

// The whole planet, no wider than the pack is sharp, and at least 2048 texels. Once stopped, it soon fails.
Result<RgbaImage> bake_color_map(const MarsPack& pack, u32 wanted_width, std::stop_token stop = {});

} // namespace mars_layers

namespace planet_lod {

inline constexpr u32 WINDOW_SIDE = 2048;

MipChain mip_chain(std::vector<u8> texels, usize width, usize channels);

// The 18 patches, one below the other in every level; none unless all are whole.
std::optional<MipChain> micro_atlas(const MarsPack& pack);

// No window has fewer metres to a pixel.
f64 finest_scale(const MarsPack& pack);

// A degree of longitude against one of latitude, as a window reckons it.
f64 east_west_share(DVec3 center);

// On threads of its own, of low priority: in the common pool it would take the helpers of the tick. What cannot be read
// is painted a plain brown. Once stopped, it soon returns an image without levels.
DetailWindowImage build_detail_window(const MarsPack& pack, PageCache& cache, DVec3 center, f64 metres_per_pixel,
                                      std::stop_token stop = {});

} // namespace planet_lod
} // namespace vantrel
