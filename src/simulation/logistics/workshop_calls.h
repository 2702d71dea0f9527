#pragma once

#include "simulation/world/simulation.h"

#include <optional>
#include <span>

// When a player's robots all keep their posts, dig elsewhere or carry for the fuel chain, no metal is made any more,
// and nothing would tell him why. So when none of his workshops has been served for five minutes, an empty one calls a
// robot, wherever it is and whatever it does. Then one is served, and the others stay.
namespace vantrel::simulation {

struct WorkshopCall {
    RobotIndex unit;
    WorkshopIndex workshop;
};

// In each tick: for how long nobody has served a workshop, and for how long each robot has not done as it was told.
void count_towards_calls(Simulation& sim, Side side);

// The robot that comes next, if it is time for one. `empty` are the workshops that are on and want a crew, but have
// nobody.
std::optional<WorkshopCall> call_from_afar(Simulation& sim, Side side, std::span<const WorkshopIndex> empty);

} // namespace vantrel::simulation
