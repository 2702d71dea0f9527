#include "simulation/movement/stepping.h"

#include "simulation/movement/move_debug.h"
#include "simulation/movement/move_goal.h"
#include "simulation/movement/obstacle_list.h"
#include "simulation/navigation/short_range.h"
#include "simulation/world/simulation.h"

namespace vantrel::simulation {
namespace {

// Along an obstacle's edge the steered direction jumps from tick to tick, so it is blended with the last one.
DVec3 steadied(DVec3 position, DVec3 last_direction, DVec3 direction) {
    static const TurnLimit limit(0.35);
    const DVec3 tangent = reject(last_direction, position);
    if (length_squared(tangent) <= 1e-9) return direction;
    const DVec3 last = normalize(tangent);
    return limit.turn(position, last, normalize_or(direction * 0.55 + last * 0.45, direction));
}

// `direction` is a unit tangent.
void take_step(Simulation& sim, u32 unit, DVec3 direction, Stride stride) {
    const DVec3 position = sim.unit_pos[unit];
    stride.counters.steer_obstacle_tests += sim.unit_obstacles[unit].size();
    // The narrowest steering margin is wider than any step, so out of reach also means out of touch.
    if (sim.unit_open_ground[unit].unsteered(position)) {
        sim.unit_move_dir[unit] = direction;
        sim.unit_pos[unit] = short_step(position, direction, stride.step);
        return;
    }

    const Surroundings around = surroundings_of(sim, unit);
    const Steering steering = steer_around_obstacles(position, direction, around, close_obstacles(sim, unit, position));
    const DVec3 way =
        steering.sliding ? steadied(position, sim.unit_move_dir[unit], steering.direction) : steering.direction;
    const DVec3 next = short_step(position, way, stride.step);
    const bool touches = any_in_touch(next, around.obstacles, UNIT_CLEARANCE, close_obstacles(sim, unit, next));
    PushOutCost cost;
    sim.unit_move_dir[unit] = way;
    sim.unit_pos[unit] = touches ? push_out_of_obstacles(next, around, cost) : next;
    book(sim, cost, stride.counters);
}

} // namespace

void step_unit(Simulation& sim, u32 unit, DVec3 direction, Stride stride) {
    if (sim.config.movedbg) ++move_statistics(sim).steps;
    take_step(sim, unit, normalize_or_zero(reject(direction, sim.unit_pos[unit])), stride);
}

void step_unit_toward(Simulation& sim, u32 unit, DVec3 target, Stride stride) {
    if (sim.config.movedbg) ++move_statistics(sim).steps_toward;
    const DVec3 position = sim.unit_pos[unit];
    const f64 left_sq = chord_squared(position, target);
    if (left_sq < square(stride.step)) stride.step = std::sqrt(left_sq);
    take_step(sim, unit, tangent_toward(position, target), stride);
}

bool presses_on_obstacle(const Simulation& sim, u32 unit, f64 gap_m) {
    const DVec3 position = sim.unit_pos[unit];
    return !sim.unit_open_ground[unit].untouched(position) &&
           circle_holding(position, sim.unit_obstacles[unit], UNIT_CLEARANCE + angle_of_metres(gap_m));
}

Surroundings surroundings_of(const Simulation& sim, u32 unit) {
    return {sim.unit_obstacles[unit], UNIT_CLEARANCE, resolve_move_goal(sim, unit)};
}

void book(const Simulation& sim, PushOutCost cost, TickCounters& counters) {
    counters.pushout_obstacle_tests += cost.obstacle_tests;
    if (sim.config.movedbg) move_statistics(sim).pushouts += cost.pushes;
}

} // namespace vantrel::simulation
