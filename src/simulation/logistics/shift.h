#pragma once

#include "simulation/world/simulation.h"

namespace vantrel::simulation {

// A side's workshop crew, as counted in this tick.
struct Shift {
    Side side = 0;
    std::vector<RobotIndex> crew;      // by ascending index
    std::vector<usize> heads;          // per workshop
    std::vector<WorkshopIndex> active; // working, and wanting or having a crew
    usize wanted = 0;
};

void recruit_crew(Simulation& sim, Shift& shift);

void assign_crew_jobs(Simulation& sim, const Shift& shift);

} // namespace vantrel::simulation
