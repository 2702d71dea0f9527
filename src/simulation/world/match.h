#pragma once

#include "simulation/world/constants.h"
#include "simulation/world/fields.h"

#include <array>
#include <optional>
#include <string>

namespace vantrel {

struct Verdict {
    u64 tick = 0;
    std::array<u32, 2> alive{};

    bool operator==(const Verdict&) const = default;
    VANTREL_FIELDS(tick, alive)
};

// The latest building placement that a side was refused; the reason is empty before the first.
struct Refusal {
    u64 tick = 0;
    std::string reason;

    VANTREL_FIELDS(tick, reason)
};

// A commander sees only what its camera has looked at.
struct AiCamera {
    std::optional<u64> settled_since_tick = 0;
    DVec3 focus = UNSET_PLACE;
    DVec3 target = UNSET_PLACE;
    f64 altitude_m = 600;
    f64 target_altitude_m = 600;

    VANTREL_FIELDS(settled_since_tick, focus, target, altitude_m, target_altitude_m)
};

} // namespace vantrel
