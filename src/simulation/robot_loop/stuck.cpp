#include "ai_commander/commander.h"
#include "base/log.h"
#include "simulation/combat/engagement.h"
#include "simulation/logistics/stores.h"
#include "simulation/movement/detour.h"
#include "simulation/movement/goal_walk.h"
#include "simulation/movement/move_debug.h"
#include "simulation/movement/path_planning.h"
#include "simulation/movement/robot_loops.h"
#include "simulation/movement/stepping.h"
#include "simulation/navigation/short_range.h"
#include "simulation/robot_loop/robot_loop.h"
#include "simulation/world/activity.h"
#include "simulation/world/captions.h"
#include "simulation/world/holds.h"
#include "simulation/world/home.h"
#include "simulation/world/unit_task.h"

namespace vantrel::simulation {
namespace {

constexpr u64 WINDOW_TICKS = 150;
constexpr u32 MOST_WINDOWS = 2; // end in one tick, beyond the even share
constexpr u8 MOST_DETOURS = 3;
constexpr u8 MOST_VAIN_WINDOWS = 6;
constexpr f64 HEADWAY_M = 3;
constexpr f64 ON_THE_WAY_M = 30; // from its goal
constexpr f32 DETOUR_AFTER_S = 5;
constexpr f32 BLOCKED_AFTER_S = 12;
constexpr f32 GIVE_UP_AFTER_S = 25;
constexpr u64 REST_AFTER_DETOURS_TICKS = 900;
constexpr u64 REST_AFTER_BLOCK_TICKS = 1800;

// What a robot achieved in one progress window, in metres.
struct Window {
    f32 path = 0;
    f32 displacement = 0;
    f32 headway = INF_F; // toward an unchanged goal
};

struct StuckScratch {
    std::vector<u8> postponed; // for each robot
};

// At a port, or on the march behind its mates.
bool queues(const Simulation& sim, u32 unit) {
    switch (sim.unit_kept_by[unit]) {
    case KeptBy::LoadingQueue:
    case KeptBy::UnloadingQueue:
    case KeptBy::Loading:
    case KeptBy::Unloading: return true;
    default: return sim.queue_wait[unit] && !held_by(sim, unit, hold::WorkButTowing);
    }
}

// Standing still is part of the robot's work, so nobody may send it on a detour.
bool is_busy_in_place(const Robots& robots, u32 unit) {
    // A builder or one who is bound for a port can be trapped on the way like any other.
    if (robots.has_move[unit] && farther_than(robots.unit_pos[unit], robots.unit_goal[unit], ON_THE_WAY_M))
        return false;
    if (robots.unit_kept_by[unit] != KeptBy::Nothing || robots.service[unit] != 0) return true;
    if (robots.endpoint[unit] && (!robots.has_move[unit] || robots.phase[unit] != 0)) return true;
    if (robots.port_hold[unit] || robots.unit_build_site[unit]) return true;
    return !robots.has_move[unit] && robots.unit_group_id[unit] != 0;
}

bool may_detour(const Simulation& sim, u32 unit) {
    return !on_detour(sim, unit) && !sim.unit_avatar[unit] && !is_busy_in_place(sim, unit);
}

// Workers plan their way as they walk. But a detour begins sooner than that, and one that only leads back to the same
// wall would keep them from it for ever.
bool may_find_way(const Simulation& sim, u32 unit) {
    if (!sim.has_move[unit]) return has_attack_order(sim, unit);
    return !held_by(sim, unit, hold::WorkButTowing) || sim.unstick_tries[unit] != 0;
}

// A path around what holds the robot up.
bool find_way(Simulation& sim, u32 unit) {
    if (!sim.unit_waypoints[unit].empty() || !may_find_way(sim, unit)) return false;
    if (has_attack_order(sim, unit))
        find_way_to_target(sim, unit);
    else if (held_by(sim, unit, hold::WorkButTowing))
        plan_unit_path(sim, unit, sim.unit_goal[unit], sim.counters);
    else
        rejoin_route(sim, unit);
    return !sim.unit_waypoints[unit].empty();
}

void break_free(Simulation& sim, u32 unit) {
    if (find_way(sim, unit))
        reset_headway(sim, unit);
    else
        unstick(sim, unit);
    show(sim, unit, Activity::BreakingFree);
}

void give_up_task(Simulation& sim, u32 unit, u64 rest_ticks) {
    nearest_dropoff(sim, unit);
    reset_unit_task(sim, unit);
    sim.unit_busy_until[unit] = sim.tick + rest_ticks;
    u32& count = sim.gave_up_count[sim.unit_side[unit]];
    count = saturating_add(count, 1);
}

void log_jam(const Simulation& sim, u32 unit) {
    u32 neighbours = 0;
    for (u32 other = 0; other < unit_count(sim); ++other) {
        neighbours += other != unit && sim.unit_health[other] > 0 &&
                      chord(sim.unit_pos[other], sim.unit_pos[unit]) < 3 * UNIT_CLEARANCE;
    }
    log::info(LOG_TARGET, "JAMDBG сторона {} юнит {}: сдался, соседей в радиусе расталкивания {}", sim.unit_side[unit],
              unit, neighbours);
}

void print_jitter(const Simulation& sim, u32 unit, Window window) {
    log::print(
        "    JITTER юнит {} t{}: путь={:.1f} сдвиг={:.1f} прогресс={:.1f} статус={} endpoint={} phase={} service={} "
        "exiting={} has_move={}",
        unit, sim.tick, window.path, window.displacement, window.headway, caption_of(sim.unit_activity[unit]).russian,
        sim.endpoint[unit].value, sim.phase[unit], sim.service[unit], sim.exiting[unit], sim.has_move[unit]);
}

void give_up_move(Simulation& sim, u32 unit) {
    const bool was_sent = held_by(sim, unit, hold::Order);
    sim.has_move[unit] = 0;
    sim.unit_goal[unit] = sim.unit_pos[unit];
    sim.unit_group_id[unit] = 0;
    sim.unit_waypoints[unit].clear();
    sim.unstick_tries[unit] = 0;
    sim.unit_state[unit] = UnitState::Idle;
    if (was_sent) hold_ground(sim, unit);
    show(sim, unit, Activity::PathBlocked);
    if (sim.config.jamdbg) log_jam(sim, unit);
    if (sim.unit_workshop_slot[unit]) give_up_task(sim, unit, REST_AFTER_DETOURS_TICKS);
}

bool window_is_over(const Simulation& sim, u32 unit) {
    return saturating_sub(sim.tick, sim.window_start[unit]) >= WINDOW_TICKS;
}

Window close_window(Simulation& sim, u32 unit) {
    const DVec3 position = sim.unit_pos[unit];
    Window window{sim.window_path[unit], static_cast<f32>(metres_between(sim.window_anchor[unit], position))};
    const f32 to_goal = sim.has_move[unit] ? static_cast<f32>(distance_m(position, sim.unit_goal[unit])) : NO_DISTANCE;
    f32& best = sim.best_goal_dist[unit];
    if (farther_than(sim.window_goal[unit], sim.unit_goal[unit], 5)) {
        sim.window_goal[unit] = sim.unit_goal[unit];
        best = NO_DISTANCE;
    }
    if (best != NO_DISTANCE && to_goal != NO_DISTANCE) window.headway = best - to_goal;
    best = min(best, to_goal);

    sim.window_anchor[unit] = position;
    sim.window_path[unit] = 0;
    sim.window_start[unit] = sim.tick;
    return window;
}

bool walks_on_the_spot(Window window, bool at_port) {
    const f32 leniency = at_port ? 2.0f : 1.0f;
    return (window.path > 15 * leniency && window.headway < 1 && 3 * window.displacement < window.path) ||
           (window.path > 6 * leniency && window.displacement < 1.5f);
}

// Circles can be too wide for `walks_on_the_spot`.
bool may_go_in_circles(Simulation& sim, u32 unit, Window window) {
    u8& vain = sim.vain_windows[unit];
    vain = window.path > 15 && window.headway < 1 ? vain + 1 : 0;
    if (vain < MOST_VAIN_WINDOWS) return false;
    vain = 0;
    return true;
}

void judge_window(Simulation& sim, u32 unit) {
    const Window window = close_window(sim, unit);
    if (may_go_in_circles(sim, unit, window)) find_way(sim, unit);
    if (window.headway > 5 && window.headway != INF_F) sim.unstick_tries[unit] = 0;
    if (!walks_on_the_spot(window, bool{sim.endpoint[unit]})) return;
    if (sim.config.stuckdbg) print_jitter(sim, unit, window);
    if (!may_detour(sim, unit) || sim.exiting[unit]) return;
    if (sim.unstick_tries[unit] < MOST_DETOURS)
        break_free(sim, unit);
    else
        give_up_move(sim, unit);
}

Activity idle_activity(const Simulation& sim, u32 unit) {
    return sim.unit_workshop_slot[unit] && sim.unit_load[unit] <= LOAD_PRESENT ? Activity::Reserve
                                                                               : Activity::AwaitingOrders;
}

Activity default_activity(const Simulation& sim, u32 unit) {
    if (sim.unit_avatar[unit]) return Activity::ManualControl;
    if (has_attack_order(sim, unit)) return Activity::Attacking;
    if (sim.unit_tow_hopper[unit]) return Activity::TowingHopper;
    if (sim.has_move[unit]) return Activity::ExecutingOrder;
    return sim.unit_guard[unit] ? Activity::Guarding : idle_activity(sim, unit);
}

// Counts one more tick without headway.
f32 seconds_stuck(Simulation& sim, u32 unit, f32 dt) {
    sim.stuck_ticks[unit] = saturating_add(sim.stuck_ticks[unit], 1);
    return static_cast<f32>(sim.stuck_ticks[unit]) * dt;
}

void watch_stander(Simulation& sim, u32 unit, f32 dt) {
    if (sim.unit_activity[unit] == Activity::CalculatingRoute) show(sim, unit, idle_activity(sim, unit));
    if (!may_detour(sim, unit) || !presses_on_obstacle(sim, unit, 0.05))
        reset_headway(sim, unit);
    else if (seconds_stuck(sim, unit, dt) > DETOUR_AFTER_S)
        break_free(sim, unit);
}

// The caption of a robot on the march that does not get on for the moment.
void name_pause(Simulation& sim, u32 unit) {
    if (sim.unit_activity[unit] != Activity::None) return;
    if (sim.queue_wait[unit])
        show(sim, unit, Activity::InQueue);
    else if (!sim.unit_obstacles_ready[unit] && sim.unit_pos[unit] == sim.unit_prev_pos[unit])
        show(sim, unit, Activity::CalculatingRoute);
}

void watch_walker(Simulation& sim, u32 unit, f32 dt) {
    name_pause(sim, unit);
    if (farther_than(sim.stuck_anchor[unit], sim.unit_pos[unit], HEADWAY_M)) return reset_headway(sim, unit);

    const f32 seconds = seconds_stuck(sim, unit, dt);
    if (seconds <= DETOUR_AFTER_S || queues(sim, unit)) return;
    if (may_detour(sim, unit) && presses_on_obstacle(sim, unit, 0.5)) return break_free(sim, unit);
    if (seconds > BLOCKED_AFTER_S) show(sim, unit, Activity::PathBlocked);

    constexpr Holds excused = hold::AtPort | hold::Leaving | hold::Driven | hold::Selected;
    if (seconds <= GIVE_UP_AFTER_S || held_by(sim, unit, excused) || !held_by(sim, unit, hold::GivenUpWhenStuck))
        return;
    mark_stop(sim, StopReason::GaveUpTask);
    give_up_task(sim, unit, REST_AFTER_BLOCK_TICKS);
    sim.has_move[unit] = 0;
    show(sim, unit, Activity::None);
    reset_headway(sim, unit);
}

// The commander only remembers this robot for its caption.
void label_scout(Simulation& sim) {
    if (!sim.ai_commanders[1]) return;
    std::optional<u32>& scout = sim.ai_commanders[1]->last_expedition_robot;
    const u32 unit = scout.value_or(unit_count(sim));
    if (unit >= unit_count(sim) || !is_alive(sim, unit) || sim.unit_activity[unit] != Activity::None) return;
    if (sim.has_move[unit] || held_by(sim, unit, hold::GivenUpWhenStuck))
        show(sim, unit, Activity::Scouting);
    else
        scout.reset();
}

void watch(Simulation& sim, u32 unit, f32 dt) {
    sim.window_path[unit] += static_cast<f32>(metres_between(sim.unit_prev_pos[unit], sim.unit_pos[unit]));
    if (window_is_over(sim, unit)) judge_window(sim, unit);
    if (sim.has_move[unit])
        watch_walker(sim, unit, dt);
    else
        watch_stander(sim, unit, dt);
}

void watch_and_label(Simulation& sim, u32 unit, f32 dt) {
    if (acts_in_world(sim, unit))
        watch(sim, unit, dt);
    else
        sim.stuck_ticks[unit] = 0;

    if (!is_alive(sim, unit))
        show(sim, unit, Activity::None);
    else if (sim.unit_activity[unit] == Activity::None)
        show(sim, unit, default_activity(sim, unit));
}

// Giving up a task hands in the load, planning a path counts its cost, and the debug switches print: all that must
// happen in the robots' order.
bool concerns_others(const Simulation& sim, u32 unit, f32 dt) {
    if (sim.config.stuckdbg || sim.config.jamdbg) return true;
    const bool may_plan = may_find_way(sim, unit);
    return (window_is_over(sim, unit) && (sim.unit_workshop_slot[unit] || may_plan)) ||
           static_cast<f32>(saturating_add(sim.stuck_ticks[unit], 1)) * dt >
               (may_plan ? DETOUR_AFTER_S : GIVE_UP_AFTER_S);
}

// After a load or at the start of two armies all windows would end in one tick, and whoever has got nowhere plans a
// path then. So some wait a tick, by which they part for good.
void spread_windows(Simulation& sim) {
    u32 left = MOST_WINDOWS + unit_count(sim) / WINDOW_TICKS;
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!window_is_over(sim, unit) || !acts_in_world(sim, unit)) continue;
        if (left == 0)
            sim.window_start[unit] = sim.tick + 1 - WINDOW_TICKS;
        else
            --left;
    }
}

} // namespace

void handle_stuck_robots(Simulation& sim, f32 dt) {
    label_scout(sim);
    spread_windows(sim);
    std::vector<u8>& postponed = sim.scratch.get<StuckScratch>().postponed;
    postponed.resize(unit_count(sim));
    parallel_for(unit_count(sim), robots_per_chunk(sim, unit_count(sim)), [&](usize begin, usize end) {
        for (u32 unit = static_cast<u32>(begin); unit < end; ++unit) {
            postponed[unit] = concerns_others(sim, unit, dt);
            if (!postponed[unit]) watch_and_label(sim, unit, dt);
        }
    });
    for (u32 unit = 0; unit < postponed.size(); ++unit) {
        if (postponed[unit]) watch_and_label(sim, unit, dt);
    }
}

} // namespace vantrel::simulation
