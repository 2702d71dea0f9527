#include "simulation/logistics/carriers.h"

namespace vantrel::simulation {

RobotIndex IdleRobots::take_nearest(const Simulation& sim, Side side, DVec3 source, DVec3 place) {
    if (!listed_) {
        listed_ = true;
        robots_.clear();
        for (u32 unit = 0; unit < unit_count(sim); ++unit)
            if (is_free(sim, unit, side, recruiter::available)) robots_.push_back(unit);
    }
    auto nearest = robots_.end();
    f64 nearest_gap = INF;
    for (auto robot = robots_.begin(); robot != robots_.end(); ++robot) {
        const DVec3 position = sim.unit_pos[*robot];
        const f64 gap = chord_squared(position, source);
        if (gap >= nearest_gap || is_out_of_reach(sim, side, position, place)) continue;
        nearest = robot;
        nearest_gap = gap;
    }
    if (nearest == robots_.end()) return {};
    const RobotIndex taken = *nearest;
    robots_.erase(nearest);
    return taken;
}

} // namespace vantrel::simulation
