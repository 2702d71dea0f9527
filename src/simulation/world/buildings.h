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

// True for two different colonies. Colony 0 means none, and is foreign to no other.
constexpr bool is_foreign(ColonyId a, ColonyId b) { return a != 0 && b != 0 && a != b; }

// The colony of the side's nearest operational MainBase that has one; 0 without any.
ColonyId nearest_colony(std::span<const Building> buildings, Side side, DVec3 point);

// A colony works the deposits that lie this near to a MainBase of its own, and nearer to it than to any other.
inline constexpr f64 COLONY_RANGE_M = 400;

// An operational MainBase. Most are the only one of their colony.
struct HqSite {
    ColonyId colony = 0;
    DVec3 position;
};

// Replaces the content of `hqs`; in building order.
void collect_operational_hqs(std::span<const Building> buildings, Side side, std::vector<HqSite>& hqs);

// The first of the nearest; null when there is none.
const HqSite* nearest_hq(std::span<const HqSite> hqs, DVec3 point);

// As `nearest_colony` above, for many points.
ColonyId nearest_colony(std::span<const HqSite> hqs, DVec3 point);

// Of the MainBases of a robot's colony or, when that has none, of all, the one nearest to the robot.
const HqSite* home_hq(std::span<const HqSite> hqs, ColonyId colony, DVec3 position);

// Whether the colony of this MainBase works the deposit. Without a MainBase every deposit will do.
bool deposit_serves_hq(std::span<const HqSite> hqs, DVec3 deposit, const HqSite* hq);

} // namespace vantrel::simulation
