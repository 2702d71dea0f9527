#pragma once

#include "scene/frame.h"
#include "simulation/sites/site_rules.h"

namespace vantrel {

struct World;

// Where the building being placed may stand, for the ground in the picture. A sweep judges a part of the cells in each
// frame; what is shown changes only when it is through.
struct SiteGrid {
    // A window on the lattice through `anchor`, so that the cells keep their places while the camera moves.
    struct Patch {
        bool operator==(const Patch&) const = default;

        DVec3 anchor;
        f64 cell_m = 0;
        i32 east = 0, north = 0; // of its middle, in cells
        i32 half_side = 0;
    };

    std::vector<SiteCell> cells;

    Patch patch;
    u64 tick = 0;
    std::optional<simulation::SiteSurroundings> survey; // while a sweep runs
    i32 next_row = 0;
    std::vector<SiteCell> judged;
};

// Does nothing outside the build mode. False once the cells are up to date.
bool update_site_grid(World& world, const OrbitCamera& camera, f32 aspect);

} // namespace vantrel
