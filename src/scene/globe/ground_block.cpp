#include "scene/globe/ground_block.h"

#include "base/hash.h"
#include "base/sphere.h"
#include "scene/globe/relief_tiles.h"

namespace vantrel::globe {
namespace {

// As in ground.glsl.
constexpr f64 CHART_M = 1.7 * PLANET_RADIUS_M;
constexpr f64 FINEST_TILE_M = 3.6, OCTAVE_RATIO = 3.4;

// The chart folds a quarter turn from here, far from the usual start.
constexpr DVec3 CHART_POLE{0.36, 0.48, 0.8};

struct OctaveLook {
    ReliefTile tile;
    f32 relief, tone, ripples;
};

using enum ReliefTile;
constexpr OctaveLook OCTAVES[] = {
    {Gravel, 0.8f, 0.8f, 0.10f}, // 3.6 m
    {Gravel, 0.9f, 0.9f, 0.14f}, // 12 m
    {Soil, 0.7f, 0.8f, 0.12f},   // 42 m
    {Soil, 0.7f, 0.8f, 0.14f},   // 140 m
    {Plain, 0.55f, 0.8f, 0.15f}, // 480 m
    {Plain, 0.65f, 0.8f, 0.13f}, // 1.6 km
    {Plain, 0.7f, 0.8f, 0.08f},  // 5.6 km
    {Upland, 0.8f, 0.8f, 0},     // 19 km
    {Upland, 0.9f, 0.8f, 0},     // 64 km
    {Upland, 0.9f, 0.7f, 0},     // 220 km
    {Upland, 0.7f, 0.5f, 0},     // 740 km
    {Upland, 0.25f, 0.25f, 0},   // 2,500 km
    {Upland, 0, 0, 0},           // from here on the planet's own maps say it all
};

// The same wind made all ripples, so the tiles are turned only a little against each other.
Vec4 turn_shift(DVec2 place, f64 tile_m, u32 index, u64 seed) {
    const f64 angle = 0.6 + 0.45 * std::sin(GOLDEN_ANGLE * index);
    const f64 cosine = std::cos(angle) / tile_m, sine = std::sin(angle) / tile_m;
    const auto shift = [&](f64 along, u64 axis) {
        return f32(wrap(along + fraction_of(hash_word(seed, 2 * index + axis)), 1.0));
    };
    return {f32(cosine), f32(sine), shift(cosine * place.x + sine * place.y, 0),
            shift(cosine * place.y - sine * place.x, 1)};
}

} // namespace

GroundBlock ground_block(DVec3 eye, DVec3 cap_origin, const GroundLook& look) {
    const auto [first, second] = tangent_basis(CHART_POLE);
    const DVec3 turned{dot(eye, first), dot(eye, second), dot(eye, CHART_POLE)};
    const DVec2 place = DVec2{turned.x, turned.y} * (CHART_M / (length(eye) + std::abs(turned.z)));

    GroundBlock block{
        .cap_offset = with_w(to_f32(cap_origin - eye), 0),
        .chart_axes = {with_w(to_f32(first), 0), with_w(to_f32(second), 0), with_w(to_f32(CHART_POLE), 0)},
        .chart_eye_radius = with_w(to_f32(turned), f32(length(eye))),
        .eye_place_grid = {f32(place.x), f32(place.y), f32(look.grid_turn), f32(look.grid_texel_m)},
        .switches = {f32(look.level), look.relief ? look.detail : 0, look.tones ? look.detail : 0, look.slope_level},
        .patches = {turn_shift(place, PATCH_TILE_M, 20, look.seed),
                    turn_shift(place, 11 * PATCH_TILE_M, 21, look.seed)}};
    static_assert(std::size(OCTAVES) == std::tuple_size_v<decltype(block.octaves)>);
    f64 tile_m = FINEST_TILE_M;
    for (u32 i = 0; i < block.octaves.size(); ++i, tile_m *= OCTAVE_RATIO) {
        const OctaveLook& octave = OCTAVES[i];
        block.octaves[i] = {turn_shift(place, tile_m, i, look.seed),
                            {f32(octave.tile), octave.relief, octave.tone, octave.ripples}};
    }
    return block;
}

} // namespace vantrel::globe
