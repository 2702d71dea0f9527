#include "simulation/commands/unit_orders.h"

#include "simulation/hoppers/orders.h"
#include "simulation/movement/group_move.h"
#include "simulation/world/buildings.h"
#include "simulation/world/sides.h"
#include "simulation/world/unit_task.h"
#include "simulation/world/war.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

using cmd::RobotList;

constexpr i16 BOARDING_WAIT_TICKS = 2 * TICKS_PER_MINUTE;

bool is_live_robot(const Robots& robots, RobotIndex unit) { return unit.in(robots.unit_pos) && is_alive(robots, unit); }

RobotList selected_robots(const Simulation& sim) {
    RobotList units;
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        if (sim.unit_selected[unit] && acts_in_world(sim, unit)) units.push_back(unit);
    return units;
}

// A robot that is listed twice counts once: it would otherwise leave a gap in the formation.
RobotList listed_robots(const Robots& robots, const RobotList& ids, Side side) {
    RobotList units;
    std::vector<bool> taken(unit_count(robots));
    for (const RobotIndex unit : ids) {
        if (!unit.in(taken) || taken[unit] || robots.unit_side[unit] != side || !acts_in_world(robots, unit)) continue;
        taken[unit] = true;
        units.push_back(unit);
    }
    return units;
}

// A player gathers robots beside a hopper before he sends them aboard.
bool is_boarding_place(const Simulation& sim, Side side, DVec3 target) {
    return run_by(sim, side) == RunBy::Player && std::ranges::any_of(sim.hoppers, [&](const Hopper& hopper) {
               return hopper.side == side && hopper.state == HopperState::Ready &&
                      is_within(target, hopper.pos, BOARDING_REACH_M);
           });
}

// The robots join the colony of their side that lies nearest to the target.
void march(Simulation& sim, const RobotList& units, DVec3 target) {
    const PerSide<ColonyId> colonies{nearest_colony(sim.buildings, 0, target),
                                     nearest_colony(sim.buildings, 1, target)};
    const PerSide<bool> boarding{is_boarding_place(sim, 0, target), is_boarding_place(sim, 1, target)};
    for (const RobotIndex unit : units) {
        reset_unit_task(sim, unit);
        sim.recruit_cooldown[unit] = boarding[sim.unit_side[unit]] ? BOARDING_WAIT_TICKS : i16{0};
        if (const ColonyId colony = colonies[sim.unit_side[unit]]) sim.unit_colony[unit] = colony;
    }
    order_move(sim, target, units);
}

// Each of these tells whether any robot took the order; none attacks its own side.
bool attack(Simulation& sim, const RobotList& units, Side victim, RobotIndex enemy, BuildingIndex building) {
    bool any = false;
    for (const RobotIndex unit : units) {
        if (sim.unit_side[unit] == victim) continue;
        // A second click on the same enemy must not send it back into a dead end.
        if (sim.unit_attack_target[unit] != enemy || sim.unit_attack_building[unit] != building)
            sim.unit_waypoints[unit].clear();
        take_over_unit(sim, unit);
        sim.unit_attack_target[unit] = enemy;
        sim.unit_attack_building[unit] = building;
        any = true;
    }
    return any;
}

bool attack_robot(Simulation& sim, const RobotList& units, RobotIndex enemy) {
    return enemy.in(sim.unit_pos) && acts_in_world(sim, enemy) &&
           attack(sim, units, sim.unit_side[enemy], enemy, NO_INDEX);
}

bool attack_building(Simulation& sim, const RobotList& units, BuildingIndex building) {
    return building.in(sim.buildings) && attack(sim, units, sim.buildings[building].faction, NO_INDEX, building);
}

} // namespace

void execute(Simulation& sim, const cmd::Select& command) {
    if (!command.additive) execute(sim, cmd::ClearSelection{});
    const bool watches_only = run_by(sim, 0) == RunBy::Commander;
    const bool either_side = is_shared(sim) || watches_only;
    for (const RobotIndex unit : command.ids)
        if (is_live_robot(sim, unit) && (either_side || sim.unit_side[unit] == 0)) sim.unit_selected[unit] = true;
}

void execute(Simulation& sim, const cmd::ClearSelection&) { std::ranges::fill(sim.unit_selected, u8{0}); }

void execute(Simulation& sim, const cmd::Move& command) { march(sim, selected_robots(sim), normalize(command.target)); }

void execute(Simulation& sim, const cmd::Attack& command) {
    if (attack_robot(sim, selected_robots(sim), command.enemy)) start_war(sim, 0, "ручная атака юнита");
}

void execute(Simulation& sim, const cmd::AttackBuilding& command) {
    if (attack_building(sim, selected_robots(sim), command.building)) start_war(sim, 0, "ручная атака здания");
}

void execute(Simulation& sim, const cmd::MatchOrder& command) {
    const RobotList units = listed_robots(sim, command.ids, command.faction);
    if (!units.empty()) march(sim, units, normalize(command.target));
}

void execute(Simulation& sim, const cmd::MatchAttack& command) {
    if (attack_robot(sim, listed_robots(sim, command.ids, command.faction), command.enemy))
        start_war(sim, command.faction, "атака командира по юниту");
}

void execute(Simulation& sim, const cmd::MatchAttackBuilding& command) {
    if (attack_building(sim, listed_robots(sim, command.ids, command.faction), command.building))
        start_war(sim, command.faction, "атака командира по зданию");
}

} // namespace vantrel::simulation
