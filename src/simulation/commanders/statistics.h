#pragma once

#include "vocabulary/indices.h"

#include <string>

namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

// The side's live robots counted by activity code: "0x3,8x2".
std::string side_tally(const Simulation& sim, Side side);

// Once a minute while side 0 has a commander: how both sides stand, and whether one has lost everything.
void print_aivsai_statistics(const Simulation& sim);

// One line per side on standard error: how many robots gather, carry, build, guard and idle.
void print_role_statistics(const Simulation& sim);

} // namespace vantrel::simulation
