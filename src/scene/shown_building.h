#pragma once

#include "models/collision_part.h"
#include "models/objects.h"
#include "simulation/snapshot/snapshot.h"

namespace vantrel {

// How far a building's doors stand open, 0 to 1. The simulation does not know this.
struct Doors {
    f32 load_gate = 0, unload_gate = 0;
    std::array<f32, 8> ports{}; // a Warehouse's four load doors, then its four unload doors
    f32 release_s = 0;          // left of the pulse with which a RoboFactory lets a robot out
};

struct ShownBuilding : BuildingView {
    Doors doors;
    f64 ground_m = 0;
};

struct ShownBuildings {
    std::vector<ShownBuilding> list; // in the snapshot's order
    std::optional<PerSide<u32>> robots_built;
};

// How far a building's doors stand open, by door index, and how far it is built.
BodyPhases gate_openings(const ShownBuilding& building);

// An entry keeps its doors while it shows the same kind of building of the same side.
void refresh_buildings(ShownBuildings& shown, const SimSnapshot& snapshot, f32 dt);

// After that: the world opens doors only for robots at work, but a driven one may walk through any.
void open_doors_near(ShownBuildings& shown, const SpecTable& specs, DVec3 place, f32 dt);

} // namespace vantrel
