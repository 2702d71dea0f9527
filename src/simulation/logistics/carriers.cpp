#include "simulation/logistics/carriers.h"

namespace vantrel::simulation {

f64 worth_of_trip(const Simulation& sim, Side side, f32 amount, f32 load, DVec3 source, DVec3 target) {
    constexpr f64 AT_THE_PORTS_M = 100; // what queueing and handing over take in walking
    if (!keeps_within_reach(sim, side)) return amount;
    return min(amount, load) / (AT_THE_PORTS_M + distance_m(source, target));
}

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
