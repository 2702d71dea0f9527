#pragma once

#include "simulation/world/indices.h"

#include <optional>

namespace vantrel {

// What the player has picked out besides robots, whose selection the simulation keeps.
struct Selection {
    std::optional<BuildingIndex> building; // at most one of these two
    std::optional<DepositIndex> deposit;

    // These wait for a click on the ground.
    bool choosing_hopper_target = false;
    std::optional<BuildingIndex> rally_factory;
};

} // namespace vantrel
