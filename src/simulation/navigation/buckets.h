#pragma once

#include "simulation/navigation/square_grid.h"

#include <bit>
#include <limits>
#include <span>
#include <vector>

namespace vantrel {

struct PlacedRobot {
    u32 robot = 0;
    GridCell cell;
};

// Robots sorted by grid cell, row after row, so that adjoining cells of a row are one stretch of one array.
// A row has buckets only from its first occupied cell to its last, and an empty one among them costs one bit.
class Buckets {
public:
    struct Stretch {
        u32 begin = 0;
        u32 end = 0;
    };

    // A counting sort: robots of one cell stay in the order given. Keeps its storage.
    void fill(i32 row_count, std::span<const PlacedRobot> placed);

    // The places in `robots()` of the cells from `first_column` to `last_column`, which may lie outside the grid.
    Stretch stretch(i32 row, i32 first_column, i32 last_column) const {
        if (static_cast<usize>(row) >= rows_.size()) return {};
        const Row& occupied = rows_[static_cast<usize>(row)];
        return {starts_[filled_before(occupied.bucket_from(first_column))],
                starts_[filled_before(occupied.bucket_from(last_column + 1))]};
    }

    std::span<const u32> robots() const { return robots_; }
    std::span<const u32> robots(Stretch stretch) const {
        return robots().subspan(stretch.begin, stretch.end - stretch.begin);
    }

private:
    struct Row {
        i32 first_column = std::numeric_limits<i32>::max();
        i32 end_column = 0;
        u32 first_bucket = 0;

        u32 bucket_from(i32 column) const {
            return first_bucket + static_cast<u32>(min(max(column, first_column), end_column) - first_column);
        }
    };

    // 64 buckets in a run.
    struct Block {
        u64 filled = 0; // a bit for each that holds a robot
        u32 filled_before = 0;
    };

    u32 filled_before(u32 bucket) const {
        const Block& block = blocks_[bucket / 64];
        return block.filled_before + static_cast<u32>(std::popcount(block.filled & ((u64{1} << bucket % 64) - 1)));
    }

    u32 lay_out_rows(i32 row_count, std::span<const PlacedRobot> placed);

    std::vector<Row> rows_;
    std::vector<Block> blocks_;
    std::vector<u32> starts_; // for each filled bucket, and the end
    std::vector<u32> robots_;
    std::vector<u32> bucket_of_; // each of the placed
};

} // namespace vantrel
