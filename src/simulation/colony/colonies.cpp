#include "simulation/colony/colonies.h"

#include "simulation/sites/site_rules.h"
#include "simulation/world/buildings.h"
#include "simulation/world/holds.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr f64 FOUNDING_RANGE_M = 200;

struct Renamed {
    ColonyId from = 0;
    ColonyId to = 0;
};

// In building order, so that a chain of MainBases becomes one colony.
std::vector<Renamed> join_neighbours(std::span<Building> buildings, Side side) {
    std::vector<Renamed> renamed;
    std::vector<HqSite> earlier;
    for (Building& base : buildings) {
        if (base.colony == 0 || !is_operational(base, side, BuildingKind::MainBase)) continue;
        const auto neighbour = std::ranges::find_if(
            earlier, [&](const HqSite& hq) { return is_within(hq.position, base.normal, BUILD_ZONE_M); });
        if (neighbour != earlier.end() && neighbour->colony != base.colony)
            renamed.push_back({std::exchange(base.colony, neighbour->colony), neighbour->colony});
        earlier.push_back({base.colony, base.normal});
    }
    return renamed;
}

} // namespace

void found_colony(Simulation& sim, Building& base) {
    base.colony = ++sim.colony_counter;
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        if (is_free(sim, unit, base.faction, hold::Dead) &&
            is_within(sim.unit_pos[unit], base.normal, FOUNDING_RANGE_M))
            sim.unit_colony[unit] = base.colony;
}

void settle_colonies(Simulation& sim) {
    std::vector<HqSite> hqs;
    for (const Side side : BOTH_SIDES) {
        const std::vector<Renamed> renamed = join_neighbours(sim.buildings, side);
        collect_operational_hqs(sim.buildings, side, hqs);
        const auto stands = [&](ColonyId colony) { return std::ranges::count(hqs, colony, &HqSite::colony) != 0; };
        for (u32 unit = 0; unit < unit_count(sim); ++unit) {
            ColonyId& colony = sim.unit_colony[unit];
            if (sim.unit_side[unit] != side || stands(colony)) continue;
            const auto joined = std::ranges::find(renamed, colony, &Renamed::from);
            colony = joined != renamed.end() ? joined->to : 0;
        }
    }
}

} // namespace vantrel::simulation
