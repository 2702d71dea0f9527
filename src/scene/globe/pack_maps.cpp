#include "scene/globe/pack_maps.h"

#include "base/sphere.h"
#include "planet/pack/pack_format.h"
#include "scene/globe/planet_maps.h"

namespace vantrel::globe {
namespace {

using pack_format::PAGE_SIDE;
using planet_lod::WINDOW_SIDE;

// As in pack.glsl. Each cell shows a patch and its three mirror images.
constexpr f64 CELL_ROWS = 4169, CELL_COLUMNS = 2 * CELL_ROWS;
constexpr f64 MICRO_FULL_M = 150, MICRO_GONE_M = 8000; // altitudes

void write_levels(gpu::Texture& texture, const MipChain& levels) {
    for (u32 level = 0; level < levels.size(); ++level) gpu::write_level(texture, level, levels[level]);
}

} // namespace

void PackMaps::set_colours(RgbaImage map) { colours_ = make_colour_map("mars-pack-surface", std::move(map)); }

void PackMaps::upload_micro_atlas(const MipChain& patches) {
    micro_atlas_ = gpu::make_texture({"globe-micro-atlas", gpu::Format::R8, PAGE_SIDE, PAGE_SIDE,
                                      pack_format::BIOMES * pack_format::PATCHES_PER_BIOME, gpu::Shape::Array, true});
    write_levels(*micro_atlas_, patches);
}

void PackMaps::set_window(const DetailWindowImage& image) {
    if (!window_)
        window_ = gpu::make_texture(
            {"globe-detail-window", gpu::Format::Rgba8Srgb, WINDOW_SIDE, WINDOW_SIDE, 1, gpu::Shape::Flat, true});
    write_levels(*window_, image.levels);
    placement_ = image.placement;
}

PackBlock PackMaps::block(DVec3 eye, f64 altitude_m, u32 colour_rows) const {
    if (!window_) return {};
    const WindowPlacement& at = placement_;
    const DVec3 up = normalize(eye);
    const f64 column = (longitude_of(up) / TAU + 0.5) * CELL_COLUMNS, row = (0.5 - latitude_of(up) / PI) * CELL_ROWS;
    const f32 window_level = std::log2(WINDOW_SIDE / (at.v_span * f32(colour_rows)));
    return {.window = {at.u_west, at.v_north, 1 / at.u_span, 1 / at.v_span},
            .eye_cell = {f32(std::floor(column)), f32(std::floor(row)), f32(wrap(column, 1.0)), f32(wrap(row, 1.0))},
            // A window left over from far out would blur the colour map.
            .window_weight = clamp(1 + window_level, 0.0f, 1.0f),
            .micro_weight = micro_atlas_ ? f32(1 - smoothstep(MICRO_FULL_M, MICRO_GONE_M, altitude_m)) : 0,
            .window_level = window_level,
            .micro_level = f32(std::log2(2 * PAGE_SIDE * CELL_ROWS / colour_rows))};
}

void PackMaps::bind(gpu::Pass& pass) const {
    if (window_) gpu::bind(pass, 5, *window_, sampler_);
    if (micro_atlas_) gpu::bind(pass, 6, *micro_atlas_, sampler_);
}

} // namespace vantrel::globe
