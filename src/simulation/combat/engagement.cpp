#include "simulation/combat/engagement.h"

#include "simulation/movement/neighbours.h"
#include "simulation/movement/stepping.h"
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

bool in_range(const Simulation& sim, u32 unit, DVec3 target) {
    return chord_squared(sim.unit_pos[unit], target) <= FIRE_RANGE_SQ;
}

// Nobody gets within range of the centre of a landing pad: what is that wide is shot at from its edge.
bool at_edge_of_wide(const Simulation& sim, u32 unit, DVec3 target) {
    return std::ranges::any_of(sim.unit_obstacles[unit], [&](const Obstacle& cover) {
        return square(cover.radius + UNIT_CLEARANCE) > FIRE_RANGE_SQ &&
               chord_squared(cover.centre, target) < square(cover.radius) &&
               chord_squared(cover.centre, sim.unit_pos[unit]) < square(cover.radius + EDGE_RANGE);
    });
}

// Closes in, or turns and fires. Hits are only collected here.
void engage(Simulation& sim, u32 unit, DVec3 target, bool within_range, f32& damage_taken, Stride stride) {
    const DVec3 position = sim.unit_pos[unit];
    if (!within_range) {
        sim.unit_state[unit] = UnitState::Walking;
        step_unit_toward(sim, unit, target, stride.step);
        return;
    }
    sim.unit_state[unit] = UnitState::Fighting;
    sim.unit_heading[unit] = stride.turn.turn(position, sim.unit_heading[unit], tangent_toward(position, target));
    if (sim.unit_reload[unit] > 0) return;
    damage_taken += SHOT_DAMAGE;
    sim.unit_reload[unit] = SHOT_RELOAD_S;
}

void engage_unit(Simulation& sim, u32 unit, RobotIndex target, Stride stride) {
    const DVec3 place = sim.unit_pos[target];
    engage(sim, unit, place, in_range(sim, unit, place), sim.unit_damage_taken[target], stride);
}

} // namespace

bool follow_attack_order(Simulation& sim, u32 unit, Stride stride) {
    RobotIndex& robot = sim.unit_attack_target[unit];
    if (is_enemy_of(sim, unit, robot)) {
        engage_unit(sim, unit, robot, stride);
        return true;
    }
    robot = NO_INDEX;

    BuildingIndex& building = sim.unit_attack_building[unit];
    if (is_enemy_of(sim, unit, building)) {
        const DVec3 place = sim.buildings[building].normal;
        const bool within_range = in_range(sim, unit, place) || at_edge_of_wide(sim, unit, place);
        engage(sim, unit, place, within_range, sim.building_damage_taken[building], stride);
        return true;
    }
    building = NO_INDEX;
    return false;
}

bool fire_at_will(Simulation& sim, u32 unit, Stride stride) {
    const std::optional<Enemy> enemy = grid_nearest_enemy(sim, unit, WATCH);
    if (!enemy || enemy->chord_squared > FIRE_RANGE_SQ) return false;
    sim.unit_auto_target[unit] = enemy->unit;
    engage_unit(sim, unit, enemy->unit, stride);
    return true;
}

bool hunt(Simulation& sim, u32 unit, Stride stride) {
    RobotIndex& target = sim.unit_auto_target[unit];
    if (!sim.at_war || !sim.stance_aggressive[sim.unit_side[unit]]) {
        target = NO_INDEX;
    } else if (!is_enemy_of(sim, unit, target)) {
        const std::optional<Enemy> enemy = grid_nearest_enemy(sim, unit, HUNT);
        target = enemy ? RobotIndex{enemy->unit} : RobotIndex{};
    }
    if (target) engage_unit(sim, unit, target, stride);
    return bool{target};
}

} // namespace vantrel::simulation
