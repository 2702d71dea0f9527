#include "simulation/movement/buckets.h"

#include <numeric>
#include <utility>

namespace vantrel {

void Buckets::Row::include(i32 column) {
    if (width == 0) first_column = column;
    const i32 end = max(first_column + width, column + 1);
    first_column = min(first_column, column);
    width = end - first_column;
}

void Buckets::fill(i32 row_count, std::span<const PlacedRobot> placed) {
    rows_.assign(static_cast<usize>(row_count), Row{});
    for (const PlacedRobot& entry : placed) rows_[static_cast<usize>(entry.cell.row)].include(entry.cell.column);

    u32 bucket_count = 0;
    for (Row& row : rows_) row.first_bucket = std::exchange(bucket_count, bucket_count + static_cast<u32>(row.width));

    // Each bucket's offset starts at its end and walks back to its beginning as the bucket fills.
    starts_.assign(bucket_count + 1, 0);
    for (const PlacedRobot& entry : placed) ++starts_[bucket_of(entry.cell)];
    std::partial_sum(starts_.begin(), starts_.end(), starts_.begin());
    robots_.resize(placed.size());
    for (auto entry = placed.rbegin(); entry != placed.rend(); ++entry)
        robots_[--starts_[bucket_of(entry->cell)]] = entry->robot;
}

} // namespace vantrel
