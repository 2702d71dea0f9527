#pragma once

#include "models/objects.h"
#include "ui/hud/info_panel.h"
#include "vocabulary/indices.h"

#include <optional>

namespace vantrel {
struct SimSnapshot;
}

namespace vantrel::menu {

// What is selected besides robots, and who is looking.
struct Selected {
    BuildingIndex building;
    DepositIndex deposit;
    Side viewer = 0;
    bool commands = true;  // false for one who only watches
    bool in_match = false; // a match carries only some orders to the other machine
    bool choosing_hopper_target = false;

    bool operator==(const Selected&) const = default;
};

// The card of the selected building, else of the deposit, else of the robots; none when nothing is selected.
std::optional<InfoPanel> info_panel_text(const SimSnapshot& snapshot, const SpecTable& specs, const Selected& selected);

} // namespace vantrel::menu
