// Heights and colours are those of the built-in maps; the rest is made up, so that every layer has something to show.
#include "own_pack.h"

#include "../noise.h"
#include "base/files.h"
#include "base/parallel.h"
#include "base/sphere.h"
#include "pack_writer.h"
#include "planet/asset_container.h"
#include "planet/elevation_code.h"
#include "planet/image.h"
#include "planet/terrain.h"
#include "planet/world_params.h"

#include <algorithm>

namespace vantrel::gen {
namespace {

using namespace pack_format;
using enum PackLayer;

constexpr f64 MIN_M = -11'000, MAX_M = 22'000; // as in the manifest
constexpr u8 START_FACE = 4, SHARPEST_LOD = 5;

struct Maps {
    Terrain elevation;
    RgbImage colour;
};

Result<Maps> read_maps(const std::filesystem::path& container) {
    const auto bytes = files::read(container);
    if (!bytes) return bytes.error();
    const auto index = AssetIndex::parse(*bytes);
    if (!index) return index.error();
    const auto asset = [&](const char* name) { return index->find(name).value_or(std::span<const u8>()); };
    const auto heights = image::decode_grey16(asset("mars_dem.png"));
    if (!heights) return with_context("mars_dem.png", heights.error());
    auto colour = image::decode_rgb(asset("mars_color.jpg"));
    if (!colour) return with_context("mars_color.jpg", colour.error());

    TerrainGrid grid{std::vector<f32>(heights->samples.size()), heights->width, heights->height};
    std::ranges::transform(heights->samples, grid.heights.begin(), elevation_code::metres_of);
    return Maps{{.levels = one_level(std::move(grid)), .lon_offset = TerrainShaping{}.mola_lon}, std::move(*colour)};
}

DVec3 texel_direction(const MarsTileKey& key, u32 column, u32 row) {
    const auto along = [&](u32 page, u32 texel) {
        return (2.0 * (page * PAGE_SIDE + texel) + 1) / (PAGE_SIDE << key.lod) - 1;
    };
    const f64 s = along(key.x, column), t = along(key.y, row);
    const DVec3 on_face[] = {{1, -t, -s}, {-1, -t, s}, {s, 1, t}, {s, -1, -t}, {s, -t, 1}, {-s, -t, -1}};
    return normalize(on_face[key.face]);
}

u8 byte_of(f64 share) { return saturate_cast<u8>(255 * share + 0.5); }

void add_colour(std::vector<u8>& page, const RgbImage& map, DVec3 dir) {
    const f64 x = (longitude_of(dir) / TAU + 1.5) * f64(map.width) - 0.5;
    const f64 y = max((0.5 - latitude_of(dir) / PI) * f64(map.height) - 0.5, 0.0);
    for (usize channel = 0; channel < 3; ++channel) {
        const auto row = [&](usize index) {
            const auto at = [&](usize column) {
                return f64(map.pixel(column % map.width, min(index, map.height - 1))[channel]);
            };
            return mix(at(usize(x)), at(usize(x) + 1), x - std::floor(x));
        };
        page.push_back(u8(mix(row(usize(y)), row(usize(y) + 1), y - std::floor(y)) + 0.5));
    }
}

// Each level adds streaks a few of its texels wide.
u8 luma_at(DVec3 dir, u8 lod) {
    f32 sum = 0;
    for (u8 level = 0; level <= lod; ++level)
        sum += noise(to_f32(DVec3{dir.x, 0.5 * dir.y, dir.z} * f64(96 << level))).a * (level < 2 ? 0.02f : 0.07f);
    return byte_of(0.5 + sum);
}

void add_masks(std::vector<u8>& page, const Terrain& elevation, DVec3 dir) {
    constexpr f64 STEP_M = 10'000, STEEPEST = 0.25;
    constexpr u8 VOLCANIC = 4, HIGHLAND = 7, LOWLAND = 10, IMPACT = 1, POLAR = 16;
    const f64 height_m = elevation.sample_grid(dir), latitude = std::abs(degrees(latitude_of(dir)));
    const f64 rise_m = exact::hypot(elevation.sample_grid(point_beside(dir, STEP_M, 0)) - height_m,
                                    elevation.sample_grid(point_beside(dir, 0, STEP_M)) - height_m);
    const Lanes chance = noise(to_f32(dir * 9.0));
    const u8 type = latitude > 72      ? POLAR
                    : height_m > 4000  ? VOLCANIC
                    : height_m > -2000 ? HIGHLAND
                    : height_m > -6000 ? LOWLAND
                                       : IMPACT;
    const u8 age = chance.b < -0.15f ? 0 : chance.b < 0.15f ? 1 : 2;
    page.insert(page.end(), {byte_of(rise_m / STEP_M / STEEPEST), byte_of(smoothstep(0.2f, 0.5f, chance.a)),
                             u8(type + age), byte_of(smoothstep(40.0, 80.0, latitude))});
}

// Dunes, rubble or terraces. It fades toward the two edges at which it meets other patches.
u8 micro_at(const MarsTileKey& key, u32 column, u32 row) {
    const Vec3 point{f32(column), f32(row), f32(100 * (key.face * PATCHES_PER_BIOME + key.x))};
    const Lanes broad = noise(point / 60.0f), fine = noise(point / 7.0f);
    const f32 ridges = exact::sin(0.3f * point.x + 0.2f * point.y + 14 * broad.a);
    const f32 of_biome[] = {0.1f * ridges + 0.1f * fine.a, 0.25f * broad.b + 0.3f * fine.a,
                            0.12f * ridges * ridges - 0.06f};
    return byte_of(0.5f + of_biome[key.face] * smoothstep(0.0f, 12.0f, min(point.x, point.y)));
}

std::vector<u8> texels_of(const MarsTileKey& key, const Maps& maps) {
    std::vector<u8> page;
    page.reserve(page_bytes(key.layer));
    for (u32 row = 0; row < PAGE_SIDE; ++row)
        for (u32 column = 0; column < PAGE_SIDE; ++column) {
            const auto dir = [&] { return texel_direction(key, column, row); };
            switch (key.layer) {
            case Color: add_colour(page, maps.colour, dir()); break;
            case Luma: page.push_back(luma_at(dir(), key.lod)); break;
            case Masks: add_masks(page, maps.elevation, dir()); break;
            case Micro: page.push_back(micro_at(key, column, row)); break;
            case Height:
                const u16 code =
                    saturate_cast<u16>((maps.elevation.sample_grid(dir()) - MIN_M) / (MAX_M - MIN_M) * 65535 + 0.5);
                page.insert(page.end(), {u8(code), u8(code >> 8)});
            }
        }
    return page;
}

// Level 1 covers the start's face alone, so that the other faces fall back to level 0.
std::vector<MarsTileKey> keys_of_pack(bool sharp) {
    std::vector<MarsTileKey> keys;
    for (u8 face = 0; face < FACES; ++face)
        for (const PackLayer layer : {Color, Luma, Height, Masks}) keys.push_back({face, layer});
    for (u8 biome = 0; biome < BIOMES; ++biome)
        for (u32 patch = 0; patch < PATCHES_PER_BIOME; ++patch) keys.push_back({biome, Micro, 0, patch});

    const DVec3 start = WorldParams{}.focus;
    for (u8 lod = 1; lod <= (sharp ? SHARPEST_LOD : 1); ++lod) {
        const u32 pages = 1u << lod;
        const u32 start_x = u32((1 + start.x / start.z) / 2 * pages),
                  start_y = u32((1 - start.y / start.z) / 2 * pages);
        for (u32 y = saturating_sub(start_y, 1); y < min(start_y + 2, pages); ++y)
            for (u32 x = saturating_sub(start_x, 1); x < min(start_x + 2, pages); ++x)
                for (const PackLayer layer : {Color, Luma}) keys.push_back({START_FACE, layer, lod, x, y});
    }
    return keys;
}

} // namespace

Status write_own_pack(const std::filesystem::path& container, const std::filesystem::path& folder, bool sharp) {
    const auto maps = read_maps(container);
    if (!maps) return maps.error();
    const std::vector<MarsTileKey> keys = keys_of_pack(sharp);
    std::vector<StoredPage> pages(keys.size());
    parallel_each(keys.size(), [&](usize i) {
        pages[i] =
            store_page(keys[i], texels_of(keys[i], *maps), keys[i].face == 1 ? PageCodec::Stored : PageCodec::Zstd);
    });
    return write_pack(folder, "vantrel", pages);
}

} // namespace vantrel::gen
