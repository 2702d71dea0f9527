#include "planet/pack/bakes.h"

#include "base/parallel.h"
#include "base/sphere.h"
#include "planet/pack/layer_sampler.h"
#include "planet/terrain_build.h"
#include "platform/platform.h"

#include <bit>

namespace vantrel {
namespace {

using namespace pack_format;
using enum PackLayer;
using planet_lod::WINDOW_SIDE;

constexpr u32 LEAST_MAP_WIDTH = 4 * PAGE_SIDE;
constexpr usize ROWS_PER_TASK = 16;

// The directions of a map's texels, with the sines worked out once for each row and column.
struct Graticule {
    Graticule(usize width, usize height, f64 u_west = 0, f64 v_north = 0, f64 u_span = 1, f64 v_span = 1) {
        for (usize column = 0; column < width; ++column)
            columns.push_back(
                exact::sin_cos((wrap((f64(column) + 0.5) * u_span / f64(width) + u_west, 1.0) - 0.5) * TAU));
        for (usize row = 0; row < height; ++row)
            rows.push_back(exact::sin_cos(((f64(row) + 0.5) * v_span / f64(height) + v_north) * PI));
    }

    DVec3 at(usize column, usize row) const {
        return {columns[column].sin * rows[row].sin, rows[row].cos, columns[column].cos * rows[row].sin};
    }

    std::vector<exact::SinCos<f64>> columns, rows;
};

// Calls fill(sampler, direction, index) for each texel of a map of the whole planet, until one gives false.
template <class Fill>
bool fill_planet_map(const MarsPack& pack, usize cache_bytes, usize width, const Fill& fill) {
    const Graticule graticule(width, width / 2);
    PageCache cache(cache_bytes);
    std::atomic<bool> whole = true;
    parallel_for(width / 2, ROWS_PER_TASK, [&](usize begin, usize end) {
        LayerSampler sampler(pack, cache);
        for (usize row = begin; row < end && whole; ++row)
            for (usize column = 0; column < width; ++column)
                if (!fill(sampler, graticule.at(column, row), row * width + column)) return void(whole = false);
    });
    return whole;
}

u8 finest_picture_lod(const MarsPack& pack) { return max(pack.max_lod(Color), pack.max_lod(Luma)); }

void paint(u8* pixel, const u8* colour, u8 luma, u8 alpha) {
    const f32 factor = f32(luma) / 255 * 0.9f + 0.55f;
    for (usize channel = 0; channel < 3; ++channel) pixel[channel] = u8(min(i32(f32(colour[channel]) * factor), 255));
    pixel[3] = alpha;
}

u8 biome_alpha(u8 unit, bool near_pole) {
    // By type of geological unit: impact, volcanic, highland, lowland, transitional, polar, mantle.
    constexpr u8 OF_TYPE[] = {128, 0, 128, 0, 0, 255, 128};
    if (near_pole) return 255;
    return unit >= 1 && unit <= 21 ? OF_TYPE[(unit - 1) / 3] : 0;
}

void paint_window_row(LayerSampler& sampler, const Graticule& graticule, usize row, u8 lod, u8* pixel,
                      const std::stop_token& stop) {
    constexpr u8 PLAIN_COLOUR[] = {120, 90, 70}, PLAIN_LUMA = 128, MASKS_LOD = 2;
    constexpr usize COLUMNS_PER_BIOME = 8;
    const bool near_pole = std::abs(graticule.rows[row].cos) > exact::sin(radians(75.0));
    u8 alpha = 0;
    for (usize column = 0; column < WINDOW_SIDE; ++column, pixel += 4) {
        const DVec3 dir = graticule.at(column, row);
        if (column % COLUMNS_PER_BIOME == 0) {
            if (stop.stop_requested()) return; // each texel may be a page from a slow disk
            const u8* masks = sampler.nearest_texel(Masks, dir, MASKS_LOD);
            alpha = biome_alpha(masks ? masks[2] : 0, near_pole);
        }
        const u8 *colour = sampler.nearest_texel(Color, dir, lod), *luma = sampler.nearest_texel(Luma, dir, lod);
        paint(pixel, colour ? colour : PLAIN_COLOUR, luma ? *luma : PLAIN_LUMA, alpha);
    }
}

} // namespace

Result<Terrain> terrain::from_pack(DVec3 spawn_dir, const std::shared_ptr<const MarsPack>& pack, u64 seed,
                                   TerrainShaping shaping) {
    const u8 lod = min<u8>(pack->max_lod(Height), 2);
    const usize width = LEAST_MAP_WIDTH << lod;
    TerrainGrid grid{std::vector<f32>(width * width / 2), width, width / 2};
    const bool whole = fill_planet_map(*pack, 256 * MIB, width, [&](LayerSampler& sampler, DVec3 dir, usize index) {
        const auto metres = sampler.try_height_m(dir, lod);
        grid.heights[index] = metres.value_or(0);
        return metres.has_value();
    });
    if (!whole) return Error{"MarsPack: не удалось прочитать страницы height-слоя (битый пак?)"};
    shaping.mola_lon = 0;
    Terrain terrain = from_grid(spawn_dir, std::move(grid), seed, shaping);
    terrain.pack_surface = mars_layers::pack_surface_classifier(pack);
    return terrain;
}

bool mars_layers::has_colours(const MarsPack& pack) { return pack.max_lod(Color) > 0 || pack.index_entry({0, Color}); }

Result<RgbaImage> mars_layers::bake_color_map(const MarsPack& pack, u32 wanted_width, std::stop_token stop) {
    const usize width = min<u64>(u64{LEAST_MAP_WIDTH} << finest_picture_lod(pack), max(wanted_width, LEAST_MAP_WIDTH));
    const u8 lod = u8(std::countr_zero(width / LEAST_MAP_WIDTH));
    RgbaImage map(width, width / 2);
    const bool whole = fill_planet_map(pack, 384 * MIB, width, [&](LayerSampler& sampler, DVec3 dir, usize index) {
        const u8 *colour = sampler.nearest_texel(Color, dir, lod), *luma = sampler.nearest_texel(Luma, dir, lod);
        if (colour && luma) paint(&map.samples[4 * index], colour, *luma, 255);
        return colour && luma && !stop.stop_requested();
    });
    if (!whole) return Error{"MarsPack: страницы color/luma не читаются (битый пак?)"};
    return map;
}

namespace planet_lod {

MipChain mip_chain(std::vector<u8> texels, usize width, usize channels) {
    MipChain levels;
    levels.push_back(std::move(texels));
    for (usize stride = width * channels; stride > channels; stride /= 2) {
        const std::vector<u8>& fine = levels.back();
        std::vector<u8> coarse(fine.size() / 4);
        u8* out = coarse.data();
        for (usize row = 0; row < fine.size(); row += 2 * stride)
            for (usize texel = row; texel < row + stride; texel += 2 * channels)
                for (usize at = texel; at < texel + channels; ++at)
                    *out++ =
                        u8((fine[at] + fine[at + channels] + fine[at + stride] + fine[at + stride + channels] + 2) / 4);
        levels.push_back(std::move(coarse));
    }
    return levels;
}

std::optional<MipChain> micro_atlas(const MarsPack& pack) {
    std::vector<u8> texels;
    for (u8 biome = 0; biome < BIOMES; ++biome)
        for (u32 patch = 0; patch < PATCHES_PER_BIOME; ++patch) {
            const auto page = pack.read_page({biome, Micro, 0, patch, 0});
            if (!page || page->size() != page_bytes(Micro)) return std::nullopt;
            texels.insert(texels.end(), page->begin(), page->end());
        }
    return mip_chain(std::move(texels), PAGE_SIDE, 1);
}

f64 finest_scale(const MarsPack& pack) { return mars_layers::texel_m(finest_picture_lod(pack)); }

f64 east_west_share(DVec3 center) { return max(exact::cos(latitude_of(center)), 0.17); }

DetailWindowImage build_detail_window(const MarsPack& pack, PageCache& cache, DVec3 center, f64 metres_per_pixel,
                                      std::stop_token stop) {
    constexpr f64 WIDEST_SPAN = 0.999;
    constexpr u32 MOST_BANDS = 6;
    const f64 scale = max(metres_per_pixel, finest_scale(pack)), span = angle_of_metres(WINDOW_SIDE * scale);
    const f64 u_span = min(span / (east_west_share(center) * TAU), WIDEST_SPAN), v_span = min(span / PI, WIDEST_SPAN);
    const f64 u_west = wrap(longitude_of(center) / TAU + 0.5 - u_span / 2, 1.0);
    const f64 v_north = clamp(0.5 - latitude_of(center) / PI - v_span / 2, 0.0, 1 - v_span);
    const u32 pages_per_edge = saturate_cast<u32>(mars_layers::FACE_EDGE_M / scale) / PAGE_SIDE;
    const u8 lod = u8(std::bit_width(max(pages_per_edge, 1u) - 1));

    const Graticule graticule(WINDOW_SIDE, WINDOW_SIDE, u_west, v_north, u_span, v_span);
    RgbaImage image(WINDOW_SIDE, WINDOW_SIDE);
    const u32 band_count = clamp(std::thread::hardware_concurrency(), 1u, MOST_BANDS);
    std::vector<std::jthread> bands;
    for (u32 band = 0; band < band_count; ++band)
        bands.emplace_back([&, band] {
            platform::lower_this_thread_priority();
            LayerSampler sampler(pack, cache);
            const usize end = WINDOW_SIDE * (band + 1) / band_count;
            for (usize row = WINDOW_SIDE * band / band_count; row < end && !stop.stop_requested(); ++row)
                paint_window_row(sampler, graticule, row, lod, image.pixel(0, row), stop);
        });
    bands.clear();
    if (stop.stop_requested()) return {};
    return {mip_chain(std::move(image.samples), WINDOW_SIDE, 4),
            {center, scale, f32(u_west), f32(v_north), f32(u_span), f32(v_span)}};
}

} // namespace planet_lod
} // namespace vantrel
