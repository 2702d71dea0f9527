#include "planet/terrain_build.h"

#include "base/exact_math.h"
#include "base/parallel.h"
#include "base/sphere.h"
#include "planet/relief_ramp.h"

#include <cmath>
#include <numeric>
#include <span>
#include <utility>

namespace vantrel::terrain {
namespace {

constexpr f64 NO_SLOPE_LIMIT_DEG = 89.0;
constexpr int SLOPE_LIMIT_SWEEPS = 24;
constexpr usize LEVELLED_SHARE_OF_ROWS = 128; // one in so many, at each pole
constexpr usize COLUMNS_PER_TASK = 256;
// Far wider than the planet; keeps an absurd QORV_TREND_KM from summing for hours.
constexpr i64 MAX_TREND_RADIUS = 1 << 16;

bool has_interior(const TerrainGrid& grid) { return grid.width > 2 && grid.height > 2; }

TerrainGrid blank_grid(usize width, usize height) { return {std::vector<f32>(width * height), width, height}; }

void box_filter_rows(const TerrainGrid& in, TerrainGrid& out, i64 radius) {
    const i64 width = static_cast<i64>(in.width);
    const f32 scale = 1.0f / static_cast<f32>(2 * radius + 1);
    const auto next = [width](i64 column) { return column + 1 == width ? 0 : column + 1; };
    parallel_each(in.height, [&](usize row) {
        const f32* source = &in.heights[row * in.width];
        f32* target = &out.heights[row * in.width];
        i64 leaving = wrap(-radius, width);
        i64 entering = leaving;
        f32 sum = 0.0f;
        for (i64 tap = -radius; tap <= radius; ++tap, entering = next(entering)) sum += source[entering];
        for (i64 column = 0; column < width; ++column, entering = next(entering), leaving = next(leaving)) {
            target[column] = sum * scale;
            sum += source[entering] - source[leaving];
        }
    });
}

// Walks down many columns at once, so that memory is read in order.
void box_filter_columns(const TerrainGrid& in, TerrainGrid& out, i64 radius) {
    const i64 height = static_cast<i64>(in.height);
    const f32 scale = 1.0f / static_cast<f32>(2 * radius + 1);
    parallel_each((in.width + COLUMNS_PER_TASK - 1) / COLUMNS_PER_TASK, [&](usize task) {
        const usize first = task * COLUMNS_PER_TASK;
        const usize count = min(COLUMNS_PER_TASK, in.width - first);
        const auto start = [&](i64 row) {
            return static_cast<usize>(clamp<i64>(row, 0, height - 1)) * in.width + first;
        };
        f32 sums[COLUMNS_PER_TASK] = {};
        for (i64 row = -radius; row <= radius; ++row) {
            for (usize i = 0; i < count; ++i) sums[i] += in.heights[start(row) + i];
        }
        for (i64 row = 0; row < height; ++row) {
            f32* target = &out.heights[start(row)];
            const f32* entering = &in.heights[start(row + radius + 1)];
            const f32* leaving = &in.heights[start(row - radius)];
            for (usize i = 0; i < count; ++i) {
                target[i] = sums[i] * scale;
                sums[i] += entering[i] - leaving[i];
            }
        }
    });
}

TerrainGrid trend_of(const TerrainGrid& grid, i64 radius) {
    if (!has_interior(grid)) return grid;
    TerrainGrid across = blank_grid(grid.width, grid.height);
    TerrainGrid trend = blank_grid(grid.width, grid.height);
    box_filter_rows(grid, across, radius);
    box_filter_columns(across, trend, radius);
    box_filter_rows(trend, across, radius);
    box_filter_columns(across, trend, radius);
    return trend;
}

void exaggerate(TerrainGrid& grid, f64 metres_per_texel, const TerrainShaping& shaping) {
    const i64 radius = saturate_cast<i64>(std::round(shaping.trend_km * 1000.0 / metres_per_texel));
    const TerrainGrid trend = trend_of(grid, clamp<i64>(radius, 1, MAX_TREND_RADIUS));
    parallel_each(grid.height, [&](usize row) {
        for (usize i = row * grid.width; i < (row + 1) * grid.width; ++i) {
            const f64 t = trend.heights[i];
            grid.heights[i] = static_cast<f32>((grid.heights[i] - t) * shaping.ve + t * shaping.ve_low);
        }
    });
}

// The trend differs by longitude right up to a pole, where all longitudes meet: it would be a star of sheer cliffs.
void level_poles(TerrainGrid& grid) {
    const usize rows = grid.height / LEVELLED_SHARE_OF_ROWS;
    if (rows < 3) return;
    for (usize step = 0; step < rows; ++step) {
        const f64 kept = static_cast<f64>(saturating_sub(step, 1)) / static_cast<f64>(rows - 1);
        for (const usize row : {step, grid.height - 1 - step}) {
            const std::span heights(&grid.heights[row * grid.width], grid.width);
            const f64 mean = std::accumulate(heights.begin(), heights.end(), 0.0) / static_cast<f64>(grid.width);
            for (f32& height : heights) height = static_cast<f32>(mix(mean, f64{height}, kept));
        }
    }
}

// Moves two neighbours towards each other until they differ by no more than `limit`.
void limit_step(f32& first, f32& second, f32 limit) {
    const f32 step = second - first;
    const f32 excess = std::abs(step) - limit;
    if (!(excess > 0.0f)) return;
    const f32 shift = std::copysign(excess * 0.5f, step);
    first += shift;
    second -= shift;
}

void limit_slopes(TerrainGrid& grid, f64 metres_per_texel, f64 slope_max_deg) {
    const usize width = grid.width;
    const f64 rows = static_cast<f64>(grid.height);
    const f32 slope = static_cast<f32>(exact::tan(radians(slope_max_deg)));
    const f32 row_limit = static_cast<f32>(PI * PLANET_RADIUS_M / rows) * slope;
    for (int sweep = 0; sweep < SLOPE_LIMIT_SWEEPS; ++sweep) {
        for (usize i = 0; i + width < grid.heights.size(); ++i) {
            limit_step(grid.heights[i], grid.heights[i + width], row_limit);
        }
        parallel_each(grid.height, [&](usize row) {
            const f64 latitude = (0.5 - (static_cast<f64>(row) + 0.5) / rows) * PI;
            const f32 limit = static_cast<f32>(max(exact::cos(latitude), 0.001) * slope * metres_per_texel);
            f32* heights = &grid.heights[row * width];
            for (usize column = 1; column < width; ++column) limit_step(heights[column - 1], heights[column], limit);
            limit_step(heights[width - 1], heights[0], limit);
        });
    }
}

TerrainGrid halved(const TerrainGrid& grid) {
    TerrainGrid half = blank_grid(grid.width / 2, grid.height / 2);
    parallel_each(half.height, [&](usize row) {
        const f32* upper = &grid.heights[2 * row * grid.width];
        const f32* lower = upper + grid.width;
        for (usize c = 0; c < half.width; ++c) {
            half.heights[row * half.width + c] =
                0.25f * (upper[2 * c] + upper[2 * c + 1] + lower[2 * c] + lower[2 * c + 1]);
        }
    });
    return half;
}

TerrainLevels levels_of(TerrainGrid grid) {
    std::vector<TerrainGrid> levels;
    levels.push_back(std::move(grid));
    while (levels.back().width >= 9 && levels.back().height >= 9) levels.push_back(halved(levels.back()));
    return std::make_shared<const std::vector<TerrainGrid>>(std::move(levels));
}

} // namespace

Terrain from_grid(DVec3 spawn_dir, TerrainGrid grid, u64 seed, const TerrainShaping& shaping) {
    Terrain terrain;
    terrain.metres_per_texel = TAU * PLANET_RADIUS_M / static_cast<f64>(grid.width);
    exaggerate(grid, terrain.metres_per_texel, shaping);
    level_poles(grid);
    if (shaping.slope_max < NO_SLOPE_LIMIT_DEG && has_interior(grid)) {
        limit_slopes(grid, terrain.metres_per_texel, shaping.slope_max);
    }
    terrain.levels = levels_of(std::move(grid));
    terrain.lon_offset = wrap(shaping.mola_lon, 1.0);
    terrain.flat = false;
    set_start(terrain, spawn_dir, seed);
    return terrain;
}

void set_start(Terrain& terrain, DVec3 spawn_dir, u64 seed) {
    terrain.datum_m = terrain.sample_grid(normalize(spawn_dir));
    terrain.seed = seed;
}

Terrain from_color_relief(DVec3 spawn_dir, const RgbImage& image, u64 seed, const TerrainShaping& shaping) {
    TerrainGrid grid = blank_grid(image.width, image.height);
    parallel_each(grid.height, [&](usize row) {
        for (usize i = row * grid.width; i < (row + 1) * grid.width; ++i) {
            const auto channel = [&](usize c) { return static_cast<f32>(image.samples[3 * i + c]) / 255.0f; };
            grid.heights[i] = relief_ramp::metres_of({channel(0), channel(1), channel(2)});
        }
    });
    return from_grid(spawn_dir, smooth_grid(smooth_grid(grid)), seed, shaping);
}

TerrainGrid smooth_grid(const TerrainGrid& grid) {
    if (!has_interior(grid)) return grid;
    TerrainGrid smooth = blank_grid(grid.width, grid.height);
    parallel_each(grid.height, [&](usize row) {
        for (usize column = 0; column < grid.width; ++column) {
            f32 sum = 0.0f;
            for (const usize r : {max<usize>(row, 1) - 1, row, min(row + 1, grid.height - 1)}) {
                for (const usize c : {max<usize>(column, 1) - 1, column, min(column + 1, grid.width - 1)}) {
                    sum += grid.heights[r * grid.width + c];
                }
            }
            smooth.heights[row * grid.width + column] = sum / 9.0f;
        }
    });
    return smooth;
}

} // namespace vantrel::terrain
