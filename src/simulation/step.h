#pragma once

#include "vocabulary/constants.h"

namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

// Advances the world by one tick; the only place where time passes.
void step(Simulation& sim, f32 dt = TICK_DT);

} // namespace vantrel::simulation
