#pragma once

#include "simulation/world/simulation.h"

namespace vantrel {

// One line of key=value pairs; where both sides have a value, a comma stands between them.
std::string run_report(const Simulation& sim, const std::optional<Verdict>& verdict, std::vector<f32> tick_ms);

} // namespace vantrel
