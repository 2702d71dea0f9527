#pragma once

#include "simulation/navigation/buckets.h"
#include "vocabulary/indices.h"

#include <array>
#include <span>
#include <vector>

namespace vantrel {

// A robot as it stood when the tick began.
struct Standing {
    DVec3 position;
    u32 robot = 0;
    Side side = 0;
};

// Where the robots of one cluster stood when the tick began.
class SpatialGrid {
public:
    void reset(DVec3 centre, f64 half_extent_m, f64 cell_size_m);

    // Holds those of the crowd who stand inside the grid. They are sorted in at the first query, because most grids
    // have none in a tick; the crowd must last until then.
    void fill(std::span<const Standing> crowd) { not_placed_ = crowd; }

    const SquareGrid& square() const { return square_; }

    // Appends the robots within `reach` cells of `cell`, row by row.
    void query_cells(GridCell cell, i32 reach, std::vector<u32>& out);

    // Visits the enemies of `side` in the same order while `visit` returns true. The side's own robots are not looked
    // at.
    template <class Visit>
    void query_enemies(Side side, GridCell cell, i32 reach, const Visit& visit) {
        const Buckets& enemies = sorted(by_side_[side == 0 ? 1 : 0]);
        for (i32 row = cell.row - reach; row <= cell.row + reach; ++row) {
            for (const u32 robot : enemies.robots(enemies.stretch(row, cell.column - reach, cell.column + reach))) {
                if (!visit(robot)) return;
            }
        }
    }

    // Threads may share the queries of what is sorted already.
    void sort_everyone() { sorted(everyone_); }
    void sort_sides() {
        for (Layer& side : by_side_) sorted(side);
    }

private:
    struct Layer {
        std::vector<PlacedRobot> placed;
        Buckets buckets;
        bool is_sorted = false;
    };

    void place(std::span<const Standing> crowd);
    const Buckets& sorted(Layer& layer);

    SquareGrid square_;
    std::span<const Standing> not_placed_;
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
    std::vector<Standing> uncovered;
};

constexpr usize MOST_CLUSTER_GRIDS = 8;

// Groups the crowd, by ascending index, into clusters of 6 km and lays a filled grid over each of the most populous.
void refresh_cluster_grids(std::vector<SpatialGrid>& grids, ClusterScratch& scratch, std::span<const Standing> crowd);

} // namespace vantrel
