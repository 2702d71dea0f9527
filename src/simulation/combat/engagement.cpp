#include "simulation/combat/engagement.h"

#include "simulation/movement/neighbours.h"
#include "simulation/movement/path_planning.h"
#include "simulation/movement/robot_loops.h"
#include "simulation/world/simulation.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr EnemySearch WATCH{.reach_cells = 2, .most_candidates = 48};
constexpr EnemySearch HUNT{.reach_cells = 3, .most_candidates = 96};
constexpr f64 EDGE_RANGE = angle_of_metres(4);

bool is_enemy_of(const Simulation& sim, u32 unit, RobotIndex other) {
    return other.in(sim.unit_pos) && acts_in_world(sim, other) && sim.unit_side[other] != sim.unit_side[unit];
}

bool is_enemy_of(const Simulation& sim, u32 unit, BuildingIndex building) {
    return building.in(sim.buildings) && sim.buildings[building].faction != sim.unit_side[unit] &&
           sim.buildings[building].health > 0;
}

bool is_hunter(const Simulation& sim, u32 unit) { return sim.at_war && sim.stance_aggressive[sim.unit_side[unit]]; }

bool in_range(const Simulation& sim, u32 unit, DVec3 target) {
    return chord_squared(sim.unit_pos[unit], target) <= FIRE_RANGE_SQ;
}

// A building as wide as a landing pad keeps robots out of range of its centre, so range counts from its edge.
bool at_edge_of_wide(const Simulation& sim, u32 unit, DVec3 target) {
    return std::ranges::any_of(sim.unit_obstacles[unit], [&](const Obstacle& cover) {
        return square(cover.radius + UNIT_CLEARANCE) > FIRE_RANGE_SQ &&
               chord_squared(cover.centre, target) < square(cover.radius) &&
               chord_squared(cover.centre, sim.unit_pos[unit]) < square(cover.radius + EDGE_RANGE);
    });
}

// Closes in, or turns and fires. Hits are only collected here.
void engage(Simulation& sim, u32 unit, DVec3 target, bool within_range, f32& damage_taken, Stride stride,
            const TurnLimit& turn) {
    const DVec3 position = sim.unit_pos[unit];
    if (!within_range) {
        sim.unit_state[unit] = UnitState::Walking;
        // The enemy walks too. The way around what lies between holds until it has gone as far as it is away.
        const f64 away_m = metres_between(position, target);
        step_unit_toward(sim, unit, next_waypoint(sim, unit, target, away_m).value_or(target), stride);
        return;
    }
    sim.unit_state[unit] = UnitState::Fighting;
    sim.unit_heading[unit] = turn.turn(position, sim.unit_heading[unit], tangent_toward(position, target));
    if (sim.unit_reload[unit] > 0) return;
    damage_taken += SHOT_DAMAGE;
    sim.unit_reload[unit] = SHOT_RELOAD_S;
}

void engage_unit(Simulation& sim, u32 unit, RobotIndex target, Stride stride, const TurnLimit& turn) {
    const DVec3 place = position_seen_by(sim, unit, target);
    engage(sim, unit, place, in_range(sim, unit, place), sim.unit_damage_taken[target], stride, turn);
}

} // namespace

bool follow_attack_order(Simulation& sim, u32 unit, Stride stride, const TurnLimit& turn) {
    RobotIndex& robot = sim.unit_attack_target[unit];
    if (is_enemy_of(sim, unit, robot)) {
        engage_unit(sim, unit, robot, stride, turn);
        return true;
    }
    robot = NO_INDEX;

    BuildingIndex& building = sim.unit_attack_building[unit];
    if (is_enemy_of(sim, unit, building)) {
        const DVec3 place = sim.buildings[building].normal;
        const bool within_range = in_range(sim, unit, place) || at_edge_of_wide(sim, unit, place);
        engage(sim, unit, place, within_range, sim.building_damage_taken[building], stride, turn);
        return true;
    }
    building = NO_INDEX;
    return false;
}

bool fire_at_will(Simulation& sim, u32 unit, Stride stride, const TurnLimit& turn) {
    if (!sim.at_war || !enemy_may_be_in_range(sim, unit)) return false;
    const std::optional<Enemy> enemy = grid_nearest_enemy(sim, unit, WATCH);
    if (!enemy || enemy->chord_squared > FIRE_RANGE_SQ) return false;
    sim.unit_auto_target[unit] = enemy->unit;
    engage_unit(sim, unit, enemy->unit, stride, turn);
    return true;
}

bool hunt(Simulation& sim, u32 unit, Stride stride, const TurnLimit& turn) {
    RobotIndex& target = sim.unit_auto_target[unit];
    if (!is_hunter(sim, unit)) {
        target = NO_INDEX;
    } else if (!is_enemy_of(sim, unit, target)) {
        const std::optional<Enemy> enemy = grid_nearest_enemy(sim, unit, HUNT);
        target = enemy ? RobotIndex{enemy->unit} : RobotIndex{};
    }
    if (target) engage_unit(sim, unit, target, stride, turn);
    return bool{target};
}

bool has_attack_order(const Simulation& sim, u32 unit) {
    return sim.unit_attack_target[unit] || sim.unit_attack_building[unit];
}

void find_way_to_target(Simulation& sim, u32 unit) {
    const RobotIndex robot = sim.unit_attack_target[unit];
    const BuildingIndex building = sim.unit_attack_building[unit];
    if (is_enemy_of(sim, unit, robot))
        plan_unit_path(sim, unit, sim.unit_pos[robot], sim.counters);
    else if (is_enemy_of(sim, unit, building))
        plan_unit_path(sim, unit, sim.buildings[building].normal, sim.counters);
}

bool may_fire_at_will(const Simulation& sim, u32 unit) {
    return sim.at_war && enemy_may_be_in_range(sim, unit) && grid_may_hold_enemy(sim, unit, WATCH);
}

bool may_hunt(const Simulation& sim, u32 unit) {
    return is_hunter(sim, unit) && (sim.unit_auto_target[unit] || grid_may_hold_enemy(sim, unit, HUNT));
}

} // namespace vantrel::simulation
