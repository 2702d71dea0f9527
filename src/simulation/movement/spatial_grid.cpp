#include "simulation/movement/spatial_grid.h"

#include "base/exact_math.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace vantrel {
namespace {

constexpr f64 CLUSTER_RADIUS_M = 6000;
constexpr f64 GRID_BORDER_M = 80;
constexpr f64 SMALLEST_HALF_EXTENT_M = 200;
constexpr f64 SMALLEST_CELL_M = 6;
constexpr f64 CELLS_OF_A_WIDE_GRID = 300;

f64 cluster_chord_sq() { return square(2 * exact::sin(CLUSTER_RADIUS_M / PLANET_RADIUS_M / 2)); }

void gather_clusters(std::vector<UnitCluster>& clusters, std::span<const Standing> crowd) {
    const f64 reach_sq = cluster_chord_sq();
    clusters.clear();
    for (const auto& [position, robot, side] : crowd) {
        const auto home = std::ranges::find_if(clusters, [&, position = position](const UnitCluster& cluster) {
            return chord_squared(position, cluster.seed) < reach_sq;
        });
        if (home == clusters.end()) {
            clusters.push_back({position, position, 1});
        } else {
            home->sum += position;
            ++home->count;
        }
    }
}

// Of equally small clusters the latest goes first.
void drop_smallest_clusters(std::vector<UnitCluster>& clusters, usize most) {
    while (clusters.size() > most) {
        const auto smallest = std::ranges::min_element(clusters.rbegin(), clusters.rend(), {}, &UnitCluster::count);
        clusters.erase(std::next(smallest).base());
    }
}

void lay_over_cluster(SpatialGrid& grid, DVec3 centre, std::span<const Standing> crowd) {
    const f64 reach_sq = cluster_chord_sq();
    const f64 widest_sq = square(angle_of_metres(CLUSTER_RADIUS_M - GRID_BORDER_M + 1)); // no grid is laid wider
    f64 spread_sq = 0;
    for (const Standing& robot : crowd) {
        if (spread_sq > widest_sq) break;
        const f64 chord_sq = chord_squared(robot.position, centre);
        if (chord_sq > spread_sq && chord_sq < reach_sq) spread_sq = chord_sq;
    }
    const f64 half =
        clamp(GRID_BORDER_M + PLANET_RADIUS_M * std::sqrt(spread_sq), SMALLEST_HALF_EXTENT_M, CLUSTER_RADIUS_M);
    grid.reset(centre, half, max(2 * half / CELLS_OF_A_WIDE_GRID, SMALLEST_CELL_M));
}

void list_uncovered(std::span<const SpatialGrid> grids, std::span<const Standing> crowd, std::vector<Standing>& out) {
    out.clear();
    for (const Standing& robot : crowd) {
        const auto holds_it = [&](const SpatialGrid& grid) {
            return grid.square().cell_of(robot.position).has_value();
        };
        if (std::ranges::none_of(grids, holds_it)) out.push_back(robot);
    }
}

} // namespace

void SpatialGrid::reset(DVec3 centre, f64 half_extent_m, f64 cell_size_m) {
    const i32 cells = max(saturate_cast<i32>(std::ceil(2 * half_extent_m / cell_size_m)), 1);
    square_ = {TangentPlane::at(centre), half_extent_m, cell_size_m, cells};
}

void SpatialGrid::place(std::span<const Standing> crowd) {
    for (Layer* layer : {&everyone_, &by_side_[0], &by_side_[1]}) {
        layer->placed.clear();
        layer->is_sorted = false;
    }
    for (const auto& [position, robot, side] : crowd) {
        const std::optional<GridCell> cell = square_.cell_of(position);
        if (!cell) continue;
        everyone_.placed.push_back({robot, *cell});
        by_side_[side].placed.push_back({robot, *cell});
    }
}

const Buckets& SpatialGrid::sorted(Layer& layer) {
    if (!not_placed_.empty()) place(std::exchange(not_placed_, {}));
    if (layer.is_sorted) return layer.buckets;
    layer.buckets.fill(square_.cells_per_side, layer.placed);
    layer.is_sorted = true;
    return layer.buckets;
}

void SpatialGrid::query_cells(GridCell cell, i32 reach, std::vector<u32>& out) {
    const Buckets& everyone = sorted(everyone_);
    for (i32 row = cell.row - reach; row <= cell.row + reach; ++row) {
        const auto robots = everyone.robots(everyone.stretch(row, cell.column - reach, cell.column + reach));
        out.insert(out.end(), robots.begin(), robots.end());
    }
}

void refresh_cluster_grids(std::vector<SpatialGrid>& grids, ClusterScratch& scratch, std::span<const Standing> crowd) {
    std::vector<UnitCluster>& clusters = scratch.clusters;
    usize laid = 0;
    const auto cover = [&](std::span<const Standing> uncovered) {
        gather_clusters(clusters, uncovered);
        drop_smallest_clusters(clusters, MOST_CLUSTER_GRIDS - laid);
        grids.resize(max(grids.size(), laid + clusters.size()));
        for (const UnitCluster& cluster : clusters) {
            lay_over_cluster(grids[laid], normalize(cluster.sum), crowd);
            grids[laid++].fill(crowd);
        }
    };
    cover(crowd);
    // A lopsided cluster reaches beyond its grid, and the robots out there could neither see nor shoot.
    list_uncovered(std::span(grids).first(laid), crowd, scratch.uncovered);
    cover(scratch.uncovered);
    grids.resize(laid);
}

} // namespace vantrel
