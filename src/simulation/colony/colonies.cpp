#include "simulation/colony/colonies.h"

#include "simulation/sites/site_rules.h"
#include "simulation/world/holds.h"
#include "simulation/world/home.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr f64 FOUNDING_RANGE_M = 200;

struct Neighbourhood {
    std::vector<HqSite> hqs;
};

// Also through others that stand between them, and in whatever order they were built: the older number holds for all.
void join_neighbours(Simulation& sim, std::span<HqSite> hqs, f64 range_m) {
    for (usize k = 1; k < hqs.size(); ++k) {
        for (const HqSite& earlier : hqs.first(k)) {
            const auto [older, younger] = std::minmax({earlier.colony, hqs[k].colony});
            if (older == 0 || older == younger || !is_within(earlier.position, hqs[k].position, range_m)) continue;
            for (HqSite& hq : hqs)
                if (hq.colony == younger) hq.colony = older;
            for (Building& base : sim.buildings)
                if (base.colony == younger) base.colony = older;
            std::ranges::replace(sim.unit_colony, younger, older);
        }
    }
}

bool is_building(const Simulation& sim, RobotIndex unit) {
    const std::vector<u8>& active = sim.sides[sim.unit_side[unit]].site_active;
    return sim.unit_build_site[unit].in(active) && active[sim.unit_build_site[unit]];
}

} // namespace

void found_colony(Simulation& sim, Building& base) {
    base.colony = ++sim.colony_counter;
    std::vector<HqSite> hqs;
    collect_operational_hqs(sim.buildings, base.faction, hqs);
    const f64 range_m = run_by(sim, base.faction) == RunBy::Player ? HOME_RANGE_M : FOUNDING_RANGE_M;
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        if (is_free(sim, unit, base.faction, hold::Dead) && is_within(sim.unit_pos[unit], base.normal, range_m) &&
            nearest_colony(hqs, sim.unit_pos[unit]) == base.colony)
            sim.unit_colony[unit] = base.colony;
}

void settle_colonies(Simulation& sim) {
    std::vector<HqSite> hqs;
    for (const Side side : BOTH_SIDES) {
        collect_operational_hqs(sim.buildings, side, hqs);
        join_neighbours(sim, hqs, run_by(sim, side) == RunBy::Player ? HOME_RANGE_M : BUILD_ZONE_M);
        for (u32 unit = 0; unit < unit_count(sim); ++unit)
            if (sim.unit_side[unit] == side && std::ranges::count(hqs, sim.unit_colony[unit], &HqSite::colony) == 0)
                sim.unit_colony[unit] = 0;
    }
}

void settle_beside_hqs(Simulation& sim, Side side) {
    std::vector<HqSite>& hqs = sim.scratch.get<Neighbourhood>().hqs;
    collect_operational_hqs(sim.buildings, side, hqs);
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!is_free(sim, unit, side, hold::Absent | hold::Order)) continue;
        if (is_busy(sim, unit) && !is_building(sim, unit)) continue;
        const HqSite* hq = nearest_hq(hqs, sim.unit_pos[unit]);
        if (hq && is_within(sim.unit_pos[unit], hq->position, BESIDE_HQ_M)) sim.unit_colony[unit] = hq->colony;
    }
}

} // namespace vantrel::simulation
