#pragma once

#include "savegame/save_game.h"
#include "simulation/world/simulation.h"

// The steps of a load, in their order.
namespace vantrel::simulation {

void restore_buildings(Simulation& sim, const SaveGame& save);

// The saved robots will be appended from `first_robot` on.
void restore_hoppers(Simulation& sim, const SaveGame& save, u32 first_robot);

// Needs the sides' lists, into which the robots' jobs point.
void restore_robots(Simulation& sim, const SaveGame& save);

} // namespace vantrel::simulation
