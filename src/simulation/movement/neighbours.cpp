#include "simulation/movement/neighbours.h"

#include "base/log.h"
#include "simulation/movement/phases.h"
#include "simulation/movement/robot_loops.h"
#include "simulation/world/simulation.h"

#include <utility>

namespace vantrel::simulation {
namespace {

// Outside every grid, fewer robots than this are simply all looked at.
constexpr usize TOO_MANY_TO_SCAN = 64;
constexpr u64 WARNING_PERIOD_TICKS = 150;

bool warning_due(u64 tick, std::optional<u64>& warned_at) {
    return tick % WARNING_PERIOD_TICKS == 0 && std::exchange(warned_at, tick) != tick;
}

void list_actors(const Simulation& sim, std::vector<u32>& actors) {
    list_robots(sim, actors, [&](u32 unit) { return acts_in_world(sim, unit); });
}

DVec3 centre_of(const Neighbourhood& nearby, const Robots& robots) {
    return nearby.actors.empty() ? UNSET_PLACE : robots.unit_pos[nearby.actors.front()];
}

SpatialGrid* nearest_grid_holding(Neighbourhood& nearby, DVec3 point) {
    SpatialGrid* best = nullptr;
    for (SpatialGrid& grid : nearby.cluster_grids) {
        if (!grid.square().cell_of(point)) continue;
        if (!best ||
            chord_squared(point, grid.square().plane.centre) < chord_squared(point, best->square().plane.centre))
            best = &grid;
    }
    return best;
}

} // namespace

void refresh_grids(Simulation& sim) {
    Neighbourhood& nearby = sim.scratch.get<Neighbourhood>();
    list_actors(sim, nearby.actors);
    nearby.crowd.clear();
    for (const u32 unit : nearby.actors) nearby.crowd.push_back({sim.unit_pos[unit], unit, sim.unit_side[unit]});
    refresh_cluster_grids(nearby.cluster_grids, nearby.clusters, nearby.crowd);
}

Neighbourhood& refresh_contacts(const Simulation& sim) {
    Neighbourhood& nearby = sim.scratch.get<Neighbourhood>();
    list_actors(sim, nearby.actors);
    sort_contacts(sim, nearby.actors, nearby.contacts);
    return nearby;
}

void sort_contacts(const Simulation& sim, std::span<const u32> robots, ContactGrid& contacts) {
    const Neighbourhood& nearby = sim.scratch.get<Neighbourhood>();
    contacts.rebuild(centre_of(nearby, sim), robots, sim.unit_pos, nearby.actors.size());
}

bool collect_from_grids(const Simulation& sim, DVec3 point, std::vector<u32>& out) {
    Neighbourhood& nearby = sim.scratch.get<Neighbourhood>();
    out.clear();
    if (SpatialGrid* grid = nearest_grid_holding(nearby, point))
        grid->query_cells(*grid->square().cell_of(point), 1, out);
    else if (nearby.actors.size() < TOO_MANY_TO_SCAN)
        out = nearby.actors;
    else
        return false;
    return true;
}

void sort_grids(const Simulation& sim) {
    for (SpatialGrid& grid : sim.scratch.get<Neighbourhood>().cluster_grids) grid.sort_everyone();
}

void grid_collect(const Simulation& sim, DVec3 point, std::vector<u32>& out) {
    Neighbourhood& nearby = sim.scratch.get<Neighbourhood>();
    if (!collect_from_grids(sim, point, out) && warning_due(sim.tick, nearby.collect_warned_at)) {
        log::warn(
            LOG_TARGET,
            "grid_collect: точка вне всех {} кластерных сеток (хвост за капом K={}), живых ≥{} — соседи не собраны (тик {})",
            nearby.cluster_grids.size(), MOST_CLUSTER_GRIDS, TOO_MANY_TO_SCAN, sim.tick);
    }
}

void refresh_presence(const Simulation& sim) {
    Neighbourhood& nearby = sim.scratch.get<Neighbourhood>();
    for (PresenceMap& side : nearby.presence) side.clear(centre_of(nearby, sim));
    for (const u32 unit : nearby.actors) nearby.presence[sim.unit_side[unit]].mark(sim.unit_pos[unit]);
}

bool enemy_may_be_in_range(const Simulation& sim, u32 unit) {
    // Nobody moves farther than that in one tick.
    constexpr f64 HEADWAY_M = 5;
    static_assert(square(angle_of_metres(PresenceMap::REACH_M - HEADWAY_M)) > FIRE_RANGE_SQ);
    const PresenceMap& enemies = sim.scratch.get<Neighbourhood>().presence[1 - sim.unit_side[unit]];
    return enemies.may_be_near(sim.unit_pos[unit]);
}

std::optional<Enemy> grid_nearest_enemy(const Simulation& sim, u32 unit, EnemySearch search) {
    Neighbourhood& nearby = sim.scratch.get<Neighbourhood>();
    const DVec3 position = sim.unit_pos[unit];
    Enemy nearest{0, INF};
    const auto consider = [&](u32 enemy) {
        const f64 apart = chord_squared(position, position_seen_by(sim, unit, enemy));
        if (apart < nearest.chord_squared) nearest = {enemy, apart};
    };

    bool in_a_grid = false;
    for (SpatialGrid& grid : nearby.cluster_grids) {
        const std::optional<GridCell> cell = grid.square().cell_of(position);
        if (!cell) continue;
        in_a_grid = true;
        u32 examined = 0;
        grid.query_enemies(sim.unit_side[unit], *cell, search.reach_cells, [&](u32 enemy) {
            if (!acts_in_world(sim, enemy)) return true;
            consider(enemy);
            return ++examined < search.most_candidates;
        });
    }

    if (!in_a_grid && nearby.actors.size() < TOO_MANY_TO_SCAN) {
        for (const u32 other : nearby.actors) {
            if (sim.unit_side[other] != sim.unit_side[unit] && acts_in_world(sim, other)) consider(other);
        }
    } else if (!in_a_grid && warning_due(sim.tick, nearby.enemy_warned_at)) {
        log::warn(LOG_TARGET, "grid_nearest_enemy: точка вне всех {} кластерных сеток, живых ≥{} (тик {})",
                  nearby.cluster_grids.size(), TOO_MANY_TO_SCAN, sim.tick);
    }
    return nearest.chord_squared < INF ? std::optional(nearest) : std::nullopt;
}

bool grid_may_hold_enemy(const Simulation& sim, u32 unit, EnemySearch search) {
    bool in_a_grid = false;
    bool met = false;
    for (SpatialGrid& grid : sim.scratch.get<Neighbourhood>().cluster_grids) {
        const std::optional<GridCell> cell = grid.square().cell_of(sim.unit_pos[unit]);
        if (!cell) continue;
        in_a_grid = true;
        grid.query_enemies(sim.unit_side[unit], *cell, search.reach_cells, [&](u32) {
            met = true;
            return false;
        });
    }
    return met || !in_a_grid;
}

void sort_grids_by_side(const Simulation& sim) {
    for (SpatialGrid& grid : sim.scratch.get<Neighbourhood>().cluster_grids) grid.sort_sides();
}

} // namespace vantrel::simulation
