#pragma once

#include "bus/query.h"
#include "simulation/sites/site_rules.h"

// The placement rules over a snapshot. They only advise: the simulation decides when the command reaches it.
namespace vantrel {

struct SimSnapshot;
struct World;

// All that decides about a side's sites within `reach_m` of a centre. It must not outlive the world.
simulation::SiteSurroundings survey_sites(const World& world, const SimSnapshot& snapshot, Side side, DVec3 centre,
                                          f64 reach_m);

// For a site of the survey, whatever robots stand on it.
bool is_buildable(const simulation::SiteSurroundings& around, BuildingKind kind, DVec3 site, Side side);

reply::Placement placement_verdict(const World& world, const SimSnapshot& snapshot, BuildingKind kind, DVec3 site,
                                   Side side);

} // namespace vantrel
