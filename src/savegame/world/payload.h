#pragma once

#include "savegame/save_game.h"

namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

// Everything but the name, the time of day and the camera. Dead robots and destroyed buildings are left behind.
SaveGame to_save_game(const Simulation& sim);

// Into a world that was just created from the save's origin. Robots come back standing.
void load_save_game(Simulation& sim, const SaveGame& save);

} // namespace vantrel::simulation
