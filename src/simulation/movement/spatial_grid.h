#pragma once

#include <array>
#include <span>
#include <vector>

#include "simulation/navigation/buckets.h"

namespace vantrel {

// Where the robots of one cluster stood when the tick began.
class SpatialGrid {
public:
    void reset(DVec3 centre, f64 half_extent_m, f64 cell_size_m);

    // Sorts in those of `robots` (ascending) that stand inside the grid.
    void rebuild(std::span<const u32> robots, std::span<const DVec3> positions, std::span<const u8> sides);

    const SquareGrid& square() const { return square_; }
    usize robot_count() const { return everyone_.placed.size(); }

    // Appends the robots within `reach` cells of `cell`, row by row.
    void query_cells(GridCell cell, i32 reach, std::vector<u32>& out) const;

    // Visits the enemies of `side` in the same order while `visit` returns true. The side's own robots are not looked
    // at.
    template <class Visit>
    void query_enemies(u8 side, GridCell cell, i32 reach, const Visit& visit) const {
        const Buckets& enemies = sorted(by_side_[side == 0 ? 1 : 0]);
        for (i32 row = cell.row - reach; row <= cell.row + reach; ++row) {
            for (const u32 robot : enemies.robots(enemies.stretch(row, cell.column - reach, cell.column + reach))) {
                if (!visit(robot)) return;
            }
        }
    }

    // Threads may share the queries of what is sorted already.
    void sort_everyone() const { sorted(everyone_); }
    void sort_sides() const {
        for (const Layer& side : by_side_) sorted(side);
    }

private:
    // Sorted at the first query: in peace most ticks have none.
    struct Layer {
        std::vector<PlacedRobot> placed;
        mutable Buckets buckets;
        mutable bool is_sorted = false;
    };

    const Buckets& sorted(const Layer& layer) const;

    SquareGrid square_;
    Layer everyone_;
    std::array<Layer, 2> by_side_;
};

struct UnitCluster {
    DVec3 seed;
    DVec3 sum;
    i32 count = 0;
};

struct ClusterScratch {
    std::vector<UnitCluster> clusters;
    std::vector<u32> uncovered;
};

constexpr usize MOST_CLUSTER_GRIDS = 8;

// Groups `robots` into clusters of 6 km and lays a filled grid over each of the most populous.
void refresh_cluster_grids(std::vector<SpatialGrid>& grids, ClusterScratch& scratch, std::span<const u32> robots,
                           std::span<const DVec3> positions, std::span<const u8> sides);

} // namespace vantrel
