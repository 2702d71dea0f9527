#pragma once

#include "simulation/world/simulation.h"

namespace vantrel::simulation {

// The way a robot has come in this tick, as a tangent whose length is an angle.
inline DVec3 motion_of(const Simulation& sim, u32 unit) {
    return reject(sim.unit_pos[unit] - sim.unit_prev_pos[unit], sim.unit_pos[unit]);
}

// Less motion than this does not turn a robot.
inline bool moved_visibly(DVec3 motion) { return length_squared(motion) > square(angle_of_metres(0.08)); }

inline bool works_at_active_site(const Simulation& sim, u32 unit) {
    const BuildSiteIndex site = sim.unit_build_site[unit];
    if (!site) return false;
    const std::vector<u8>& active = sim.sides[sim.unit_side[unit]].site_active;
    return site.in(active) && active[site];
}

// The port that the robot serves and therefore looks into, if any.
const Port* port_faced(const Simulation& sim, u32 unit);

// How fast its legs should cycle, from 0 to 1.
f32 wanted_gait(const Simulation& sim, u32 unit, f32 dt);

} // namespace vantrel::simulation
