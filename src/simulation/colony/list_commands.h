#pragma once

#include "vocabulary/world_commands.h"

namespace vantrel {
struct Simulation;
}

// These set by hand what otherwise follows from the buildings, and hold until the next rebuild.
namespace vantrel::simulation {

void execute(Simulation& sim, const cmd::SetBuildings& command);
void execute(Simulation& sim, const cmd::SetBuildSites& command);
void execute(Simulation& sim, const cmd::SetColonyEconomy& command);
void execute(Simulation& sim, const cmd::SetExtractors& command);
void execute(Simulation& sim, const cmd::SetFactories& command);
void execute(Simulation& sim, const cmd::SetWarehouses& command);
void execute(Simulation& sim, const cmd::SetWorkshops& command);

} // namespace vantrel::simulation
