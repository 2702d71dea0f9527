#pragma once

#include "base/vec.h"

#include <array>
#include <memory>
#include <vector>

namespace vantrel {

class SurfaceClassifier;

// An equirectangular height map in metres: row 0 is the north pole, the last row the south pole.
struct TerrainGrid {
    std::vector<f32> heights;
    usize width = 0;
    usize height = 0;
};

// A place on a grid: the fraction of a turn eastwards and the fraction of the way from north to south.
struct GridPoint {
    f64 u = 0.0;
    f64 v = 0.0;
};

// A cell of the detail noise, with the values at its corners.
struct NoiseCell {
    DVec3 lowest{INF, INF, INF};
    std::array<f64, 8> corners{};
};

// For each octave the cell that was asked about last. Whoever asks for one height after another in the same place keeps
// them, one set for each ground, and is spared the hashing.
using NoiseCells = std::array<NoiseCell, 3>;

// The first as it was shaped, each further one half the size of the one before.
using TerrainLevels = std::shared_ptr<const std::vector<TerrainGrid>>;

inline TerrainLevels one_level(TerrainGrid grid) {
    return std::make_shared<const std::vector<TerrainGrid>>(1, std::move(grid));
}

// The ground of one world. Immutable once built, so threads share it as std::shared_ptr<const Terrain>.
// A default Terrain is flat at height 0.
struct Terrain {
    TerrainLevels levels = one_level({{0.0f}, 1, 1}); // worlds on the same relief share them
    f64 metres_per_texel = 1.0;
    f64 datum_m = 0.0;    // grid height at the start point
    f64 lon_offset = 0.0; // fraction of a turn
    u64 seed = 0;
    f64 flat_height_m = 0.0;
    bool flat = true;
    std::shared_ptr<const SurfaceClassifier> pack_surface; // shapes the deposits; only on the ground of a map pack

    // The ground as played, in metres above the sphere. `dir` is a unit vector.
    f64 height_at(DVec3 dir) const;
    f64 height_at(DVec3 dir, NoiseCells& last) const;
    // The ground for a mesh with vertices `spacing_m` apart, seen from `distance_m` (0: all detail).
    f64 height_at_lod(DVec3 dir, usize lod, f64 spacing_m, f64 distance_m) const;
    f64 height_at_lod(DVec3 dir, usize lod, f64 spacing_m, f64 distance_m, NoiseCells& last) const;

    const TerrainGrid& grid() const { return levels->front(); }
    GridPoint grid_point(DVec3 dir) const;
    // The grid alone, without datum and detail noise.
    f64 sample_grid(DVec3 dir) const;
    f64 sample_grid_uv(usize lod, f64 u, f64 v) const;
};

namespace terrain {

// Hills below the grid's resolution, within 312 m up and down.
f64 detail_noise(u64 seed, DVec3 dir, f64 spacing_m, f64 distance_m);
f64 detail_noise(u64 seed, DVec3 dir, f64 spacing_m, f64 distance_m, NoiseCells& last);

// The Mitchell-Netravali filter at the fraction x between b and c.
f64 mitchell4(f64 a, f64 b, f64 c, f64 d, f64 x);

} // namespace terrain
} // namespace vantrel
