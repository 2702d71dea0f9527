#include "craters.h"

#include "base/parallel.h"
#include "noise.h"

namespace vantrel::gen {
namespace {

constexpr f32 REACH_RADII = 2.4f; // where the debris ends
constexpr f32 TABLE_BLUR_KM = 21; // how far the table smears a wall to each side
constexpr usize ROWS_PER_BAND = 16;

// The change of elevation at `km` from the centre.
f32 relief_m(const Crater& crater, f32 km) {
    const f32 r = crater.radius_km;
    // Nothing may be much narrower than a texel, or the circle turns into a staircase.
    const f32 half_wall = max(min(0.17f * r, 5 + 0.04f * r), 0.8f * Landscape::TEXEL_KM);
    const f32 wall = smoothstep(MID_WALL * r - half_wall, MID_WALL * r + half_wall, km);
    const f32 blur_km = max(TABLE_BLUR_KM, 0.25f * r);
    const f32 before = crater.measured ? smoothstep(-blur_km, blur_km, km - MID_WALL * r) : 1.0f;
    const f32 flank = smoothstep(REACH_RADII * r, r, km) / (1 + square(max(km - r, 0.0f) / (1.4f * half_wall)));
    const f32 rim = mix(0.14f, 0.34f, crater.freshness) * wall * flank;
    const f32 has_peak = smoothstep(9.0f, 16.0f, r) * smoothstep(0.35f, 0.8f, crater.freshness);
    const f32 peak = 0.42f * has_peak * smoothstep(max(min(0.2f * r, 12.0f), 1.3f * Landscape::TEXEL_KM), 0.0f, km);
    return crater.depth_m * (wall - before + rim + peak);
}

// Dark sand gathers on the floor; a fresh blanket of debris is pale.
f32 brightness(const Crater& crater, f32 radii, Lanes grain) {
    const f32 sand = smoothstep(0.85f, 0.3f, radii) * smoothstep(-0.25f, 0.45f, grain.b);
    const f32 blanket = smoothstep(0.8f, 1.05f, radii) * smoothstep(2.0f, 1.2f, radii + 0.8f * grain.c);
    return 1 - 0.17f * sand * mix(0.4f, 1.0f, crater.freshness) + 0.05f * blanket * square(crater.freshness);
}

void carve_texel(Landscape& land, const Crater& crater, Vec3 centre, usize x, usize y) {
    const Vec3 offset_km = (land.direction(x, y) - centre) * PLANET_RADIUS_KM;
    const f32 km = length(offset_km);
    if (km >= REACH_RADII * crater.radius_km) return;
    const Vec3 own_noise = centre * 500.0f;
    const Lanes lobes = noise(own_noise + offset_km * (1.1f / crater.radius_km));
    const Lanes notches = noise(own_noise + offset_km * (1 / 11.0f));
    const f32 ragged_km = km * (1 + 0.09f * lobes.a) + min(0.07f * km, 3.0f) * notches.a;
    const f32 radii = km / crater.radius_km;
    const f32 fade = smoothstep(REACH_RADII, REACH_RADII - 0.4f, radii);
    const f32 rim_wear = 1 + 0.25f * notches.b * smoothstep(0.6f, 1.0f, radii);
    *land.elevation_m.pixel(x, y) += relief_m(crater, ragged_km) * fade * rim_wear;
    u8* const rgb = land.colour.pixel(x, y);
    paint(rgb, colour_at(rgb) * brightness(crater, ragged_km / crater.radius_km, lobes + notches * 0.4f));
}

void carve_row(Landscape& land, const Crater& crater, Vec3 centre, usize y) {
    constexpr int WIDTH = Landscape::WIDTH;
    // By the haversine formula, the half-chord in longitude is at most reach / (2 sqrt(cos lat cos lat')).
    const f32 reach = REACH_RADII * crater.radius_km / PLANET_RADIUS_KM;
    const f32 cosines = land.rows[y].cos * exact::hypot(centre.x, centre.z);
    const f32 half_turn = 2 * exact::asin(min(reach / (2 * std::sqrt(max(cosines, 1e-12f))), 1.0f));
    const int columns = min(2 * static_cast<int>(half_turn / Landscape::TEXEL_RAD) + 4, WIDTH);
    const int first = static_cast<int>((crater.place.lon + PI_F) / Landscape::TEXEL_RAD) - columns / 2;
    for (int i = 0; i < columns; ++i) carve_texel(land, crater, centre, static_cast<usize>(wrap(first + i, WIDTH)), y);
}

} // namespace

// Each band of rows takes the craters in the same order, so the sums do not depend on the threads.
void carve_craters(Landscape& land, const std::vector<Crater>& craters) {
    parallel_for(Landscape::HEIGHT, ROWS_PER_BAND, [&](usize begin, usize end) {
        const f32 north = Landscape::latitude(begin), south = Landscape::latitude(end - 1);
        for (const Crater& crater : craters) {
            const f32 reach = REACH_RADII * crater.radius_km / PLANET_RADIUS_KM;
            if (crater.place.lat - reach > north || crater.place.lat + reach < south) continue;
            const Vec3 centre = direction_of(crater.place);
            for (usize y = begin; y < end; ++y)
                if (std::abs(Landscape::latitude(y) - crater.place.lat) < reach) carve_row(land, crater, centre, y);
        }
    });
}

} // namespace vantrel::gen
