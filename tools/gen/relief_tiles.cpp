// The patterns of the ground from close by; scene/globe/relief_tiles.h says what their channels hold.
#include "base/exact_math.h"
#include "base/parallel.h"
#include "base/random.h"
#include "maps.h"
#include "scene/globe/tile_noise.h"

#include <array>

namespace vantrel::gen {
namespace {

using namespace globe;

constexpr i32 SIDE = TILE_TEXELS;
constexpr f32 STEEPEST = 1.5f; // as in ground.glsl

// Heights are in texels. Nothing is wider than a tenth of the tile, or the eye would see it repeat.
struct Spot {
    f32 height = 0, tone = 0, ripple = 0;
};

struct Tile {
    std::vector<Spot> spots = std::vector<Spot>(SIDE * SIDE);

    static usize index(i32 x, i32 y) { return usize((y & (SIDE - 1)) * SIDE + (x & (SIDE - 1))); }
    Spot& at(i32 x, i32 y) { return spots[index(x, y)]; }
    const Spot& at(i32 x, i32 y) const { return spots[index(x, y)]; }
};

Vec2 place_of(f32 x, f32 y) { return Vec2{x, y} / f32(SIDE); }

template <class Paint>
void each_texel(const Paint& paint) {
    parallel_each(SIDE, [&](usize y) {
        for (i32 x = 0; x < SIDE; ++x) paint(x, i32(y));
    });
}

Tile tile_of(Spot (*spot_at)(Vec2)) {
    Tile tile;
    each_texel([&](i32 x, i32 y) { tile.at(x, y) = spot_at(place_of(f32(x), f32(y))); });
    return tile;
}

// Calls paint(spot, offset from the centre in radii) for the texels within `reach` radii.
template <class Paint>
void stamp(Tile& tile, Vec2 centre, f32 radius, f32 reach, const Paint& paint) {
    const i32 span = i32(radius * reach) + 1, column = i32(centre.x), row = i32(centre.y);
    for (i32 y = row - span; y <= row + span; ++y)
        for (i32 x = column - span; x <= column + span; ++x)
            if (const Vec2 offset = (Vec2{f32(x), f32(y)} - centre) / radius; length_squared(offset) < square(reach))
                paint(tile.at(x, y), offset);
}

struct Strewing {
    u32 count;
    f32 least, most; // radius in texels
};

// Many small and few large, as nature has it.
f32 next_radius(Pcg& rng, const Strewing& strewing) {
    return strewing.least / std::sqrt(mix(square(strewing.least / strewing.most), 1.0f, next_fraction(rng)));
}

Vec2 next_centre(Pcg& rng) {
    const f32 x = next_fraction(rng);
    return Vec2{x, next_fraction(rng)} * f32(SIDE);
}

// A block with a tilted top and a few broken faces, half sunk into the dust.
void add_stone(Tile& tile, Pcg& rng, Vec2 centre, f32 radius) {
    std::array<Vec2, 6> faces;
    f32 turn = TAU_F * next_fraction(rng);
    for (Vec2& face : faces) {
        turn += 0.7f + 0.7f * next_fraction(rng);
        face = Vec2{exact::cos(turn), exact::sin(turn)} * (0.8f + 0.8f * next_fraction(rng));
    }
    const f32 top = 0.35f + 0.3f * next_fraction(rng);
    const f32 tone = mix(-0.85f, 0.35f, square(next_fraction(rng)));
    stamp(tile, centre, radius, 1.8f, [&](Spot& spot, Vec2 offset) {
        f32 inside = 1.4f - length(offset);
        for (const Vec2 face : faces) inside = min(inside, 1 - dot(offset, face));
        const f32 cover = clamp(inside * radius + 0.5f, 0.0f, 1.0f);
        const f32 foot = smoothstep(-0.35f, 0.0f, inside);
        spot.height += radius * max(min(1.3f * inside, top + 0.2f * dot(offset, faces[0])), 0.0f);
        spot.tone = mix(spot.tone - 0.2f * foot, tone + 0.3f * inside + 0.3f * spot.tone, cover);
    });
}

// Stones gather where the wind has bared the ground.
void add_stones(Tile& tile, const Strewing& strewing, u64 seed) {
    Pcg rng = world_rng(seed);
    for (u32 i = 0; i < strewing.count; ++i) {
        const Vec2 centre = next_centre(rng);
        const f32 radius = next_radius(rng, strewing);
        const f32 bare = 0.35f - 2.2f * tile.at(i32(centre.x), i32(centre.y)).tone;
        if (next_fraction(rng) < bare) add_stone(tile, rng, centre, radius);
    }
}

void add_craters(Tile& tile, const Strewing& strewing, u64 seed) {
    Pcg rng = world_rng(seed);
    for (u32 i = 0; i < strewing.count; ++i) {
        const Vec2 centre = next_centre(rng);
        const f32 radius = next_radius(rng, strewing);
        const f32 fresh = next_fraction(rng);
        const f32 depth = radius * mix(0.06f, 0.26f, square(fresh)), worn = mix(0.22f, 0.04f, fresh);
        const f32 floor = mix(0.1f, 0.55f, smoothstep(4.0f, 20.0f, radius)); // the large ones have a level one
        stamp(tile, centre, radius, 2.3f, [&](Spot& spot, Vec2 offset) {
            const f32 ragged = tile_noise((centre + offset * radius) / f32(SIDE), i32(1.7f * SIDE / radius), i);
            const f32 r = length(offset) * (1 + 0.06f * ragged);
            const f32 wall = square(max(r - floor, 0.0f) / (1 - floor));
            const f32 apron = square(square(clamp((2.2f - r) / 1.2f, 0.0f, 1.1f)));
            const f32 outside = smoothstep(1 - worn, 1 + worn, r);
            spot.height += depth * mix(min(wall, 1.2f) - 0.55f, 0.45f * apron, outside);
            spot.tone += fresh * mix(0.2f * min(wall, 1.0f) - 0.16f, 0.16f * std::sqrt(apron) * (1 + ragged), outside);
        });
    }
}

// The slope of crests that wander, fork and die out.
f32 ripples(Vec2 place, f32 crests, u32 salt) {
    const auto train = [&](f32 count, f32 slant, u32 own) {
        const f32 phase =
            TAU_F * (place.x * count + place.y * slant + rough_noise(place, i32(count / 4), 2, 0.3f, own));
        return exact::cos(phase + 0.9f * exact::cos(phase));
    };
    const f32 share = smoothstep(-0.25f, 0.25f, tile_noise(place, i32(crests / 3), salt));
    const f32 strength = smoothstep(-0.6f, 0.4f, tile_noise(place, 9, salt + 3));
    return mix(train(crests, 7, salt + 1), train(crests + 9, -5, salt + 2), share) * strength;
}

// Turns a slope into ledges, as layered rock weathers.
f32 ledges(f32 level) { return std::floor(level) + smoothstep(0.36f, 0.64f, level - std::floor(level)); }

Spot gravel_at(Vec2 place) {
    const f32 grain = rough_noise(place, 150, 2, 1.0f, 11), clods = rough_noise(place, 13, 4, 0.55f, 12);
    return {3.0f * clods + 0.28f * grain, 0.16f * clods + 0.11f * grain, ripples(place, 52, 13)};
}

Spot soil_at(Vec2 place) {
    const f32 swell = rough_noise(warped(place, 17, 0.004f, 20), 11, 6, 0.6f, 21);
    const f32 grain = rough_noise(place, 120, 2, 0.9f, 22);
    const f32 bedrock = smoothstep(0.0f, 0.55f, rough_noise(place, 8, 2, 0.5f, 23));
    const f32 plates = ledges(1.5f * swell) - 1.5f * swell;
    return {2.4f * swell + 1.5f * plates * bedrock + 0.16f * grain,
            0.2f * (0.3f - bedrock) - 0.14f * swell + 0.15f * plates * bedrock + 0.07f * grain, ripples(place, 96, 24)};
}

Spot plain_at(Vec2 place) {
    const f32 swell = rough_noise(warped(place, 13, 0.005f, 30), 9, 6, 0.57f, 31);
    const f32 bedrock = smoothstep(-0.1f, 0.6f, rough_noise(place, 7, 2, 0.5f, 32));
    const f32 steps = ledges(1.7f * swell) - 1.7f * swell;
    const f32 dust = rough_noise(place, 10, 6, 0.74f, 34), grain = tile_noise(place, 330, 36);
    return {3.6f * swell + 1.9f * steps * bedrock + 0.16f * grain,
            0.18f * dust + 0.05f * grain - 0.14f * swell + 0.1f * steps * bedrock, ripples(place, 120, 35)};
}

Spot upland_at(Vec2 place) {
    const Vec2 bent = warped(place, 15, 0.004f, 40);
    const f32 swell = rough_noise(bent, 10, 6, 0.56f, 41);
    const f32 rugged = smoothstep(-0.35f, 0.55f, tile_noise(place, 7, 42));
    const f32 ridges = std::abs(rough_noise(bent, 17, 5, 0.54f, 43));
    const f32 mesas = ledges(1.5f * swell) - 1.5f * swell;
    const f32 dust = rough_noise(bent, 9, 6, 0.72f, 44);
    return {2.4f * swell + rugged * (1.0f * mesas - 2.2f * ridges), 0.17f * dust + 0.2f * rugged * (ridges - 0.3f)};
}

// Broken along planes, of which some have opened into cracks.
Spot rock_face_at(Vec2 place) {
    const Vec2 jagged = warped(place, 70, 0.0022f, 50);
    const f32 open = smoothstep(-0.2f, 0.5f, tile_noise(place, 14, 51)), grain = rough_noise(place, 30, 4, 0.7f, 52);
    Spot spot{1.0f * grain, 0.14f * grain};
    for (const i32 cells : {12, 37}) {
        const Plate plate = plate_at(jagged, cells, 53);
        const Vec2 tilt = Vec2{f32(i8(plate.chance >> 24)), f32(i8(plate.chance >> 16))} / 128;
        const f32 texels = f32(SIDE / cells), inside = smoothstep(0.0f, 2.5f, plate.to_edge * texels);
        const f32 shoulder = min(plate.to_edge * 7, 1.0f);
        spot.height += texels * (0.22f * dot(tilt, plate.offset) * shoulder + 0.03f * open * shoulder);
        spot.tone += 0.08f * tilt.x * inside - texels / 170 * open * (1 - inside);
    }
    return spot;
}

// The tone is made to average out, so that the ground keeps its colour as the camera climbs.
void append_texels(std::vector<u8>& texels, const Tile& tile) {
    f64 sum = 0;
    for (const Spot& spot : tile.spots) sum += spot.tone;
    const f32 mean = f32(sum / (SIDE * SIDE));
    const usize start = texels.size();
    texels.resize(start + 4 * tile.spots.size());
    each_texel([&](i32 x, i32 y) {
        u8* const out = &texels[start + 4 * usize(y * SIDE + x)];
        out[0] = signed_byte((tile.at(x + 1, y).height - tile.at(x - 1, y).height) / (2 * STEEPEST));
        out[1] = signed_byte((tile.at(x, y + 1).height - tile.at(x, y - 1).height) / (2 * STEEPEST));
        out[2] = signed_byte(tile.at(x, y).tone - mean);
        out[3] = signed_byte(tile.at(x, y).ripple);
    });
}

// From -HIGHEST to HIGHEST, above and below the mean.
void append_heights(std::vector<u8>& texels, const Tile& tile) {
    constexpr f32 HIGHEST = 12; // as in relief.glsl
    f64 sum = 0;
    for (const Spot& spot : tile.spots) sum += spot.height;
    const f32 mean = f32(sum / (SIDE * SIDE));
    for (i32 y = 0; y < SIDE; y += 2)
        for (i32 x = 0; x < SIDE; x += 2) {
            const f32 four = tile.at(x, y).height + tile.at(x + 1, y).height + tile.at(x, y + 1).height +
                             tile.at(x + 1, y + 1).height;
            texels.push_back(signed_byte((four / 4 - mean) / HIGHEST));
        }
}

struct Recipe {
    Spot (*spot_at)(Vec2);
    Strewing craters, stones;
};

// By ReliefTile.
constexpr Recipe RECIPES[] = {
    {gravel_at, {}, {9000, 1.5f, 13}},
    {soil_at, {}, {9000, 0.8f, 3.2f}},
    {plain_at, {260, 2.5f, 22}, {7000, 0.6f, 1.5f}},
    {upland_at, {900, 2.8f, 38}, {}},
    {rock_face_at, {}, {}},
};

const std::vector<Tile>& tiles() {
    static const std::vector<Tile> made = [] {
        std::vector<Tile> result;
        for (const Recipe& recipe : RECIPES) {
            const u64 seed = result.size();
            Tile& tile = result.emplace_back(tile_of(recipe.spot_at));
            add_craters(tile, recipe.craters, seed);
            add_stones(tile, recipe.stones, seed);
        }
        return result;
    }();
    return made;
}

} // namespace

std::vector<u8> relief_tiles() {
    std::vector<u8> texels;
    for (const Tile& tile : tiles()) append_texels(texels, tile);
    return texels;
}

std::vector<u8> relief_heights() {
    std::vector<u8> texels;
    for (const Tile& tile : tiles()) append_heights(texels, tile);
    return texels;
}

} // namespace vantrel::gen
