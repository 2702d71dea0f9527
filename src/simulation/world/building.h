#pragma once

#include "models/building_kind.h"
#include "vocabulary/codes.h"
#include "vocabulary/constants.h"
#include "vocabulary/fields.h"
#include "vocabulary/indices.h"

#include <array>
#include <optional>

namespace vantrel {

struct Building {
    BuildingKind kind = BuildingKind::MainBase;
    Side faction = 0;
    BuildingState state = BuildingState::Operational;
    f32 progress = 0; // of the construction, 0 to 1
    DVec3 normal = UNSET_PLACE;
    DVec3 heading{1, 0, 0};
    std::optional<DVec3> rally;
    f32 health = 0;
    std::array<f32, 4> stores{}; // indexed by STORED_REGOLITH, MAIN_OUTPUT and the names beside them
    u32 carriers = 0;            // how many it asks for
    ColonyId colony = 0;
    u32 queued = 0;     // robots ordered here and not yet made
    f32 production = 0; // of the robot being made, 0 to 1
    bool powered = true;
    bool enabled = true;

    VANTREL_FIELDS(kind, faction, state, progress, normal, heading, rally, health, stores, carriers, colony, queued,
                   production, powered, enabled)
};

inline bool is_operational(const Building& building) { return building.state == BuildingState::Operational; }

// Where a building or a bare site stands and how it faces.
struct BuildingFrame {
    DVec3 normal = UNSET_PLACE;
    DVec3 forward{1, 0, 0};
    f64 radius = 0;    // metres
    f64 clearance = 0; // of the door, metres

    VANTREL_FIELDS(normal, forward, radius, clearance)
};

} // namespace vantrel
