#include "simulation/movement/goal_walk.h"

#include "simulation/movement/group_move.h"
#include "simulation/movement/move_debug.h"
#include "simulation/movement/path_planning.h"
#include "simulation/movement/robot_loops.h"
#include "simulation/navigation/arcs.h"
#include "simulation/navigation/short_range.h"
#include "simulation/world/holds.h"
#include "simulation/world/simulation.h"

namespace vantrel::simulation {
namespace {

constexpr f64 CARROT_AHEAD = angle_of_metres(12);
constexpr f64 ASTRAY = 2 * CARROT_AHEAD; // from the carrot
constexpr u64 REJOIN_PERIOD_TICKS = 15;
constexpr f64 SHORTEST_LOOKAHEAD_M = 45;
constexpr f64 WIDEST_FLOW_SINK_M = 60;

// Gaps to the group mate ahead.
constexpr f32 STOP_GAP_M = 1.7f;
constexpr f32 RESUME_GAP_M = 2.1f;
constexpr f32 FREE_GAP_M = 2.2f;

constexpr f64 ROCK_AT_GOAL_SIGHT_M = 15;
constexpr f64 LEAST_HEADWAY = angle_of_metres(0.05);
constexpr f64 ALMOST_THERE = angle_of_metres(10);
constexpr u16 MOST_STALL_TICKS = 45;
constexpr u32 SIDE_STEP_AFTER_TICKS = 90;
constexpr u32 REPLAN_PERIOD_TICKS = 180;

void end_move(Simulation& sim, u32 unit, StopReason reason) {
    mark_stop(sim, reason);
    sim.has_move[unit] = 0;
    sim.unit_state[unit] = UnitState::Idle;
}

void move_goal_off_small_rock(Simulation& sim, u32 unit) {
    DVec3& goal = sim.unit_goal[unit];
    if (sim.unit_state[unit] != UnitState::Walking || !is_within(sim.unit_pos[unit], goal, ROCK_AT_GOAL_SIGHT_M))
        return;
    for (const Obstacle& rock : sim.unit_obstacles[unit]) {
        const f64 reach = rock.radius + UNIT_CLEARANCE;
        if (rock.radius >= SMALL_ROCK_RADIUS || chord_squared(rock.centre, goal) >= reach * reach) continue;
        const DVec3 toward = chord(rock.centre, goal) < 1e-12 ? sim.unit_pos[unit] : goal;
        goal = short_step(rock.centre, tangent_toward(rock.centre, toward), reach + angle_of_metres(1));
        return;
    }
}

f64 lookahead_m(const Simulation& sim, u32 unit) { return max(sim.unit_lookahead[unit], SHORTEST_LOOKAHEAD_M); }

// The way out of a factory or down a ramp comes before the group's route.
const MoveGroup* guiding_group(const Simulation& sim, u32 unit) {
    return sim.exit_ticks[unit] == 0 ? find_group(sim, sim.unit_group_id[unit]) : nullptr;
}

// The share of its step that the mates ahead leave the robot; 0 while it waits.
f32 pace_behind_mates(Simulation& sim, u32 unit) {
    const f32 gap = sim.unit_gap_ahead[unit];
    sim.queue_wait[unit] = gap < (sim.queue_wait[unit] ? RESUME_GAP_M : STOP_GAP_M);
    if (sim.queue_wait[unit]) return 0;
    return gap < FREE_GAP_M ? clamp(2 * (gap - STOP_GAP_M), 0.15f, 1.0f) : 1;
}

// True when the robot is almost there but has long stopped getting closer.
bool stalls(Simulation& sim, u32 unit) {
    const f32 gap = static_cast<f32>(chord(sim.unit_pos[unit], sim.unit_goal[unit]));
    u16& ticks = sim.unit_stall_ticks[unit];
    if (sim.unit_best_gap[unit] > gap + static_cast<f32>(LEAST_HEADWAY)) {
        sim.unit_best_gap[unit] = gap;
        ticks = 0;
        return false;
    }
    ticks = saturating_add(ticks, 1);
    if (ticks <= MOST_STALL_TICKS || gap >= ALMOST_THERE) return false;
    ticks = 0;
    return true;
}

bool corridor_blocked(const Simulation& sim, u32 unit, DVec3 aim, TickCounters& counters) {
    const OpenGround& open = sim.unit_open_ground[unit];
    if (open.untouched(sim.unit_pos[unit]) && open.untouched(aim)) return false;
    return way_blocked(sim.unit_pos[unit], aim, sim.unit_obstacles[unit], counters);
}

bool needs_flow(const Simulation& sim, u32 unit, std::optional<DVec3> carrot, TickCounters& counters) {
    const DVec3 position = sim.unit_pos[unit];
    const DVec3 target = sim.unit_move_target[unit];
    const auto blocked = [&](DVec3 aim) { return corridor_blocked(sim, unit, aim, counters); };
    if (carrot) return blocked(*carrot);
    if (farther_than(position, target, lookahead_m(sim, unit))) return true;
    // The flow ends at the target. Close to that, or with it in plain sight, it only draws a robot away from its slot.
    const f64 sink_m = min(lookahead_m(sim, unit) - SHORTEST_LOOKAHEAD_M, WIDEST_FLOW_SINK_M);
    return !is_within(position, target, sink_m) && blocked(sim.unit_goal[unit]) && blocked(target);
}

// The flow, bent a little toward the robot's own lane so that a group does not thin into one file.
std::optional<DVec3> flow_direction(const Simulation& sim, u32 unit, const MoveGroup& group) {
    const DVec3 position = sim.unit_pos[unit];
    const std::optional<DVec3> flow = group.flow ? group.flow->direction_at(position) : std::nullopt;
    if (!flow) return std::nullopt;
    const f64 bias = clamp(sim.unit_path_lateral[unit] * PLANET_RADIUS_M / 12, -0.45, 0.45);
    return *flow + cross(position, *flow) * bias;
}

void step_along_or_toward(Simulation& sim, u32 unit, std::optional<DVec3> direction, DVec3 target, Stride stride) {
    if (direction)
        step_unit(sim, unit, *direction, stride);
    else
        step_unit_toward(sim, unit, target, stride);
}

} // namespace

bool arrive_or_set_out(Simulation& sim, u32 unit) {
    if (!held_by(sim, unit, hold::WorkButTowing)) move_goal_off_small_rock(sim, unit);
    const bool arrived = chord_squared(sim.unit_pos[unit], sim.unit_goal[unit]) <= ARRIVE_DIST_SQ;
    if (arrived)
        end_move(sim, unit, StopReason::Arrived);
    else
        sim.unit_state[unit] = UnitState::Walking;
    return arrived;
}

void walk_to_work(Simulation& sim, u32 unit, Stride stride) {
    if (stalls(sim, unit)) return end_move(sim, unit, StopReason::Stalled);
    const DVec3 position = sim.unit_pos[unit];
    const DVec3 goal = sim.unit_goal[unit];
    std::optional<DVec3> corner = next_waypoint(sim, unit, goal);

    const u32 held_up_ticks = saturating_sub(sim.stuck_ticks[unit], SIDE_STEP_AFTER_TICKS);
    if (!corner && held_up_ticks > 0 && held_up_ticks % REPLAN_PERIOD_TICKS == 0) {
        plan_unit_path(sim, unit, goal, stride.counters);
        corner = next_waypoint(sim, unit, goal);
    }
    if (corner) return step_unit_toward(sim, unit, *corner, stride);
    if (held_up_ticks == 0) return step_unit_toward(sim, unit, goal, stride);
    step_along_or_toward(sim, unit, side_step_direction(position, goal, surroundings_of(sim, unit), unit % 2 == 1),
                         goal, stride);
}

std::optional<DVec3> follow_route(Simulation& sim, u32 unit) {
    const MoveGroup* group = guiding_group(sim, unit);
    if (!group) return std::nullopt;
    f64& progress = sim.unit_path_progress[unit];
    if ((group->length - progress) * PLANET_RADIUS_M <= lookahead_m(sim, unit)) return std::nullopt;
    const auto [carrot, ahead] = walk_polyline(group->path, progress + CARROT_AHEAD);
    progress = min(max(progress + CARROT_AHEAD + dot(sim.unit_pos[unit] - carrot, ahead), progress), group->length);
    const DVec3 aim = short_step(carrot, cross(carrot, ahead), sim.unit_path_lateral[unit]);
    // Who passes a corner another way stays noted before it, and would be led back there.
    if (due(unit, sim.tick, REJOIN_PERIOD_TICKS) && chord(sim.unit_pos[unit], aim) > ASTRAY)
        progress = nearest_along_polyline(group->path, progress, sim.unit_pos[unit]);
    return aim;
}

void rejoin_route(Simulation& sim, u32 unit) {
    if (sim.exit_ticks[unit] != 0) return;
    const MoveGroup* group = find_group(sim, sim.unit_group_id[unit]);
    const std::optional<DVec3> carrot = follow_route(sim, unit);
    const bool astray = carrot && chord(sim.unit_pos[unit], *carrot) > ASTRAY;
    if (!astray && !presses_on_obstacle(sim, unit, 0.5)) return;

    const DVec3 goal = sim.unit_goal[unit];
    DVec3 aim = carrot ? walk_polyline(group->path, sim.unit_path_progress[unit] + 5 * CARROT_AHEAD).position : goal;
    // Who left the route early may be far ahead of the place that is noted for him, and would be led back to it.
    if (chord_squared(aim, goal) > chord_squared(sim.unit_pos[unit], goal)) aim = goal;
    plan_unit_path(sim, unit, aim, sim.counters);
    // With the way clear it goes straight there. The group's flow would only turn it back at the next corner.
    if (sim.unit_waypoints[unit].empty()) sim.unit_waypoints[unit] = {aim};
    sim.unit_path_goal[unit] = goal;
}

void walk_under_order(Simulation& sim, u32 unit, std::optional<DVec3> carrot, Stride stride) {
    const f32 pace = pace_behind_mates(sim, unit);
    if (pace == 0) {
        ++stride.counters.queue_wait_ticks;
        sim.unit_state[unit] = UnitState::Idle;
        return;
    }
    if (!carrot && stalls(sim, unit)) return end_move(sim, unit, StopReason::Stalled);

    if (const std::optional<DVec3> corner = next_waypoint(sim, unit, sim.unit_goal[unit]))
        return step_unit_toward(sim, unit, *corner, stride * pace);

    const MoveGroup* group = guiding_group(sim, unit);
    const bool flows = group && needs_flow(sim, unit, carrot, stride.counters);
    step_along_or_toward(sim, unit, flows ? flow_direction(sim, unit, *group) : std::nullopt,
                         carrot.value_or(sim.unit_goal[unit]), stride * pace);
}

} // namespace vantrel::simulation
