#pragma once

#include "models/collision_part.h"
#include "models/solids/placed_body.h"
#include "simulation/snapshot/snapshot.h"

namespace vantrel {

struct Clearing;

// How far a building's doors stand open, 0 to 1. The simulation does not know this.
struct Doors {
    f32 load_gate = 0, unload_gate = 0;
    std::array<f32, 8> ports{}; // a Warehouse's four load doors, then its four unload doors
    f32 release_s = 0;          // left of the pulse with which a RoboFactory lets a robot out
};

struct ShownBuilding : BuildingView {
    Doors doors;
    f64 ground_m = 0;
    BodyFrame pose; // on the slope of its ground
};

struct ShownBuildings {
    std::vector<ShownBuilding> list; // in the snapshot's order
    std::optional<PerSide<u32>> robots_built;
    u64 spec_generation = 0; // of the sizes by which they stand
};

// How far a building's doors stand open, by door index, and how far it is built.
BodyPhases gate_openings(const ShownBuilding& building);

// An entry keeps its doors while it shows the same kind of building of the same side, and its pose, which takes long to
// find, while that building stands where it stood.
void refresh_buildings(ShownBuildings& shown, const SimSnapshot& snapshot, const SpecTable& specs, f32 dt);

// Where rocks have given way to buildings, in place of what was in the list.
void list_clearings(std::span<const ShownBuilding> buildings, const SpecTable& specs, std::vector<Clearing>& clearings);

// After that: the world opens doors only for robots at work, but a driven one may walk through any.
void open_doors_near(ShownBuildings& shown, const SpecTable& specs, DVec3 place, f32 dt);

} // namespace vantrel
