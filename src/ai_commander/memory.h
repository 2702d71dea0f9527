#pragma once

#include "ai_commander/view.h"

#include <map>
#include <optional>
#include <vector>

namespace vantrel {

template <class Thing>
struct Seen {
    Thing thing;
    u64 tick = 0;

    VANTREL_FIELDS(thing, tick)
};

// What a commander's camera has shown it, each thing as it was last seen.
struct AiMemory {
    std::vector<std::optional<Seen<AiVisibleUnit>>> units;         // by robot id
    std::vector<std::optional<Seen<AiVisibleBuilding>>> buildings; // by index when seen
    std::map<DepositCell, Seen<AiVisibleDeposit>> deposits;

    VANTREL_FIELDS(units, buildings, deposits)
};

namespace ai_commander {

inline constexpr u64 UNIT_MEMORY_TICKS = 5'400;
inline constexpr u64 PLACE_MEMORY_TICKS = 54'000;

// Takes in the view, then forgets what is old or is plainly no longer where it was seen.
void remember(AiMemory& memory, const AiWorldView& view);

} // namespace ai_commander
} // namespace vantrel
