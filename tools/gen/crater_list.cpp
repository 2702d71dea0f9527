#include "base/parallel.h"
#include "base/random.h"
#include "craters.h"

#include <algorithm>

namespace vantrel::gen {
namespace {

constexpr f32 START_CLEARING_KM = 45;

bool spares_the_start(const Crater& crater) {
    return km_from_start(direction_of(crater.place)) > START_CLEARING_KM + 1.5f * crater.radius_km;
}

// A guess at a crater wall, and how well the table bears it out.
struct Wall {
    Place centre;
    f32 radius_km = 0;
    f32 rise_m = 0;
    f32 score = 0;
};

// Opposite directions come first, so that a plain slope fails at once.
constexpr f32 S = 0.3827f, D = 0.7071f, C = 0.9239f;
constexpr Vec2 COMPASS[] = {{1, 0}, {-1, 0},  {0, 1}, {0, -1},  {D, D},  {-D, -D}, {D, -D}, {-D, D},
                            {C, S}, {-C, -S}, {S, C}, {-S, -C}, {C, -S}, {-C, S},  {S, -C}, {-S, C}};

Place moved(Place place, f32 lat_cosine, Vec2 km) {
    return {place.lon + km.x / (PLANET_RADIUS_KM * lat_cosine), place.lat + km.y / PLANET_RADIUS_KM};
}

// A wall scores when the ground rises outwards by much the same amount all the way round.
Wall judged(const Figures& figures, Place centre, f32 lat_cosine, f32 radius_km) {
    constexpr f32 MIN_RISE_M = 25;
    Wall wall{centre, radius_km};
    const f32 half_wall_km = max(17.0f, 0.2f * radius_km);
    f32 squares = 0;
    for (const Vec2 way : COMPASS) {
        const auto at = [&](f32 km) { return figures.ground_at(moved(centre, lat_cosine, way * km)).elevation_m; };
        const f32 rise = at(radius_km + half_wall_km) - at(radius_km - half_wall_km);
        if (rise < MIN_RISE_M) return wall;
        wall.rise_m += rise / std::size(COMPASS);
        squares += rise * rise / std::size(COMPASS);
    }
    wall.score = wall.rise_m - 1.3f * std::sqrt(max(squares - square(wall.rise_m), 0.0f));
    return wall;
}

Wall refined(const Figures& figures, Wall wall, f32 lat_cosine) {
    for (const f32 km : {8.0f, 5.0f, 3.0f, 2.0f}) {
        const auto keep_better = [&](Place centre, f32 radius_km) {
            const Wall other = judged(figures, centre, lat_cosine, max(radius_km, 17.0f));
            if (other.score > wall.score) wall = other;
        };
        for (usize i = 0; i < 4; ++i) keep_better(moved(wall.centre, lat_cosine, COMPASS[i] * km), wall.radius_km);
        for (const f32 change : {-km, km}) keep_better(wall.centre, wall.radius_km + change);
    }
    return wall;
}

// Among canyons there are pits everywhere, so a hollow must be the rounder the more rugged its region is.
bool is_crater(const Figures& figures, const Wall& wall) {
    constexpr f32 MIN_SCORE = 70, CALDERA_ABOVE_M = 11'000;
    if (wall.score < MIN_SCORE) return false;
    const Ground ground = figures.ground_at(wall.centre);
    if (ground.elevation_m > CALDERA_ABOVE_M) return true;
    return wall.score > wall.rise_m * mix(0.35f, 0.8f, smoothstep(120.0f, 300.0f, ground.ruggedness_m));
}

std::vector<Wall> likely_walls(const Figures& figures) {
    constexpr int POLAR_ROWS = 22;

    std::vector<std::vector<Wall>> rows(Table::HEIGHT - 2 * POLAR_ROWS);
    parallel_each(rows.size(), [&](usize i) {
        const int row = static_cast<int>(i) + POLAR_ROWS;
        const f32 lat_cosine = exact::cos(Table::centre_of(0, row).lat);
        for (int column = 0; column < Table::WIDTH; ++column)
            for (const f32 radius_km : {18.0f, 28.0f, 40.0f, 54.0f, 70.0f, 88.0f, 108.0f, 135.0f, 170.0f, 205.0f}) {
                Wall wall = judged(figures, Table::centre_of(column, row), lat_cosine, radius_km);
                if (wall.score > 0) wall = refined(figures, wall, lat_cosine);
                if (is_crater(figures, wall)) rows[i].push_back(wall);
            }
    });
    std::vector<Wall> walls;
    for (const auto& row : rows) walls.insert(walls.end(), row.begin(), row.end());
    std::ranges::stable_sort(walls, std::greater{}, &Wall::score);
    return walls;
}

// A much smaller crater may well lie inside a large one.
bool same_hollow(f32 radius_km, f32 other_radius_km, f32 apart_km) {
    const f32 small = min(radius_km, other_radius_km), large = max(radius_km, other_radius_km);
    return apart_km < (large > 3 * small ? small : 0.7f * (small + large));
}

} // namespace

std::vector<Crater> find_craters(const Figures& figures) {
    std::vector<Crater> craters;
    std::vector<Vec3> centres;
    for (const Wall& wall : likely_walls(figures)) {
        const f32 freshness = smoothstep(0.0f, 25.0f, wall.rise_m / wall.radius_km);
        const Crater crater{wall.centre, wall.radius_km / MID_WALL, min(wall.rise_m, 1300.0f), freshness, true};
        const Vec3 centre = direction_of(crater.place);
        bool known = false;
        for (usize i = 0; i < craters.size() && !known; ++i)
            known = same_hollow(crater.radius_km, craters[i].radius_km, length(centre - centres[i]) * PLANET_RADIUS_KM);
        if (known || !spares_the_start(crater)) continue;
        craters.push_back(crater);
        centres.push_back(centre);
    }
    return craters;
}

std::vector<Crater> scatter_craters(const Figures& figures) {
    constexpr int IMPACTS = 110'000;
    constexpr f32 SMALLEST_KM = 3.6f, LARGEST_KM = 24;
    std::vector<Crater> craters;
    Pcg rng{2};
    for (int i = 0; i < IMPACTS; ++i) {
        Crater crater;
        crater.place.lon = next_fraction(rng) * TAU_F - PI_F;
        crater.place.lat = exact::asin(2 * next_fraction(rng) - 1);
        crater.radius_km = SMALLEST_KM * exact::pow(1 - next_fraction(rng), -0.55f);
        crater.freshness = square(next_fraction(rng));
        crater.depth_m = crater.radius_km * mix(11.0f, 36.0f, crater.freshness);
        const f32 luck = next_fraction(rng);

        const Ground ground = figures.ground_at(crater.place);
        const f32 ice = smoothstep(0.5f, 0.65f, figures.surface_at(crater.place).colour.y);
        const f32 survival =
            mix(0.1f, 1.0f, square(ground.age)) * smoothstep(0.05f, 0.02f, ground.steepness) * (1 - ice);
        if (crater.radius_km < LARGEST_KM && luck < survival && spares_the_start(crater)) craters.push_back(crater);
    }
    return craters;
}

} // namespace vantrel::gen
