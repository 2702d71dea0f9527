#include "simulation/movement/contact_grid.h"

namespace vantrel {

void ContactGrid::rebuild(DVec3 centre, std::span<const u32> robots, std::span<const DVec3> positions) {
    plane_ = TangentPlane::at(centre);
    placed_.resize(robots.size());
    for (usize k = 0; k < robots.size(); ++k) placed_[k] = {robots[k], cell_of(positions[robots[k]])};
    buckets_.fill(PERIOD, placed_);
}

} // namespace vantrel
