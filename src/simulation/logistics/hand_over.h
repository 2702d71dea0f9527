#pragma once

#include "simulation/logistics/stores.h"

namespace vantrel::simulation {

// What a carrier takes from or adds to at the end of its errand.
struct Bin {
    f32* level = nullptr;
    f32 capacity = 0;
    std::optional<Good> stock; // the level is the side's stock of this, and the goods lie in a store

    f32 room() const { return max(capacity - *level, 0.0f); }
};

// None when the target of the robot's job is gone.
std::optional<Bin> bin_of_job(Simulation& sim, RobotIndex unit);

void hand_over(Simulation& sim, RobotIndex unit, const Bin& bin);

} // namespace vantrel::simulation
