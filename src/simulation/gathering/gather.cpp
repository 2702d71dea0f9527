#include "simulation/gathering/gather.h"

#include "base/log.h"
#include "simulation/gathering/cycle.h"
#include "simulation/logistics/port_walks.h"
#include "simulation/logistics/stores.h"
#include "simulation/sites/deposits.h"
#include "simulation/world/holds.h"
#include "simulation/world/home.h"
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
    if (held_by(sim, unit, hold::Carrier)) reset_unit_task(sim, unit);
    // A load has only one kind, so the robot delivers another good before it digs.
    if (held_by(sim, unit, hold::Load) && sim.unit_load_kind[unit] != load_kind_of(sim.deposits[deposit]))
        sim.unit_has_load[unit] = true;
    if (held_by(sim, unit, hold::AtPort) && !held_by(sim, unit, hold::Load)) leave_port(sim, unit);

    sim.unit_deposit[unit] = deposit;
    begin_role(sim, unit);
    sim.unit_tow_hopper[unit] = NO_INDEX;
    sim.unit_attack_target[unit] = NO_INDEX;
    sim.unit_attack_building[unit] = NO_INDEX;
    sim.has_move[unit] = false;
    sim.unit_obstacles_ready[unit] = false;
}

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
        sim.tick, side, keeps_home(sim, side) ? "да" : "нет", hqs.size(), hands, automatic, ordered, strays,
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

void print_gathering_reports(const Simulation& sim) {
    for (const Side side : BOTH_SIDES)
        if (sim.config.colonyrange) print_colony_range(sim, side);
    for (const Side side : BOTH_SIDES)
        if (sim.config.roledbg) print_role_changes(sim, side);
}

} // namespace vantrel::simulation
