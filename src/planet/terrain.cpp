#include "planet/terrain.h"

#include "base/exact_math.h"
#include "base/hash.h"
#include "base/sphere.h"

#include <array>
#include <cmath>

namespace vantrel {
namespace {

inline f64 mitchell_kernel(f64 x) {
    const f64 t = std::abs(x);
    const f64 t2 = t * t;
    const f64 t3 = t2 * t;
    if (t < 1.0) return (7.0 * t3 - 12.0 * t2 + 16.0 / 3.0) / 6.0;
    if (t < 2.0) return (-(7.0 / 3.0) * t3 + 12.0 * t2 - 20.0 * t + 32.0 / 3.0) / 6.0;
    return 0.0;
}

// The four weights are kept so that the rows of one sample share them.
struct MitchellFilter {
    f64 w0, w1, w2, w3;

    explicit MitchellFilter(f64 x)
        : w0(mitchell_kernel(x + 1.0)), w1(mitchell_kernel(x)), w2(mitchell_kernel(1.0 - x)),
          w3(mitchell_kernel(2.0 - x)) {}

    f64 operator()(f64 a, f64 b, f64 c, f64 d) const {
        return (a * w0 + b * w1 + c * w2 + d * w3) / (w0 + w1 + w2 + w3);
    }
};

// The columns around `column`, wrapped at the seam.
std::array<i64, 4> filter_columns(i64 column, i64 width) {
    if (column >= 1 && column < width - 2) return {column - 1, column, column + 1, column + 2};
    const i64 first = column % width + 2 * width - 1;
    return {first % width, (first + 1) % width, (first + 2) % width, (first + 3) % width};
}

f64 sample_bicubic(const TerrainGrid& grid, f64 u, f64 v) {
    const i64 width = static_cast<i64>(grid.width);
    const i64 last_row = static_cast<i64>(grid.height) - 1;
    const f64 x = u * static_cast<f64>(width) - 0.5;
    const f64 y = v * static_cast<f64>(last_row);
    const f64 x0 = std::floor(x);
    const f64 y0 = std::floor(y);
    const auto columns = filter_columns(saturate_cast<i64>(x0), width);
    const i64 row = clamp<i64>(saturate_cast<i64>(y0), -2, last_row + 1);
    const MitchellFilter along_row(x - x0);
    const auto filtered = [&](i64 r) {
        const f32* h = grid.heights.data() + clamp<i64>(r, 0, last_row) * width;
        return along_row(h[columns[0]], h[columns[1]], h[columns[2]], h[columns[3]]);
    };
    return MitchellFilter(y - y0)(filtered(row - 1), filtered(row), filtered(row + 1), filtered(row + 2));
}

// A corner's value is murmur_finalize of its three axis terms and the key, joined by exclusive or. The first step of
// that finaliser passes through exclusive or, so it is taken once for each term instead of once for each corner.
constexpr u64 fold(u64 z) { return z ^ z >> 33; }

// From 0 up to 2^53.
f64 corner_value(u64 folded) {
    return static_cast<f64>(static_cast<i64>(fold(fold(folded * 0xff51afd7ed558ccd) * 0xc4ceb9fe1a85ec53) >> 11));
}

// One axis of a noise cell: the folded hash terms of its two faces and the blend between them.
struct NoiseAxis {
    u64 low, high;
    f64 weight;

    NoiseAxis(f64 coordinate, u64 multiplier) {
        const f64 cell = std::floor(coordinate);
        const f64 t = coordinate - cell;
        const u64 term = static_cast<u64>(saturate_cast<i64>(cell)) * multiplier;
        low = fold(term);
        high = fold(term + multiplier);
        weight = t * t * (3.0 - 2.0 * t);
    }
};

f64 value_noise(u64 key, DVec3 point) {
    const NoiseAxis x(point.x, GOLDEN_GAMMA);
    const NoiseAxis y(point.y, 0xbf58476d1ce4e5b9);
    const NoiseAxis z(point.z, 0x94d049bb133111eb);
    const auto edge = [&](u64 k) { return mix(corner_value(k ^ x.low), corner_value(k ^ x.high), x.weight); };
    const auto face = [&](u64 k) { return mix(edge(k ^ y.low), edge(k ^ y.high), y.weight); };
    return mix(face(fold(key) ^ z.low), face(fold(key) ^ z.high), z.weight) * 0x1p-53;
}

} // namespace

f64 terrain::mitchell4(f64 a, f64 b, f64 c, f64 d, f64 x) { return MitchellFilter(x)(a, b, c, d); }

f64 terrain::detail_noise(u64 seed, DVec3 dir, f64 spacing_m, f64 distance_m) {
    f64 frequency = 1355.8; // cells of 2500 m
    f64 amplitude_m = 200.0;
    u64 salt = 0;
    f64 sum = 0.0;
    for (int octave = 0; octave < 3; ++octave) {
        const f64 cell_m = PLANET_RADIUS_M / frequency;
        const f64 fade = distance_m > 0.0 ? clamp((cell_m / distance_m - 1.0) / 1.5, 0.0, 1.0) : 1.0;
        if (spacing_m > cell_m || fade <= 0.0) break;
        sum += (2.0 * value_noise(seed ^ salt, dir * frequency) - 1.0) * amplitude_m * fade;
        frequency *= 2.4;
        amplitude_m *= 0.4;
        salt += GOLDEN_GAMMA;
    }
    return sum;
}

GridPoint Terrain::grid_point(DVec3 dir) const {
    const f64 turns = exact::atan2(dir.x, dir.z) / TAU + 0.5 + lon_offset;
    return {turns - std::floor(turns), clamp(exact::acos(clamp(dir.y, -1.0, 1.0)) / PI, 0.0, 1.0)};
}

f64 Terrain::sample_grid_uv(usize lod, f64 u, f64 v) const {
    const usize level = min(lod, lods.size());
    return sample_bicubic(level == 0 ? grid : lods[level - 1], u, v);
}

f64 Terrain::sample_grid(DVec3 dir) const {
    const GridPoint point = grid_point(dir);
    return sample_bicubic(grid, point.u, point.v);
}

f64 Terrain::height_at_lod(DVec3 dir, usize lod, f64 spacing_m, f64 distance_m) const {
    if (flat) return flat_height_m;
    const GridPoint point = grid_point(dir);
    // Integer work, placed where it fills the wait for the two arc functions.
    const f64 detail_m = terrain::detail_noise(seed, dir, spacing_m, distance_m);
    return sample_grid_uv(lod, point.u, point.v) - datum_m + detail_m;
}

f64 Terrain::height_at(DVec3 dir) const { return height_at_lod(dir, 0, 0.0, 0.0); }

} // namespace vantrel
