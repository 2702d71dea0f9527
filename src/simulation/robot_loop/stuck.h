#pragma once

#include "base/types.h"

namespace vantrel {

struct Robots;

namespace simulation {

// Standing still is part of the robot's work, so nobody may send it on a detour.
bool is_busy_in_place(const Robots& robots, u32 unit);

} // namespace simulation
} // namespace vantrel
