#include "maps.h"

#include "base/parallel.h"
#include "planet/elevation_code.h"
#include "planet/relief_ramp.h"

namespace vantrel::gen {
namespace {

constexpr usize WIDTH = Landscape::WIDTH, HEIGHT = Landscape::HEIGHT;

// Rises with x near 0 and levels off at 1 and -1.
f32 softened(f32 x) { return x / std::sqrt(1 + x * x); }

void shade_row(Landscape& land, usize y) {
    constexpr f32 TEXEL_M = Landscape::TEXEL_KM * 1000;
    const f32 cosine = max(land.rows[y].cos, 0.002f);
    // Neighbours to the east and west are taken about as far away on the ground as those to the north and south.
    const usize stride = static_cast<usize>(1 / cosine + 0.5f);
    const f32 stride_m = f32(stride) * cosine * TEXEL_M;
    const f32 light = smoothstep(0.0f, 0.05f, cosine); // there is no north-west at a pole
    const f32* const north = land.elevation_m.pixel(0, max<usize>(y, 1) - 1);
    const f32* const here = land.elevation_m.pixel(0, y);
    const f32* const south = land.elevation_m.pixel(0, min(y + 1, HEIGHT - 1));
    for (usize x = 0; x < WIDTH; ++x) {
        const f32 west = here[(x + WIDTH - stride) % WIDTH], east = here[(x + stride) % WIDTH];
        const Vec2 slope{(east - west) / (2 * stride_m), (south[x] - north[x]) / (2 * TEXEL_M)};
        const f32 crest = (2 * here[x] - east - west) / stride_m + (2 * here[x] - north[x] - south[x]) / TEXEL_M;
        const f32 lit = dot(slope, {0.78f, 0.62f});
        const f32 shade =
            light * (0.1f * softened(45 * lit) + 0.16f * softened(7 * lit) + 0.06f * softened(20 * crest)) -
            0.06f * smoothstep(0.04f, 0.2f, length(slope));
        u8* const rgb = land.colour.pixel(x, y);
        paint(rgb, colour_at(rgb) * (1 + shade));
    }
}

// The game's filter mixes the first rows at a pole, so unless they are level the pole has a height for each longitude.
void level_pole(Grey16Image& map, usize pole_row) {
    const f32 pole = *map.pixel(0, pole_row);
    for (usize step = 0; step < 5; ++step) {
        u16* const row = map.pixel(0, pole_row == 0 ? step : pole_row - step);
        const f32 kept = smoothstep(1.0f, 5.0f, f32(step));
        for (usize x = 0; x < WIDTH; ++x) row[x] = saturate_cast<u16>(mix(pole, f32(row[x]), kept) + 0.5f);
    }
}

usize from_meridian(usize x) { return (x + WIDTH / 2) % WIDTH; }

} // namespace

void shade_colours(Landscape& land) {
    parallel_each(HEIGHT, [&](usize y) { shade_row(land, y); });
}

Grey16Image elevation_map(const Landscape& land) {
    Grey16Image map(WIDTH, HEIGHT);
    parallel_each(HEIGHT, [&](usize y) {
        for (usize x = 0; x < WIDTH; ++x)
            *map.pixel(x, y) = elevation_code::sample_of(*land.elevation_m.pixel(from_meridian(x), y));
    });
    for (const usize pole_row : {usize{0}, HEIGHT - 1}) level_pole(map, pole_row);
    return map;
}

RgbImage ramp_map(const Landscape& land) {
    RgbImage map(2880, 1300);
    parallel_each(map.height, [&](usize y) {
        const usize row = (y * (HEIGHT - 1) + map.height / 2) / (map.height - 1);
        for (usize x = 0; x < map.width; ++x) {
            const usize column = from_meridian((2 * x + 1) * WIDTH / (2 * map.width));
            paint(map.pixel(x, y), relief_ramp::colour_of(*land.elevation_m.pixel(column, row)));
        }
    });
    return map;
}

} // namespace vantrel::gen
