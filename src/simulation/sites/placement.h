#pragma once

#include "simulation/sites/site_rules.h"

namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

// What the world holds near a centre, collected once to judge many sites within `reach_m` of it.
// It must not outlive the world.
class PlacementSurvey {
public:
    PlacementSurvey(const Simulation& sim, Side side, DVec3 centre, f64 reach_m);

    PlacementRefusal refusal(BuildingKind kind, DVec3 site) const;

private:
    Side side_;
    SiteSurroundings around_;
};

PlacementRefusal placement_refusal(const Simulation& sim, Side side, BuildingKind kind, DVec3 site);

// One that robots must go around.
bool boulder_within(const Simulation& sim, DVec3 place, f64 reach_m);

// How well a colony could be built around a deposit, 0 to 1, by the ground and the rocks alone.
// Worked out once for each cell.
f32 site_score(const Simulation& sim, DepositCell cell, DVec3 point);

} // namespace vantrel::simulation
