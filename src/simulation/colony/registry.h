#pragma once

#include "simulation/world/building.h"

#include <span>
#include <vector>

// The building list is the only record of what stands where; everything else follows from it.
namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

// Derives power, obstacles, the sides' lists, first hoppers and ports anew. When only completed
// buildings are the reason, their positions spare distant robots a refill of their obstacle caches.
void rebuild_buildings(Simulation& sim, std::span<const DVec3> completed = {});

// The obstacles and the queues beside them, for a hopper that moved, left or came down at `place`.
void refresh_surroundings(Simulation& sim, DVec3 place);

// Appends and rebuilds.
void add_building(Simulation& sim, const Building& building);

// The only way a building leaves the list: every stored index is corrected and whoever worked for
// it is released. The caller rebuilds once it has removed all it means to.
void remove_building(Simulation& sim, BuildingIndex index);

// Builders keep their site when one of the new ones lies where it lay.
void set_build_sites(Simulation& sim, Side side, std::vector<DVec3> sites);

// For showing off: everything is powered, workshops and factories are in the middle of their work.
void enable_all_buildings(Simulation& sim);

} // namespace vantrel::simulation
