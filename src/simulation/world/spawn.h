#pragma once

#include "base/vec.h"
#include "vocabulary/indices.h"

#include <span>
#include <string_view>

namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

// Adds one entry with its initial value to every robot array.
RobotIndex append_robot(Simulation& sim);

void remove_all_robots(Simulation& sim);

// A robot somewhere within `radius_m` of the centre, walking to `face`.
RobotIndex spawn_unit(Simulation& sim, DVec3 centre, DVec3 face, Side side, f64 radius_m);

// A robot that walks out of the factory at `gate` to its own place by the rally point: on a spiral around one that its
// side has marked, otherwise in rows of six behind it.
RobotIndex spawn_factory_unit(Simulation& sim, DVec3 gate, DVec3 rally, Side side, bool marked);

// Up to 4096 robots on a spiral that goes on from those who already stand there.
void debug_spawn(Simulation& sim, DVec3 centre, u32 count, Side side, std::string_view label);

// Puts the robots to work on side 0's first build site.
void assign_start_site(Simulation& sim, std::span<const RobotIndex> units);

} // namespace vantrel::simulation
