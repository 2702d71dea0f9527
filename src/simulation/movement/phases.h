#pragma once

#include "base/types.h"

namespace vantrel {
struct Simulation;
}

// The movement phases of the tick, in its order.
namespace vantrel::simulation {

void refresh_grids(Simulation& sim);
void refresh_obstacle_caches(Simulation& sim);
void refresh_roughness(Simulation& sim);

void update_group_progress(Simulation& sim);
void exchange_walk_targets(Simulation& sim);
void update_slope_factors(Simulation& sim, f32 dt);
void advance_exit_walks(Simulation& sim);

void watch_feet(Simulation& sim, f32 dt);

void count_jitter(Simulation& sim);
void update_facing(Simulation& sim, f32 dt);
void separate_robots(Simulation& sim);

void update_gait(Simulation& sim, f32 dt);
void update_ramp_zones(Simulation& sim);
void follow_ground(Simulation& sim, f32 dt);
void count_slides(Simulation& sim, f32 dt);

} // namespace vantrel::simulation
