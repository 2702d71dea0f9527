#pragma once

#include "simulation/world/simulation.h"

#include <span>

// A workshop is an operational Fabricator. All workshops of a side share one crew.
namespace vantrel::simulation {

struct Workshop {
    DVec3 position;
    bool working = false;
    u32 crew = 0; // how many it asks for
    BuildingIndex building;
};

// Replaces the side's workshops. One that stays in place keeps its goods and its crew.
void set_workshops(Simulation& sim, Side side, std::span<const Workshop> workshops);

// Brings the crew to the wanted size, spreads it over the workshops and gives everyone a job.
void workshop_shifts(Simulation& sim, Side side);

// Reviews what each member of the crew is about, and sends those without an errand on the next one.
void give_errands(Simulation& sim, Side side, std::span<const RobotIndex> crew);

void release_staff(Simulation& sim, RobotIndex unit);

// Lets those go who were told to leave after their delivery and have made it.
void release_reserve_staff(Simulation& sim, Side side);

} // namespace vantrel::simulation
