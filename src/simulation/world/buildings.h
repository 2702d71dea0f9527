#pragma once

#include "models/objects.h"
#include "simulation/world/building.h"

#include <span>
#include <vector>

// What follows from one building, or from the list of them, without a world.
namespace vantrel::simulation {

Building make_building(const SpecTable& specs, BuildingKind kind, Side side, DVec3 position, DVec3 heading,
                       BuildingState state);

BuildingFrame building_frame(const SpecTable& specs, const Building& building);

// Frames for bare positions: facing east, without doors.
std::vector<BuildingFrame> oriented_sites(std::span<const DVec3> positions, f64 radius_m);

struct DoorAndRally {
    DVec3 door;
    DVec3 rally;
};

DoorAndRally door_and_rally(const SpecTable& specs, const Building& building);

inline bool is_operational(const Building& building, Side side, BuildingKind kind) {
    return building.kind == kind && building.faction == side && is_operational(building);
}

// Whatever has no colony is at home in every one.
constexpr bool is_foreign(ColonyId a, ColonyId b) { return a != 0 && b != 0 && a != b; }

// The colony of the side's nearest operational MainBase that has one; 0 without any.
ColonyId nearest_colony(std::span<const Building> buildings, Side side, DVec3 point);

} // namespace vantrel::simulation
