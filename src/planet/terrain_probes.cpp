#include "planet/terrain_probes.h"

#include "base/sphere.h"
#include "planet/terrain.h"

#include <cmath>
#include <fmt/core.h>
#include <limits>

namespace vantrel::terrain {
namespace {

struct Extreme {
    f32 value = 0.0f;
    usize row = 1;
    usize column = 1;
};

TerrainProbe probe_at(const Terrain& terrain, const Extreme& extreme, std::string_view label) {
    const f64 u = static_cast<f64>(extreme.column) / static_cast<f64>(terrain.grid().width - 1) - terrain.lon_offset;
    const f64 v = static_cast<f64>(extreme.row) / static_cast<f64>(terrain.grid().height - 1);
    return {(u - std::floor(u) - 0.5) * 360.0, (0.5 - v) * 180.0, extreme.value, label};
}

} // namespace

std::vector<TerrainProbe> extreme_probes(const Terrain& terrain) {
    const auto& [heights, width, height] = terrain.grid();
    if (terrain.flat || width < 3 || height < 3) return {};

    const f32 dy = 2.0f * static_cast<f32>(PI * PLANET_RADIUS_M / static_cast<f64>(height));
    const f32 dx = 2.0f * static_cast<f32>(TAU * PLANET_RADIUS_M / static_cast<f64>(width));
    Extreme highest{std::numeric_limits<f32>::lowest()};
    Extreme deepest{std::numeric_limits<f32>::max()};
    Extreme steepest;
    for (usize row = max<usize>(20 * height / 180, 1); row < min(height - 1, 160 * height / 180); ++row) {
        for (usize column = 1; column + 1 < width; ++column) {
            const usize i = row * width + column;
            const f32 south = (heights[i + width] - heights[i - width]) / dy;
            const f32 east = (heights[i + 1] - heights[i - 1]) / dx;
            const f32 slope_squared = south * south + east * east;
            if (heights[i] > highest.value) highest = {heights[i], row, column};
            if (heights[i] < deepest.value) deepest = {heights[i], row, column};
            if (slope_squared > steepest.value) steepest = {slope_squared, row, column};
        }
    }
    steepest.value = std::sqrt(steepest.value);
    return {probe_at(terrain, highest, "высочайшая"), probe_at(terrain, deepest, "глубочайшая"),
            probe_at(terrain, steepest, "резкий-склон(tan)")};
}

void print_probes(const Terrain& terrain) {
    for (const TerrainProbe& probe : extreme_probes(terrain)) {
        const f64 height_m = terrain.height_at(from_lon_lat(radians(probe.lon_deg), radians(probe.lat_deg)));
        fmt::print(stderr, "MOLASCAN {}: lon={:.2f} lat={:.2f} сырьё={:.0f}м отрисовка={:.0f}м\n", probe.label,
                   probe.lon_deg, probe.lat_deg, probe.value, height_m);
    }
}

} // namespace vantrel::terrain
