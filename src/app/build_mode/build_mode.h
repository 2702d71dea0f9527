#pragma once

#include "app/build_mode/site_grid.h"
#include "bus/query.h"

namespace vantrel {

struct App;

// The player is choosing the place for a building.
struct BuildMode {
    BuildingKind kind = BuildingKind::MainBase;
    Vec2 pointer;               // where the ghost is aimed, in normalised screen points
    std::optional<Ghost> ghost; // none while the pointer misses the ground
    reply::Placement banner;
    SiteGrid grid;
};

// Enters the mode with the ghost in the middle of the picture, or tells the player what they lack.
void begin_build(App& app, BuildingKind kind);

// These do nothing outside the mode.
void update_build_ghost(App& app, Vec2 ndc);
void confirm_build(App& app);
void cancel_build(App& app);

} // namespace vantrel
