#include "planet/terrain.h"

#include "base/exact_math.h"
#include "base/hash.h"
#include "base/sphere.h"

#include <array>
#include <cmath>

namespace vantrel {
namespace {

f64 inner_lobe(f64 t) { return (7.0 * (t * t * t) - 12.0 * (t * t) + 16.0 / 3.0) / 6.0; }
f64 outer_lobe(f64 t) { return (-(7.0 / 3.0) * (t * t * t) + 12.0 * (t * t) - 20.0 * t + 32.0 / 3.0) / 6.0; }

f64 mitchell_kernel(f64 x) {
    const f64 t = std::abs(x);
    return t < 1.0 ? inner_lobe(t) : t < 2.0 ? outer_lobe(t) : 0.0;
}

// The four weights are kept so that the rows of one sample share them.
struct MitchellFilter {
    std::array<f64, 2> inner, outer; // each for the sample before x and the one after it

    explicit MitchellFilter(f64 x) : inner{x, 1.0 - x}, outer{x + 1.0, 2.0 - x} {
        // Off the samples themselves the lobes are known, and the compiler works on two weights at once.
        if (outer[0] < 2.0 && outer[1] < 2.0) {
            for (f64& t : inner) t = inner_lobe(t);
            for (f64& t : outer) t = outer_lobe(t);
        } else {
            for (f64& t : inner) t = mitchell_kernel(t);
            for (f64& t : outer) t = mitchell_kernel(t);
        }
    }

    f64 operator()(f64 a, f64 b, f64 c, f64 d) const {
        return (a * outer[0] + b * inner[0] + c * inner[1] + d * outer[1]) /
               (outer[0] + inner[0] + inner[1] + outer[1]);
    }
};

using Patch = std::array<f32, 16>; // four rows of four heights

// Wrapped at the seam, and held at the poles.
Patch patch_at_edge(const TerrainGrid& grid, f64 x0, f64 y0) {
    const i64 width = static_cast<i64>(grid.width);
    const i64 last_row = static_cast<i64>(grid.height) - 1;
    const i64 left = saturate_cast<i64>(x0) % width + 2 * width - 1;
    const i64 top = clamp<i64>(saturate_cast<i64>(y0), -2, last_row + 1) - 1;
    Patch patch;
    for (i64 row = 0; row < 4; ++row) {
        const f32* heights = grid.heights.data() + clamp<i64>(top + row, 0, last_row) * width;
        for (i64 column = 0; column < 4; ++column)
            patch[static_cast<usize>(4 * row + column)] = heights[(left + column) % width];
    }
    return patch;
}

f64 filter_patch(const f32* first, i64 stride, f64 x, f64 y) {
    const MitchellFilter along_row(x);
    const auto row = [&](const f32* h) { return along_row(h[0], h[1], h[2], h[3]); };
    return MitchellFilter(y)(row(first), row(first + stride), row(first + 2 * stride), row(first + 3 * stride));
}

f64 sample_bicubic(const TerrainGrid& grid, f64 u, f64 v) {
    const i64 width = static_cast<i64>(grid.width);
    const f64 columns = static_cast<f64>(width);
    const f64 last_row = static_cast<f64>(static_cast<i64>(grid.height) - 1);
    const f64 x = u * columns - 0.5;
    const f64 y = v * last_row;
    const f64 x0 = std::floor(x);
    const f64 y0 = std::floor(y);
    if (x0 >= 1 && x0 < columns - 2 && y0 >= 1 && y0 < last_row - 1) {
        const i64 first = (static_cast<i64>(y0) - 1) * width + static_cast<i64>(x0) - 1;
        return filter_patch(grid.heights.data() + first, width, x - x0, y - y0);
    }
    return filter_patch(patch_at_edge(grid, x0, y0).data(), 4, x - x0, y - y0);
}

// A corner's value is murmur_finalize of its three axis terms and the key, joined by exclusive or. The first step of
// that finaliser passes through exclusive or, so it is taken once for each term instead of once for each corner.
constexpr u64 fold(u64 z) { return z ^ z >> 33; }

// From 0 up to 2^53.
f64 corner_value(u64 folded) {
    return static_cast<f64>(static_cast<i64>(fold(fold(folded * 0xff51afd7ed558ccd) * 0xc4ceb9fe1a85ec53) >> 11));
}

// The folded hash terms of a cell's two faces across one axis.
std::array<u64, 2> face_terms(f64 cell, u64 multiplier) {
    const u64 term = static_cast<u64>(static_cast<i64>(cell)) * multiplier;
    return {fold(term), fold(term + multiplier)};
}

void fill_cell(NoiseCell& cell, u64 key, DVec3 lowest) {
    const std::array x = face_terms(lowest.x, GOLDEN_GAMMA);
    const std::array y = face_terms(lowest.y, 0xbf58476d1ce4e5b9);
    const std::array z = face_terms(lowest.z, 0x94d049bb133111eb);
    cell.lowest = lowest;
    f64* corner = cell.corners.data();
    for (const u64 a : x)
        for (const u64 b : y)
            for (const u64 c : z) *corner++ = corner_value(fold(key) ^ a ^ b ^ c);
}

f64 ease(f64 t) { return t * t * (3.0 - 2.0 * t); }

struct Octave {
    f64 frequency = 1355.8; // cells of 2500 m
    f64 amplitude_m = 200.0;
    u64 salt = 0;
    f64 cell_m = PLANET_RADIUS_M / frequency;

    constexpr Octave next() const { return {frequency * 2.4, amplitude_m * 0.4, salt + GOLDEN_GAMMA}; }
};

constexpr Octave OCTAVES[] = {Octave{}, Octave{}.next(), Octave{}.next().next()};

f64 value_noise(u64 key, DVec3 point, NoiseCell& last) {
    const DVec3 lowest{std::floor(point.x), std::floor(point.y), std::floor(point.z)};
    if (last.lowest != lowest) fill_cell(last, key, lowest);
    const DVec3 within = point - lowest;
    std::array<f64, 4> edges;
    for (usize k = 0; k < 4; ++k) edges[k] = mix(last.corners[k], last.corners[k + 4], ease(within.x));
    std::array<f64, 2> faces;
    for (usize k = 0; k < 2; ++k) faces[k] = mix(edges[k], edges[k + 2], ease(within.y));
    return mix(faces[0], faces[1], ease(within.z)) * 0x1p-53;
}

} // namespace

f64 terrain::mitchell4(f64 a, f64 b, f64 c, f64 d, f64 x) { return MitchellFilter(x)(a, b, c, d); }

f64 terrain::detail_noise(u64 seed, DVec3 dir, f64 spacing_m, f64 distance_m) {
    NoiseCells fresh;
    return detail_noise(seed, dir, spacing_m, distance_m, fresh);
}

f64 terrain::detail_noise(u64 seed, DVec3 dir, f64 spacing_m, f64 distance_m, NoiseCells& last) {
    // What is no direction at all has no cell in the lattice.
    if (!(length_squared(dir) < 1e20)) return 0.0;
    f64 sum = 0.0;
    for (usize octave = 0; octave < std::size(OCTAVES); ++octave) {
        const auto& [frequency, amplitude_m, salt, cell_m] = OCTAVES[octave];
        const f64 fade = distance_m > 0.0 ? clamp((cell_m / distance_m - 1.0) / 1.5, 0.0, 1.0) : 1.0;
        if (spacing_m > cell_m || fade <= 0.0) break;
        sum += (2.0 * value_noise(seed ^ salt, dir * frequency, last[octave]) - 1.0) * amplitude_m * fade;
    }
    return sum;
}

GridPoint Terrain::grid_point(DVec3 dir) const {
    const f64 turns = exact::atan2(dir.x, dir.z) / TAU + 0.5 + lon_offset;
    return {turns - std::floor(turns), clamp(exact::acos(clamp(dir.y, -1.0, 1.0)) / PI, 0.0, 1.0)};
}

f64 Terrain::sample_grid_uv(usize lod, f64 u, f64 v) const {
    return sample_bicubic((*levels)[min(lod, levels->size() - 1)], u, v);
}

f64 Terrain::sample_grid(DVec3 dir) const {
    const GridPoint point = grid_point(dir);
    return sample_bicubic(grid(), point.u, point.v);
}

f64 Terrain::height_at_lod(DVec3 dir, usize lod, f64 spacing_m, f64 distance_m) const {
    NoiseCells fresh;
    return height_at_lod(dir, lod, spacing_m, distance_m, fresh);
}

f64 Terrain::height_at_lod(DVec3 dir, usize lod, f64 spacing_m, f64 distance_m, NoiseCells& last) const {
    if (flat) return flat_height_m;
    const GridPoint point = grid_point(dir);
    // Integer work, placed where it fills the wait for the two arc functions.
    const f64 detail_m = terrain::detail_noise(seed, dir, spacing_m, distance_m, last);
    return sample_grid_uv(lod, point.u, point.v) - datum_m + detail_m;
}

f64 Terrain::height_at(DVec3 dir) const { return height_at_lod(dir, 0, 0.0, 0.0); }

f64 Terrain::height_at(DVec3 dir, NoiseCells& last) const { return height_at_lod(dir, 0, 0.0, 0.0, last); }

} // namespace vantrel
