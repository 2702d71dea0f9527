#pragma once

namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

// The lines of QORV_COLONYRANGE and QORV_ROLEDBG.
void print_gathering_reports(const Simulation& sim);

} // namespace vantrel::simulation
