#pragma once

#include "vocabulary/constants.h"
#include "vocabulary/fields.h"

#include <array>
#include <optional>
#include <string>
#include <vector>

namespace vantrel {

// What the ground of a world is built from.
struct WorldOrigin {
    u64 seed = 0;
    DVec3 home = UNSET_PLACE;
    bool pack_surface = false;
};

struct Verdict {
    u64 tick = 0;
    std::array<u32, 2> alive{};

    bool operator==(const Verdict&) const = default;
    VANTREL_FIELDS(tick, alive)
};

// What two machines in one match compare.
struct HashedTick {
    u64 tick = 0;
    u64 hash = 0; // of the world

    bool operator==(const HashedTick&) const = default;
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

struct AiSiteCell {
    DVec3 normal;
    bool ok = false; // a Warehouse of the side may stand here

    VANTREL_FIELDS(normal, ok)
};

// The building sites under an AI camera, as they were when it came to look there.
struct AiSiteGrid {
    DVec3 centre = UNSET_PLACE;
    f64 spacing_m = 0;
    std::vector<AiSiteCell> cells;

    VANTREL_FIELDS(centre, spacing_m, cells)
};

} // namespace vantrel
