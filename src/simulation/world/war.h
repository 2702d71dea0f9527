#pragma once

#include "simulation/world/simulation.h"

namespace vantrel::simulation {

// Only the first call counts: a war never ends.
void start_war(Simulation& sim, Side initiator, std::string_view reason);

// Passengers of hoppers included.
PerSide<u32> live_counts(const Robots& robots);

// Fixes the verdict of a symmetric match once a side is wiped out or the time is up.
void judge_match(Simulation& sim);

} // namespace vantrel::simulation
