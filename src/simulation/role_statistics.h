#pragma once

namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

// One line per side on standard error: how many robots gather, carry, build, guard and idle.
void print_role_statistics(const Simulation& sim);

} // namespace vantrel::simulation
