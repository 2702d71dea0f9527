#include "simulation/navigation/buckets.h"

#include <numeric>

namespace vantrel {

// Returns the number of buckets.
u32 Buckets::lay_out_rows(i32 row_count, std::span<const PlacedRobot> placed) {
    rows_.assign(static_cast<usize>(row_count), Row{});
    for (const PlacedRobot& entry : placed) {
        Row& row = rows_[static_cast<usize>(entry.cell.row)];
        row.first_column = min(row.first_column, entry.cell.column);
        row.end_column = max(row.end_column, entry.cell.column + 1);
    }
    u32 bucket_count = 0;
    for (Row& row : rows_) {
        row.first_column = min(row.first_column, row.end_column);
        row.first_bucket = bucket_count;
        bucket_count += static_cast<u32>(row.end_column - row.first_column);
    }
    return bucket_count;
}

void Buckets::fill(i32 row_count, std::span<const PlacedRobot> placed) {
    blocks_.assign(lay_out_rows(row_count, placed) / 64 + 1, {});
    bucket_of_.resize(placed.size());
    for (usize k = 0; k < placed.size(); ++k) {
        const GridCell cell = placed[k].cell;
        bucket_of_[k] = rows_[static_cast<usize>(cell.row)].bucket_from(cell.column);
        blocks_[bucket_of_[k] / 64].filled |= u64{1} << bucket_of_[k] % 64;
    }
    u32 filled = 0;
    for (Block& block : blocks_) {
        block.filled_before = filled;
        filled += static_cast<u32>(std::popcount(block.filled));
    }

    // Each bucket's offset starts at its end and walks back to its beginning as the bucket fills.
    starts_.assign(filled + 1, 0);
    for (u32& bucket : bucket_of_) {
        bucket = filled_before(bucket);
        ++starts_[bucket];
    }
    std::partial_sum(starts_.begin(), starts_.end(), starts_.begin());
    robots_.resize(placed.size());
    for (usize k = placed.size(); k-- > 0;) robots_[--starts_[bucket_of_[k]]] = placed[k].robot;
}

} // namespace vantrel
