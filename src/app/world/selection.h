#pragma once

#include "vocabulary/indices.h"

#include <optional>

namespace vantrel {

struct SimSnapshot;

// What the player has picked out besides robots, whose selection the simulation keeps. The indices are those of the
// snapshot that the world shows.
struct Selection {
    // The lists shift as things come and go: each index follows its thing, or ends with it.
    void carry_over(const SimSnapshot& before, const SimSnapshot& now);

    std::optional<BuildingIndex> building; // at most one of these two
    std::optional<DepositIndex> deposit;

    // These wait for a click on the ground.
    bool choosing_hopper_target = false;
    std::optional<BuildingIndex> rally_factory;
};

} // namespace vantrel
