#include "simulation/colony/production.h"

#include "base/log.h"
#include "simulation/colony/economy.h"
#include "simulation/logistics/stores.h"
#include "simulation/world/buildings.h"
#include "simulation/world/spawn.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr f32 DEFAULT_ROBOTS_PER_S = 1.0f / 60;
constexpr f32 ALMOST_DONE = 0.999f;
constexpr f64 LONGER_THAN_ANY_QUEUE = 1e10;

bool has_metal(const FactionState& faction) { return faction.factory_metal >= METAL_PER_ROBOT; }

bool is_working(const Building& factory) { return factory.powered && factory.enabled; }

// Without a gate of its own the order goes to the announced factories in turn.
void release_ordered_robot(Simulation& sim, Side side) {
    const FactionState& faction = sim.sides[side];
    const SideDerived& lists = faction.derived;
    if (faction.queue_gate_given || lists.factory_gates.empty()) {
        spawn_factory_unit(sim, faction.queue_gate, faction.queue_rally, side, faction.queue_gate_mark);
    } else {
        const usize turn = faction.vantrel_built % lists.factory_gates.size();
        spawn_factory_unit(sim, lists.factory_gates[turn], lists.factory_rallies[turn], side,
                           lists.factory_gate_marks[turn]);
    }
    log::info(LOG_TARGET, "Фабрика стороны {}: вантрела по заказу построена (очередь {}, металла {:.0f}, тик {})", side,
              faction.queue_count, faction.factory_metal, sim.tick);
}

void run_side_queue(Simulation& sim, Side side, f32 dt) {
    FactionState& faction = sim.sides[side];
    if (faction.queue_count == 0 || !has_metal(faction)) {
        faction.queue_progress = min(faction.queue_progress, ALMOST_DONE);
        return;
    }
    const f32 rate = faction.derived.vantrel_rate > 0 ? faction.derived.vantrel_rate : DEFAULT_ROBOTS_PER_S;
    faction.queue_progress += rate * production_multiplier(faction.derived) * dt;
    u32 due = 0;
    while (faction.queue_progress >= 1 && has_metal(faction)) {
        faction.queue_progress -= 1;
        if (faction.queue_count == 0) break;
        faction.factory_metal -= METAL_PER_ROBOT;
        --faction.queue_count;
        ++due;
    }
    for (; due > 0; --due) release_ordered_robot(sim, side);
}

// At most one robot a tick.
void run_factory_queues(Simulation& sim, Side side, f32 dt) {
    FactionState& faction = sim.sides[side];
    if (!has_metal(faction)) return;
    for (usize index = 0; index < sim.buildings.size(); ++index) {
        Building& factory = sim.buildings[index];
        if (factory.queued == 0 || !is_operational(factory, side, BuildingKind::RoboFactory) || !is_working(factory))
            continue;
        const f32 period_s = objects::spec(*sim.specs, factory.kind).vantrel_period;
        const f32 rate = period_s > 0 ? 1 / period_s : DEFAULT_ROBOTS_PER_S;
        factory.production += rate * production_multiplier(faction.derived) * dt;
        if (factory.production < 1) continue;

        factory.production -= 1;
        --factory.queued;
        faction.factory_metal -= METAL_PER_ROBOT;
        const auto [door, rally] = door_and_rally(*sim.specs, factory);
        spawn_factory_unit(sim, door, rally, side, factory.rally.has_value());
        log::info(
            LOG_TARGET,
            "Фабрика {} стороны {}: вантрела по заказу построена (в очереди этой фабрики {}, металла {:.0f}, тик {})",
            index, side, factory.queued, faction.factory_metal, sim.tick);
        return;
    }
}

std::optional<DVec3> given_gate(DVec3 gate) {
    return length_squared(gate) > 0.5 ? std::optional(normalize(gate)) : std::nullopt;
}

// The side's RoboFactory of the lowest cost, the first of equals; one that costs INF is never taken.
BuildingIndex cheapest_factory(const Simulation& sim, Side side, auto cost_of) {
    BuildingIndex chosen;
    f64 least = INF;
    for (usize index = 0; index < sim.buildings.size(); ++index) {
        const Building& building = sim.buildings[index];
        if (building.faction != side || building.kind != BuildingKind::RoboFactory) continue;
        const f64 cost = cost_of(building);
        if (cost >= least) continue;
        least = cost;
        chosen = index;
    }
    return chosen;
}

f64 door_distance(const Simulation& sim, const Building& factory, DVec3 gate) {
    return chord_squared(door_and_rally(*sim.specs, factory).door, gate);
}

void queue_at_factory(Simulation& sim, Side side, BuildingIndex index) {
    Building& factory = sim.buildings[index];
    FactionState& faction = sim.sides[side];
    const auto [door, rally] = door_and_rally(*sim.specs, factory);
    factory.queued = saturating_add(factory.queued, 1);
    faction.queue_active = true;
    faction.queue_gate = door;
    faction.queue_rally = rally;
    log::info(LOG_TARGET, "BUS QueueVantrel: сторона {}, фабрика {} — очередь {} шт (металл {:.0f}/20, тик {})", side,
              index.value, factory.queued, faction.factory_metal, sim.tick);
}

void queue_at_side(Simulation& sim, Side side, std::optional<DVec3> gate, DVec3 rally) {
    FactionState& faction = sim.sides[side];
    const SideDerived& lists = faction.derived;
    if (!gate && lists.factory_gates.empty())
        return log::info(LOG_TARGET, "BUS QueueVantrel: у стороны {} нет готовой фабрики — отказ", side);

    faction.queue_gate_given = gate.has_value();
    faction.queue_gate = gate ? *gate : lists.factory_gates.front();
    faction.queue_rally = gate ? normalize_or(rally, *gate) : lists.factory_rallies.front();
    faction.queue_gate_mark = !lists.factory_gates.empty() &&
                              lists.factory_gate_marks[nearest_place(lists.factory_gates, faction.queue_gate)];
    faction.queue_active = true;
    faction.queue_progress = 0;
    faction.queue_count = saturating_add(faction.queue_count, 1);
    log::info(LOG_TARGET, "BUS QueueVantrel: сторона {}, очередь {} шт, металла на фабрике {:.0f}/20 (тик {})", side,
              faction.queue_count, faction.factory_metal, sim.tick);
}

void unqueue_at_factory(Simulation& sim, Side side, BuildingIndex index) {
    Building& factory = sim.buildings[index];
    factory.queued = saturating_sub(factory.queued, 1);
    if (factory.queued == 0) factory.production = 0;
    log::info(LOG_TARGET, "BUS UnqueueVantrel: сторона {}, фабрика {} — очередь {} шт (тик {})", side, index.value,
              factory.queued, sim.tick);
}

} // namespace

void produce_robots(Simulation& sim, f32 dt) {
    for (const Side side : BOTH_SIDES) {
        run_side_queue(sim, side, dt);
        run_factory_queues(sim, side, dt);
    }
}

void execute(Simulation& sim, const cmd::QueueVantrel& command) {
    const std::optional<DVec3> gate = given_gate(command.gate);
    const BuildingIndex chosen = cheapest_factory(sim, command.faction, [&](const Building& factory) {
        if (!is_operational(factory)) return INF;
        if (gate) return door_distance(sim, factory, *gate);
        return f64(factory.queued) + (is_working(factory) ? 0 : LONGER_THAN_ANY_QUEUE);
    });
    if (chosen)
        queue_at_factory(sim, command.faction, chosen);
    else
        queue_at_side(sim, command.faction, gate, command.rally);
}

void execute(Simulation& sim, const cmd::UnqueueVantrel& command) {
    const Side side = command.faction;
    FactionState& faction = sim.sides[side];
    const std::optional<DVec3> gate = given_gate(command.gate);
    const BuildingIndex chosen = cheapest_factory(sim, side, [&](const Building& factory) {
        if (gate) return door_distance(sim, factory, *gate);
        return factory.queued > 0 ? -f64(factory.queued) : INF;
    });
    if (chosen)
        unqueue_at_factory(sim, side, chosen);
    else
        faction.queue_count = saturating_sub(faction.queue_count, 1);

    const auto has_orders = [&](const Building& building) { return building.faction == side && building.queued > 0; };
    if (faction.queue_count == 0 && std::ranges::none_of(sim.buildings, has_orders)) faction.queue_progress = 0;
}

} // namespace vantrel::simulation
