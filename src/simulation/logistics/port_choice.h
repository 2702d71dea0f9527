#pragma once

#include "simulation/logistics/store_choice.h"

namespace vantrel::simulation {

struct PortWish {
    PortIndex port;
    bool no_room = false; // it wants a store and none will take its load
};

// The port that a carrier's job or a gatherer's load calls for, given the queues so far.
PortWish wanted_port(const Simulation& sim, const StoreSurvey& stores, RobotIndex unit);

// The port of the range with the shortest way and queue.
PortIndex best_port(const Simulation& sim, u32 first, u32 end, RobotIndex unit);

} // namespace vantrel::simulation
