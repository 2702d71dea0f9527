#include "planet/scatter.h"

#include "base/exact_math.h"
#include "base/hash.h"
#include "base/sphere.h"

#include <algorithm>
#include <cmath>

namespace vantrel::scatter {
namespace {

constexpr f64 CELL_RAD = 2.212715739784629e-5; // 75 m
constexpr i64 LAST_ROW = 70988;
constexpr f64 MIN_ROW_COSINE = 0.001;
constexpr f32 OBSTACLE_HALF_SIZE_M = 2.0f;

// The rocks that a query wants. The bounds on the size draw are a little wider than those on the size:
// they turn most rocks away before any trigonometry is spent on them.
struct SizeClass {
    f32 above_m, up_to_m;
    f64 min_draw, max_draw;
};
constexpr SizeClass ANY_SIZE{0.0f, 11.0f, 0.0, 1.0};
constexpr SizeClass SMALL{0.45f, OBSTACLE_HALF_SIZE_M, 0.0, 0.86};
constexpr SizeClass OBSTACLE{OBSTACLE_HALF_SIZE_M, 11.0f, 0.85, 1.0};
constexpr SizeClass LARGE{3.0f, 11.0f, 0.89, 1.0};

// The random numbers of a cell, and of each rock in it.
class Chain {
public:
    explicit Chain(u64 key) : state_(fold(fold(key) * 0xff51afd7ed558ccd)) {}

    u64 bits() const { return fold(state_ * 0xc4ceb9fe1a85ec53); }
    f64 uniform() const { return fraction_of(bits()); }
    f64 next() {
        state_ = fold(state_ * 0xed77e7f1c90aa277);
        return uniform();
    }

private:
    static u64 fold(u64 z) { return z ^ (z >> 33); }
    u64 state_;
};

// A rock before its place and size are worked out; every number is in [0, 1).
struct RockDraw {
    f64 lon, lat, size, spin, tint;
};

template <class Visit>
void draw_cell(u64 seed, i64 row, i64 column, Visit visit) {
    Chain chain(seed ^ (static_cast<u64>(row) * 0xbf58476d1ce4e5b9) ^ (static_cast<u64>(column) * GOLDEN_GAMMA));
    if (chain.next() >= 0.6) return;
    for (int left = chain.next() < 0.25 ? 2 : 1; left > 0; --left) {
        chain = Chain(chain.bits());
        RockDraw draw;
        draw.lon = chain.uniform();
        draw.lat = chain.next();
        draw.size = chain.next();
        draw.spin = chain.next();
        draw.tint = chain.next();
        visit(draw);
    }
}

// The cells of one lattice row that a query touches; `first` and `last` may lie beyond the seam.
struct RowWindow {
    i64 cells = 1;
    f64 cell_rad = 0.0;
    i64 first = 0;
    i64 last = 0;
};

RowWindow row_window(i64 row, f64 lon, f64 radius_rad) {
    const f64 cosine = exact::cos((static_cast<f64>(row) + 0.5) * CELL_RAD);
    RowWindow window;
    window.cells = saturate_cast<i64>(max(std::round(max(cosine, MIN_ROW_COSINE) * TAU / CELL_RAD), 1.0));
    window.cell_rad = TAU / static_cast<f64>(window.cells);
    const f64 half_width = cosine > MIN_ROW_COSINE && radius_rad / cosine < PI ? radius_rad / cosine : PI;
    window.first = saturate_cast<i64>(std::floor((lon - half_width + PI) / window.cell_rad));
    window.last = saturate_cast<i64>(std::ceil((lon + half_width + PI) / window.cell_rad));
    return window;
}

f64 half_size_of(f64 draw) {
    const f64 squared = draw * draw;
    return exact::pow(22.0, draw * (squared * squared)) / 2.0;
}

template <class Visit>
void scan(u64 seed, DVec3 centre, f64 radius_rad, const SizeClass& sizes, Visit visit) {
    const DVec3 q = normalize(centre);
    const f64 lat = latitude_of(q);
    const f64 lon = longitude_of(q);
    const f64 min_cosine = exact::cos(radius_rad);
    const f64 lat_reach = radius_rad + CELL_RAD / 16.0; // with room for the rounding of the range test
    const i64 first_row = max(saturate_cast<i64>(std::floor((lat - radius_rad) / CELL_RAD)), -LAST_ROW);
    const i64 last_row = min(saturate_cast<i64>(std::ceil((lat + radius_rad) / CELL_RAD)), LAST_ROW);
    for (i64 row = first_row; row <= last_row; ++row) {
        const RowWindow window = row_window(row, lon, radius_rad);
        i64 column = wrap(window.first, window.cells);
        for (i64 i = window.first; i <= window.last; ++i, column = column + 1 == window.cells ? 0 : column + 1) {
            draw_cell(seed, row, column, [&](const RockDraw& draw) {
                const f64 rock_lat = (static_cast<f64>(row) + draw.lat) * CELL_RAD;
                if (draw.size < sizes.min_draw || draw.size > sizes.max_draw) return;
                if (std::abs(rock_lat - lat) > lat_reach) return;
                const DVec3 dir = from_lon_lat((static_cast<f64>(column) + draw.lon) * window.cell_rad - PI, rock_lat);
                if (!(dot(q, dir) >= min_cosine)) return;
                const f64 half_size_m = half_size_of(draw.size);
                const f32 rounded = static_cast<f32>(half_size_m);
                if (rounded <= sizes.above_m || rounded > sizes.up_to_m) return;
                visit(Rock{dir, half_size_m, static_cast<f32>(draw.spin * TAU),
                           static_cast<f32>(0.85 + 0.32 * draw.tint)});
            });
        }
    }
}

// The angle that `share` of the rock's half-size takes up.
f64 angular_radius(const Rock& rock, f64 share) {
    return static_cast<f64>(static_cast<f32>(rock.half_size_m)) * share / PLANET_RADIUS_M;
}

void append_discs(u64 seed, DVec3 centre, f64 radius_rad, const SizeClass& sizes, f64 share,
                  std::vector<RockDisc>& out) {
    scan(seed, centre, radius_rad, sizes, [&](const Rock& rock) {
        out.push_back({rock.dir, angular_radius(rock, share)});
    });
}

} // namespace

void obstacle_rocks(u64 seed, DVec3 centre, f64 radius_rad, std::vector<RockDisc>& out) {
    append_discs(seed, centre, radius_rad, OBSTACLE, 0.92, out);
}

void small_rocks(u64 seed, DVec3 centre, f64 radius_rad, std::vector<RockDisc>& out) {
    append_discs(seed, centre, radius_rad, SMALL, 0.92, out);
}

void placement_rocks(u64 seed, DVec3 centre, f64 radius_rad, std::vector<RockDisc>& out) {
    append_discs(seed, centre, radius_rad, LARGE, 0.55, out);
}

void all_rocks(u64 seed, DVec3 centre, f64 radius_rad, std::vector<Rock>& out) {
    scan(seed, centre, radius_rad, ANY_SIZE, [&](const Rock& rock) { out.push_back(rock); });
}

std::vector<Clearing> clearings_near(std::span<const Clearing> clearings, DVec3 centre, f64 radius_rad) {
    std::vector<Clearing> close;
    std::ranges::copy_if(clearings, std::back_inserter(close), [&](const Clearing& clearing) {
        const f64 reach = radius_rad + clearing.radius;
        return length_squared(clearing.centre - centre) < reach * reach;
    });
    return close;
}

bool is_cleared(std::span<const Clearing> clearings, DVec3 dir) {
    return std::ranges::any_of(clearings, [dir](const Clearing& clearing) {
        return length_squared(dir - clearing.centre) < clearing.radius * clearing.radius;
    });
}

bool rock_blocks_point(u64 seed, DVec3 dir, std::span<const Clearing> clearings) {
    bool blocked = false;
    scan(seed, dir, 40.0 / PLANET_RADIUS_M, OBSTACLE, [&](const Rock& rock) {
        const f64 radius = angular_radius(rock, 0.95);
        blocked = blocked || (length_squared(dir - rock.dir) < radius * radius && !is_cleared(clearings, rock.dir));
    });
    return blocked;
}

std::optional<NearestRock> nearest_rock(u64 seed, DVec3 centre, f64 radius_rad, DVec3 reference) {
    std::optional<NearestRock> nearest;
    scan(seed, centre, radius_rad, ANY_SIZE, [&](const Rock& rock) {
        const f64 metres = distance_m(rock.dir, reference);
        if (!nearest || metres < nearest->distance_m) nearest = {metres, rock.dir, rock.half_size_m};
    });
    return nearest;
}

} // namespace vantrel::scatter
