#include "simulation/gathering/reports.h"

#include "base/log.h"
#include "simulation/gathering/gather.h"
#include "simulation/world/headquarters.h"
#include "simulation/world/holds.h"

namespace vantrel::simulation {
namespace {

void print_colony_range(const Simulation& sim, Side side) {
    std::vector<HqSite> hqs;
    collect_operational_hqs(sim.buildings, side, hqs);
    u32 hands = 0, automatic = 0, ordered = 0, strays = 0;
    f64 farthest_m = 0;
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!is_free(sim, unit, side, hold::Dead | hold::Aboard)) continue;
        ++hands;
        if (!sim.unit_deposit[unit].in(sim.deposits)) continue;
        ++(sim.unit_gathering[unit] ? ordered : automatic);
        const DVec3 deposit = sim.deposits[sim.unit_deposit[unit]].normal;
        const HqSite* hq = home_hq(hqs, sim.unit_colony[unit], sim.unit_pos[unit]);
        if (sim.unit_gathering[unit] || deposit_serves_hq(hqs, deposit, hq)) continue;
        ++strays;
        farthest_m = max(farthest_m, distance_m(hq->position, deposit));
    }
    if (hands == 0) return;
    log::print(
        "COLONYRANGE t={} f={} человек={} штабов={} рук={} авто-сборщиков={} ручных={} ВНЕ КОЛОНИИ={} макс={:.0f} м",
        sim.tick, side, keeps_to_colonies(sim, side) ? "да" : "нет", hqs.size(), hands, automatic, ordered, strays,
        farthest_m);
}

void print_role_changes(const Simulation& sim, Side side) {
    u32 hands = 0;
    u64 changes = 0;
    RobotIndex worst;
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!is_free(sim, unit, side, hold::Dead)) continue;
        ++hands;
        changes += sim.unit_role_changes[unit];
        if (!worst || sim.unit_role_changes[unit] > sim.unit_role_changes[worst]) worst = unit;
    }
    if (hands == 0) return;
    log::print("ROLEDBG t={} f={} рук={} смен ролей всего={} худшая=#{} ({})", sim.tick, side, hands, changes,
               worst.value, sim.unit_role_changes[worst]);
}

} // namespace

void print_gathering_reports(const Simulation& sim) {
    for (const Side side : BOTH_SIDES)
        if (sim.config.colonyrange) print_colony_range(sim, side);
    for (const Side side : BOTH_SIDES)
        if (sim.config.roledbg) print_role_changes(sim, side);
}

} // namespace vantrel::simulation
