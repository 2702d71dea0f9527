#include "simulation/movement/contact_grid.h"

#include "base/parallel.h"

namespace vantrel {

void ContactGrid::rebuild(DVec3 centre, std::span<const u32> robots, std::span<const DVec3> positions,
                          usize cells_for) {
    // A few robots spread over kilometres should not pay for a quarter of a million cells.
    constexpr usize CELLS_PER_ROBOT = 16;
    i32 period = 16;
    while (period < LONGEST_PERIOD && static_cast<usize>(period * period) < CELLS_PER_ROBOT * cells_for) period *= 2;
    last_ = period - 1;
    plane_ = TangentPlane::at(centre);
    placed_.resize(robots.size());
    parallel_for(robots.size(), 8192, [&](usize begin, usize end) {
        for (usize k = begin; k < end; ++k) placed_[k] = {robots[k], cell_of(positions[robots[k]])};
    });
    buckets_.fill(period, placed_);
}

} // namespace vantrel
