#include "simulation/role_statistics.h"

#include "base/log.h"
#include "simulation/world/simulation.h"

namespace vantrel::simulation {
namespace {

struct Roles {
    u32 gathering = 0;
    u32 carrying = 0;
    u32 building = 0;
    u32 guarding = 0;
    u32 idle = 0;
};

u32& counter_of(Roles& roles, const Simulation& sim, u32 unit) {
    if (sim.unit_deposit[unit]) return roles.gathering;
    if (sim.unit_workshop_slot[unit] || sim.unit_haul_job[unit] || sim.unit_isru_job[unit] != NO_INDEX)
        return roles.carrying;
    if (sim.unit_build_site[unit]) return roles.building;
    if (sim.unit_guard[unit]) return roles.guarding;
    return sim.unit_group_id[unit] != 0 && sim.has_move[unit] ? roles.building : roles.idle;
}

} // namespace

void print_role_statistics(const Simulation& sim) {
    PerSide<Roles> sides;
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        if (is_alive(sim, unit)) ++counter_of(sides[sim.unit_side[unit]], sim, unit);

    for (const Side side : BOTH_SIDES) {
        const auto [gathering, carrying, building, guarding, idle] = sides[side];
        const u32 working = gathering + carrying + building;
        log::print(
            "ROLES t{} f{}: живых {} | РАБОТА {} (добыча {}, возит {}, строит {}) | охрана {} | без дела {} | война {}",
            sim.tick, side, working + guarding + idle, working, gathering, carrying, building, guarding, idle,
            sim.at_war);
    }
}

} // namespace vantrel::simulation
