#include "base/aoi.h"

#include "base/log.h"
#include "base/sphere.h"

#include <algorithm>
#include <set>

namespace vantrel::aoi {
namespace {

constexpr u8 MAX_LEVEL = 24;
constexpr usize MAX_CELLS = 4096;

struct Cell {
    u8 level = 0;
    u8 face = 0; // +x, -x, +y, -y, +z, -z
    u32 i = 0, j = 0;
};

u64 key_of(Cell cell) { return cell.j | u64{cell.i} << 26 | u64{cell.face} << 53 | u64{cell.level} << 56; }

Cell cell_of(u64 key) {
    return {min(u8(key >> 56 & 63), MAX_LEVEL), u8(key >> 53 & 7), u32(key >> 26 & 0x7ffffff), u32(key & 0x3ffffff)};
}

// Quadratic, so that cells at the edge of a face are about as large as those in its middle.
f64 project(f64 s) { return s >= 0 ? 0.5 * std::sqrt(1 + 3 * s) : 1 - 0.5 * std::sqrt(1 - 3 * s); }
f64 unproject(f64 u) { return u >= 0.5 ? (4 * u * u - 1) / 3 : (1 - 4 * square(1 - u)) / 3; }

u32 index_along(f64 coordinate, u8 level) {
    const u32 cells = 1u << level;
    return min(saturate_cast<u32>(project(coordinate) * cells), cells - 1);
}

DVec3 centre_beside(Cell cell, int di, int dj) {
    const f64 cells = 1u << cell.level;
    const f64 s = unproject((cell.i + 0.5 + di) / cells), t = unproject((cell.j + 0.5 + dj) / cells);
    const f64 side = cell.face % 2 == 0 ? 1 : -1;
    return normalize(cell.face < 2 ? DVec3{side, s, t} : cell.face < 4 ? DVec3{s, side, t} : DVec3{s, t, side});
}

} // namespace

u64 cell_id(DVec3 position, u8 level) {
    level = min(level, MAX_LEVEL);
    const auto on_face = [level](u8 positive_face, f64 major, f64 first, f64 second) {
        return key_of({level, u8(positive_face + (major > 0 ? 0 : 1)), index_along(first / std::abs(major), level),
                       index_along(second / std::abs(major), level)});
    };
    const auto [x, y, z] = normalize(position);
    if (std::abs(x) >= std::abs(y) && std::abs(x) >= std::abs(z)) return on_face(0, x, y, z);
    return std::abs(y) >= std::abs(z) ? on_face(2, y, x, z) : on_face(4, z, x, y);
}

DVec3 cell_centre(u64 key) { return centre_beside(cell_of(key), 0, 0); }

std::vector<u64> neighbors(u64 key) {
    const Cell cell = cell_of(key);
    std::vector<u64> found;
    found.reserve(8);
    for (int dj = -1; dj <= 1; ++dj) {
        for (int di = -1; di <= 1; ++di) {
            const u64 other = cell_id(centre_beside(cell, di, dj), cell.level);
            if (other != key && std::ranges::find(found, other) == found.end()) found.push_back(other);
        }
    }
    return found;
}

std::vector<u64> cells_in_radius(DVec3 centre, f64 radius_m, u8 level) {
    centre = normalize(centre);
    const f64 reach = clamp(angle_of_metres(radius_m), 0.0, PI);
    std::vector<u64> cells{cell_id(centre, level)};
    std::set<u64> seen{cells.front()};
    for (usize next = 0; next < cells.size(); ++next) {
        for (const u64 key : neighbors(cells[next])) {
            if (!seen.insert(key).second || exact::acos(clamp(dot(centre, cell_centre(key)), -1.0, 1.0)) > reach)
                continue;
            cells.push_back(key);
            if (cells.size() < MAX_CELLS) continue;
            log::warn("qorv::aoi",
                      "aoi::cells_in_radius: кап {} ячеек достигнут (radius_m={}, level={}) — результат обрезан",
                      MAX_CELLS, radius_m, min(level, MAX_LEVEL));
            return cells;
        }
    }
    return cells;
}

} // namespace vantrel::aoi
