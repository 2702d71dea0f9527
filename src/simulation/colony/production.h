#pragma once

#include "vocabulary/world_commands.h"

// Robots are ordered at one RoboFactory or, while a side has none, from the side as a whole. Both
// draw on the metal that carriers have brought to the side's factories.
namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

void produce_robots(Simulation& sim, f32 dt);

void execute(Simulation& sim, const cmd::QueueVantrel& command);
void execute(Simulation& sim, const cmd::UnqueueVantrel& command);

} // namespace vantrel::simulation
