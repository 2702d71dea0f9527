#include "simulation/gathering/gather.h"

#include "base/log.h"
#include "simulation/gathering/cycle.h"
#include "simulation/logistics/port_walks.h"
#include "simulation/logistics/stores.h"
#include "simulation/sites/deposits.h"
#include "simulation/world/holds.h"
#include "simulation/world/unit_task.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

struct GatherScratch {
    std::vector<RobotIndex> units;
};

bool is_open_to_gatherers(const Simulation& sim, Side side, DepositIndex deposit) {
    if (const BuildingIndex linked = linked_extractor(sim, side, deposit)) {
        const Building& extractor = sim.buildings[linked];
        if (extractor.carriers != 0 || content_of(extractor, Good::Regolith) >= FULL_LOAD) return true;
        log::info(LOG_TARGET,
                  "BUS Gather: экстрактор залежи #{} остановлен (лимит 0, контейнер пуст) — приказ отклонён (тик {})",
                  deposit.value, sim.tick);
        return false;
    }
    if (!is_under_extractor(sim, sim.deposits[deposit])) return true;
    log::info(LOG_TARGET, "BUS Gather: залежь #{} занята экстрактором — ручной сбор запрещён (тик {})", deposit.value,
              sim.tick);
    return false;
}

// Each robot once, in index order.
std::span<const RobotIndex> robots_meant(const Simulation& sim, std::span<const RobotIndex> listed) {
    std::vector<RobotIndex>& units = sim.scratch.get<GatherScratch>().units;
    units.assign(listed.begin(), listed.end());
    for (u32 unit = 0; listed.empty() && unit < unit_count(sim); ++unit)
        if (sim.unit_selected[unit]) units.push_back(unit);
    std::erase_if(units, [&](RobotIndex unit) { return !unit.in(sim.unit_pos); });
    std::ranges::sort(units);
    units.erase(std::ranges::unique(units).begin(), units.end());
    return units;
}

void send_to_deposit(Simulation& sim, RobotIndex unit, DepositIndex deposit) {
    if (held_by(sim, unit, hold::Workshop | hold::CarrierJob)) reset_unit_task(sim, unit);
    // Dug on top of something else, the whole load would be booked as one good.
    if (sim.unit_load_kind[unit] != load_kind_of(sim.deposits[deposit])) nearest_dropoff(sim, unit);
    if (held_by(sim, unit, hold::AtPort) && !held_by(sim, unit, hold::Load)) leave_port(sim, unit);

    sim.unit_deposit[unit] = deposit;
    begin_role(sim, unit);
    sim.unit_tow_hopper[unit] = NO_INDEX;
    sim.unit_attack_target[unit] = NO_INDEX;
    sim.unit_attack_building[unit] = NO_INDEX;
    sim.has_move[unit] = false;
    sim.unit_obstacles_ready[unit] = false;
}

} // namespace

void stop_gathering(Simulation& sim, RobotIndex unit) {
    sim.unit_deposit[unit] = NO_INDEX;
    sim.unit_has_load[unit] = false;
}

void gather(Simulation& sim, Side side, std::span<const RobotIndex> units, DepositIndex deposit, bool ordered) {
    if (!deposit.in(sim.deposits) || !is_open_to_gatherers(sim, side, deposit)) return;
    u32 assigned = 0;
    for (const RobotIndex unit : robots_meant(sim, units)) {
        if (!is_free(sim, unit, side, hold::Absent | hold::Site)) continue;
        if (held_by(sim, unit, hold::Workshop) && !is_idle_crew(sim, unit)) continue;
        if (sim.unit_deposit[unit] != deposit) send_to_deposit(sim, unit, deposit);
        sim.unit_gathering[unit] = ordered;
        ++assigned;
    }
    log::info(LOG_TARGET, "BUS Gather: залежь #{} назначена {} вантрелам (тик {})", deposit.value, assigned, sim.tick);
}

void execute(Simulation& sim, const cmd::Gather& command) {
    gather(sim, command.faction, command.ids, command.deposit, true);
}

void execute(Simulation& sim, const cmd::GatherAt& command) {
    gather(sim, command.faction, command.ids, deposit_at(sim, normalize(command.normal), command.cell), true);
}

void execute(Simulation& sim, const cmd::SetDeposits& command) { set_deposits(sim, command.deposits); }

void execute(Simulation& sim, const cmd::RegenDeposits& command) {
    regen_deposits_near(sim, command.focus, command.radius_m);
}

} // namespace vantrel::simulation
