#pragma once

#include "ai_commander/view.h"

namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

// What the side's AI camera shows, with the same limits for either side. Of the world it changes only what the
// cameras have worked out so far: the site grids and the site scores.
AiWorldView ai_screen(Simulation& sim, Side side);

} // namespace vantrel::simulation
