#pragma once

#include "simulation/world/building.h"

#include <span>
#include <vector>

// A side's operational MainBases, each the centre of a colony.
namespace vantrel::simulation {

// A colony works the deposits that lie this near to its MainBase, and nearer to it than to any other.
inline constexpr f64 COLONY_RANGE_M = 400;

struct HqSite {
    ColonyId colony = 0;
    DVec3 position;
};

// Replaces the content of `hqs`; in building order.
void collect_operational_hqs(std::span<const Building> buildings, Side side, std::vector<HqSite>& hqs);

// The first of the nearest; null when there is none.
const HqSite* nearest_hq(std::span<const HqSite> hqs, DVec3 point);

// The MainBase of a robot's colony or, when that has none, the one nearest to the robot.
const HqSite* home_hq(std::span<const HqSite> hqs, ColonyId colony, DVec3 position);

// Without a MainBase every deposit will do.
bool deposit_serves_hq(std::span<const HqSite> hqs, DVec3 deposit, const HqSite* hq);

} // namespace vantrel::simulation
