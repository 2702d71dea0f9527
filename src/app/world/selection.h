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

    bool awaits_click() const { return choosing_hopper_target || rally_factory; }
    void stop_waiting() {
        choosing_hopper_target = false;
        rally_factory.reset();
    }

    std::optional<BuildingIndex> building; // at most one of these two
    std::optional<DepositIndex> deposit;

    // At most one of these waits for a click on the ground.
    bool choosing_hopper_target = false;
    std::optional<BuildingIndex> rally_factory;
};

} // namespace vantrel
