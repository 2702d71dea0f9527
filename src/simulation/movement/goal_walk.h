#pragma once

#include "base/types.h"

namespace vantrel {

class ContactGrid;
struct Simulation;

namespace simulation {

// One tick of a robot that has a goal. False, with the move ended, when it is already there.
bool walk_to_goal(Simulation& sim, u32 unit, f64 step, const ContactGrid& contacts);

} // namespace simulation
} // namespace vantrel
