#include "landscape.h"

#include "base/parallel.h"
#include "noise.h"
#include "planet/world_params.h"

namespace vantrel::gen {
namespace {

// Sums of noise at one place, each roughly within -1 and 1.
struct Detail {
    Vec2 wander;     // pushes outlines about, so that none follows the cells of a table
    f32 hills = 0;   // rounded swells
    f32 crags = 0;   // sharp crests and gullies
    f32 stains = 0;  // drifts of dust and sand
    f32 grain = 0;   // knobs and dunes, too small for the elevation map
    f32 wrinkle = 0; // 0 to 1: the long, low ridges of lava plains
};

struct Octave {
    f32 size_km, wander, hills, crags, stains;
};
constexpr Octave OCTAVES[] = {
    {170, 0.5f, 0.0f, 0.0f, 0.55f},  {74, 0.8f, 0.7f, 0.3f, 0.6f},       {35, 0.7f, 0.8f, 1.0f, 0.6f},
    {17, 0.42f, 0.55f, 0.6f, 0.55f}, {8.5f, 0.16f, 0.32f, 0.24f, 0.45f},
};

// Each octave gets a lattice that lines up with no other.
Vec3 tumbled(Vec3 p) {
    return {0.8f * p.y + 0.6f * p.z, -0.8f * p.x + 0.36f * p.y - 0.48f * p.z, -0.6f * p.x - 0.48f * p.y + 0.64f * p.z};
}

Detail detail_at(Vec3 direction) {
    Detail detail;
    Lanes noises[std::size(OCTAVES)];
    Vec3 point = direction * PLANET_RADIUS_KM;
    for (usize i = 0; i < std::size(OCTAVES); ++i) {
        const Octave& octave = OCTAVES[i];
        point = tumbled(point);
        const Lanes n = noises[i] = noise(point * (1 / octave.size_km));
        detail.wander += Vec2{n.a, n.b} * octave.wander;
        detail.hills += n.c * octave.hills;
        detail.crags += (0.5f - 2 * std::sqrt(n.c * n.c + 0.002f)) * octave.crags;
        detail.stains += n.d * octave.stains;
    }
    detail.grain = (noises[4].a + 0.6f * noises[3].d) * (0.5f + 1.5f * smoothstep(-0.2f, 0.4f, noises[1].a));
    // Ridges follow the zero line of a broad noise, and break off where another is low.
    const f32 off_ridge = std::abs(noises[0].c + 0.22f * noises[2].a + 0.08f * noises[3].b);
    detail.wrinkle = smoothstep(0.085f, 0.0f, off_ridge) * smoothstep(-0.1f, 0.35f, noises[1].d + 0.5f * noises[0].a);
    return detail;
}

f32 added_relief_m(const Ground& ground, const Detail& detail) {
    const f32 hills_m = min(7 + 1.1f * ground.ruggedness_m, 75.0f);
    const f32 crags_m = min(ground.ruggedness_m * smoothstep(0.008f, 0.05f, ground.steepness), 200.0f);
    return detail.hills * hills_m + detail.crags * crags_m + detail.wrinkle * (30 + 30 * ground.age);
}

// The table smears a cliff into a ramp. This pulls the ramp's ends towards the plateau and the floor again.
f32 cliff_relief_m(const Figures& figures, Place place, const Ground& ground, const Detail& detail) {
    const f32 strength = 0.6f * smoothstep(110.0f, 330.0f, ground.ruggedness_m);
    if (strength == 0) return 0;
    const auto [low_m, high_m] = figures.bounds_at(place);
    const f32 span_m = max(high_m - low_m, 1.0f);
    const f32 share = clamp((ground.elevation_m - low_m) / span_m, 0.0f, 1.0f);
    return strength * span_m * (smoothstep(0.15f, 0.85f, share + 0.1f * detail.crags) - share);
}

Vec3 stained(const Surface& surface, const Detail& detail) {
    const f32 stain = detail.stains * min(0.04f + 6 * surface.patchiness, 0.12f) + 0.035f * detail.grain;
    // Dust is redder than the rock under it.
    return {surface.colour.x * (1 + stain), surface.colour.y * (1 + 0.8f * stain),
            surface.colour.z * (1 + 0.6f * stain)};
}

// How much of the added relief a place gets: little around the start, and little on the smooth shield volcanoes.
f32 wildness_at(const Figures& figures, Place place, Vec3 direction) {
    const f32 summit = smoothstep(5500.0f, 10'000.0f, figures.ground_at(place).elevation_m);
    return mix(0.22f, 1.0f, smoothstep(50.0f, 160.0f, km_from_start(direction)) * (1 - summit));
}

void shape_row(Landscape& land, const Figures& figures, usize y) {
    constexpr f32 RELIEF_WANDER_KM = 11, COLOUR_WANDER_KM = 30;
    const f32 cosine = max(land.rows[y].cos, 1e-6f);
    // East and north lose their meaning at the poles.
    const f32 rad_per_km = smoothstep(0.0f, 0.06f, cosine) / PLANET_RADIUS_KM;
    for (usize x = 0; x < Landscape::WIDTH; ++x) {
        const Vec3 direction = land.direction(x, y);
        const Detail detail = detail_at(direction);
        const auto wandered = [&](f32 km) {
            const Vec2 step = detail.wander * (km * rad_per_km);
            return Place{Landscape::longitude(x) + step.x / cosine, Landscape::latitude(y) + step.y};
        };
        const f32 wildness = wildness_at(figures, {Landscape::longitude(x), Landscape::latitude(y)}, direction);
        const Place place = wandered(RELIEF_WANDER_KM * wildness);
        const Ground ground = figures.ground_at(place);
        const f32 added_m = added_relief_m(ground, detail) + cliff_relief_m(figures, place, ground, detail);
        *land.elevation_m.pixel(x, y) = ground.elevation_m + wildness * added_m;
        paint(land.colour.pixel(x, y), stained(figures.surface_at(wandered(COLOUR_WANDER_KM)), detail));
    }
}

} // namespace

Landscape::Landscape() {
    for (usize x = 0; x < WIDTH; ++x) columns.push_back(exact::sin_cos(longitude(x)));
    for (usize y = 0; y < HEIGHT; ++y) rows.push_back(exact::sin_cos(latitude(y)));
}

f32 km_from_start(Vec3 direction) { return length(direction - to_f32(WorldParams{}.focus)) * PLANET_RADIUS_KM; }

Landscape shape_landscape(const Figures& figures) {
    Landscape land;
    parallel_each(Landscape::HEIGHT, [&](usize y) { shape_row(land, figures, y); });
    return land;
}

} // namespace vantrel::gen
