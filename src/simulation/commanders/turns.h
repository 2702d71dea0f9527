#pragma once

#include "base/types.h"

namespace vantrel {
struct Simulation;
}

// The phases of the tick that serve the computer commanders.
namespace vantrel::simulation {

void glide_ai_cameras(Simulation& sim, f32 dt);

// Each commander that is due looks and decides, side 1 first. Its commands act at once.
void take_commander_turns(Simulation& sim);

// Twice a second, for those outside the world who steer an AI camera.
void refresh_kept_views(Simulation& sim);

} // namespace vantrel::simulation
