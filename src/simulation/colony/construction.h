#pragma once

#include "base/types.h"

namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

// Gives each site a builder and walks the builder to its working place.
void run_construction_crews(Simulation& sim);

// Sites with a builder at hand grow; a finished MainBase founds a colony.
void advance_construction(Simulation& sim, f32 dt);

} // namespace vantrel::simulation
