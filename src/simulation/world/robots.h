#pragma once

#include "simulation/navigation/obstacle.h"
#include "vocabulary/codes.h"
#include "vocabulary/constants.h"
#include "vocabulary/fields.h"
#include "vocabulary/indices.h"

#include <limits>
#include <utility>
#include <vector>

namespace vantrel {

// One attribute of every robot, and the value that a new robot starts with. Flags are u8.
template <class T>
struct PerRobot : std::vector<T> {
    T initial{};

    PerRobot() = default;
    explicit PerRobot(T initial_value) : initial(std::move(initial_value)) {}
};

inline constexpr f32 NO_DISTANCE = std::numeric_limits<f32>::max();

struct RobotPose {
    PerRobot<DVec3> unit_pos{UNSET_PLACE};
    PerRobot<DVec3> unit_heading;
    PerRobot<DVec3> unit_prev_pos{UNSET_PLACE};
    PerRobot<Side> unit_side;
    PerRobot<UnitState> unit_state;
    PerRobot<f32> unit_phase;  // of the gait, radians
    PerRobot<f32> gait_speed;  // 0 to 1 of a full step
    PerRobot<f32> unit_air;    // metres above the ground
    PerRobot<f32> unit_vspeed; // m/s, up
    PerRobot<f64> ground_height;
    PerRobot<u8> unit_aboard;
    PerRobot<u8> unit_in_hopper_zone;

    VANTREL_FIELDS(unit_pos, unit_heading, unit_prev_pos, unit_side, unit_state, unit_phase, gait_speed, unit_air,
                   unit_vspeed, ground_height, unit_aboard, unit_in_hopper_zone)
};

struct RobotWalk {
    PerRobot<DVec3> unit_goal{UNSET_PLACE};
    PerRobot<u8> has_move;
    PerRobot<DVec3> unit_move_dir; // smoothed steering direction
    PerRobot<f32> unit_speed_factor{1.0f};
    PerRobot<f32> unit_slope_factor{1.0f};
    PerRobot<f64> unit_roughness{1.0};
    PerRobot<f32> unit_best_gap{NO_DISTANCE}; // smallest chord to the goal so far
    PerRobot<u16> unit_stall_ticks;
    PerRobot<std::vector<DVec3>> unit_waypoints; // the next one last
    PerRobot<DVec3> unit_path_goal{UNSET_PLACE}; // what the waypoints lead to
    PerRobot<std::vector<Obstacle>> unit_obstacles;
    PerRobot<OpenGround> unit_open_ground; // among those
    PerRobot<u8> unit_obstacles_ready;     // 0 forces a refill

    VANTREL_FIELDS(unit_goal, has_move, unit_move_dir, unit_speed_factor, unit_slope_factor, unit_roughness,
                   unit_best_gap, unit_stall_ticks, unit_waypoints, unit_path_goal, unit_obstacles, unit_open_ground,
                   unit_obstacles_ready)
};

struct RobotGroup {
    PerRobot<GroupId> unit_group_id;
    PerRobot<DVec3> unit_move_target{UNSET_PLACE};
    PerRobot<DVec2> unit_slot_offset;          // angles along the target's frame
    PerRobot<f64> unit_lookahead;              // metres
    PerRobot<f64> unit_path_progress;          // angle along the group's path
    PerRobot<f64> unit_path_lateral;           // angle beside it
    PerRobot<f32> unit_gap_ahead{NO_DISTANCE}; // metres to the group mate ahead
    PerRobot<u8> queue_wait;

    VANTREL_FIELDS(unit_group_id, unit_move_target, unit_slot_offset, unit_lookahead, unit_path_progress,
                   unit_path_lateral, unit_gap_ahead, queue_wait)
};

struct RobotCombat {
    PerRobot<f32> unit_health{UNIT_FULL_HEALTH};
    PerRobot<RobotIndex> unit_attack_target;
    PerRobot<BuildingIndex> unit_attack_building;
    PerRobot<RobotIndex> unit_auto_target;
    PerRobot<f32> unit_reload;       // seconds
    PerRobot<f32> unit_damage_taken; // in this tick
    PerRobot<u8> unit_targeted;      // by a robot of side 0, in this tick

    VANTREL_FIELDS(unit_health, unit_attack_target, unit_attack_building, unit_auto_target, unit_reload,
                   unit_damage_taken, unit_targeted)
};

// In `unit_isru_job`: the source is the side's water stock, not a building.
inline constexpr BuildingIndex WATER_STOCK = -2;

struct RobotJob {
    PerRobot<Activity> unit_activity; // follows from what keeps it in place; set by `world/activity.h`
    PerRobot<KeptBy> unit_kept_by;
    PerRobot<ColonyId> unit_colony;
    PerRobot<u8> unit_guard;
    PerRobot<u64> unit_busy_until; // no new task before this tick
    PerRobot<DepositIndex> unit_deposit;
    PerRobot<u8> unit_gathering; // ordered there by a command
    PerRobot<u64> gather_hold;   // not called back from its deposit before this tick
    PerRobot<u32> unit_role_changes;
    PerRobot<BuildSiteIndex> unit_build_site;
    PerRobot<HopperIndex> unit_tow_hopper;
    PerRobot<WorkshopIndex> unit_workshop_slot;
    PerRobot<u16> staff_idle_ticks; // a carrier's without an errand
    PerRobot<u16> ticks_since_told; // for how long a player's has not built, fought or walked as it was told
    PerRobot<i16> recruit_cooldown; // ticks to stand still beside a hopper before it may be hired
    PerRobot<i16> retry_cooldown;
    PerRobot<u8> leave_after_delivery;
    PerRobot<FuelPlantIndex> unit_haul_job;
    PerRobot<BuildingIndex> unit_isru_job; // the source; a job whenever it is not NO_INDEX
    PerRobot<BuildingIndex> isru_target;
    PerRobot<Substance> isru_substance;

    VANTREL_FIELDS(unit_activity, unit_kept_by, unit_colony, unit_guard, unit_busy_until, unit_deposit, unit_gathering,
                   gather_hold, unit_role_changes, unit_build_site, unit_tow_hopper, unit_workshop_slot,
                   staff_idle_ticks, ticks_since_told, recruit_cooldown, retry_cooldown, leave_after_delivery,
                   unit_haul_job, unit_isru_job, isru_target, isru_substance)
};

struct RobotLoad {
    PerRobot<f32> unit_load;
    PerRobot<LoadKind> unit_load_kind;
    PerRobot<u8> unit_has_load; // a gatherer on its way back
    PerRobot<Job> unit_dest_kind;
    PerRobot<i32> unit_dest_index{NO_INDEX}; // into the list that the job names
    PerRobot<u16> load_wait_ticks;
    PerRobot<i32> reserved_store{NO_INDEX}; // a store found empty
    PerRobot<i16> reserve_ticks;

    VANTREL_FIELDS(unit_load, unit_load_kind, unit_has_load, unit_dest_kind, unit_dest_index, load_wait_ticks,
                   reserved_store, reserve_ticks)
};

struct RobotPortVisit {
    PerRobot<PortIndex> endpoint;
    PerRobot<u16> unit_port_slot; // place in the queue, 0 at the head
    PerRobot<u8> port_hold;       // waits for room in a full store
    PerRobot<u16> wait_place;     // place among those who do
    PerRobot<u16> service;        // ticks at the hand-over spot
    PerRobot<ServiceEnd> service_end;
    PerRobot<PortIndex> detour_port; // the walk around the building to its port
    PerRobot<u8> phase;
    PerRobot<i8> detour_side{1};
    PerRobot<u64> detour_stamp;
    PerRobot<u8> exiting; // the walk out of the port's lane
    PerRobot<PortIndex> exit_port;
    PerRobot<DVec3> port_walk_point{UNSET_PLACE};
    PerRobot<u64> unit_trip_tick;       // when that walk began
    PerRobot<u16> unit_retry_ticks;     // the wait at its end
    PerRobot<KeptBy> unit_retry_reason; // why it waits

    VANTREL_FIELDS(endpoint, unit_port_slot, port_hold, wait_place, service, service_end, detour_port, phase,
                   detour_side, detour_stamp, exiting, exit_port, port_walk_point, unit_trip_tick, unit_retry_ticks,
                   unit_retry_reason)
};

// The walk out of a factory or down a hopper's ramp. A zero vector means none.
struct RobotExit {
    PerRobot<u16> exit_ticks;
    PerRobot<DVec3> exit_factory;
    PerRobot<HopperIndex> exit_owner;
    PerRobot<f32> exit_radius; // metres
    PerRobot<DVec3> exit_point;
    PerRobot<DVec3> exit_slot;

    VANTREL_FIELDS(exit_ticks, exit_factory, exit_owner, exit_radius, exit_point, exit_slot)
};

struct RobotStuck {
    PerRobot<DVec3> stuck_anchor{UNSET_PLACE};
    PerRobot<u32> stuck_ticks;
    PerRobot<DVec3> detour_dir; // zero: no detour
    PerRobot<u64> detour_until;
    PerRobot<DVec3> detour_anchor{UNSET_PLACE};
    PerRobot<u8> unstick_tries;
    PerRobot<DVec3> window_anchor{UNSET_PLACE};
    PerRobot<f32> window_path; // metres
    PerRobot<u64> window_start;
    PerRobot<f32> best_goal_dist{NO_DISTANCE};
    PerRobot<DVec3> window_goal{UNSET_PLACE};
    PerRobot<u8> vain_windows; // in a row that it walked through without coming closer to that goal

    VANTREL_FIELDS(stuck_anchor, stuck_ticks, detour_dir, detour_until, detour_anchor, unstick_tries, window_anchor,
                   window_path, window_start, best_goal_dist, window_goal, vain_windows)
};

struct RobotAvatar {
    PerRobot<u8> unit_avatar; // driven in first person
    PerRobot<i8> unit_avatar_fwd;
    PerRobot<i8> unit_avatar_strafe;
    PerRobot<u8> unit_avatar_fire;
    PerRobot<f32> unit_avatar_pitch;

    VANTREL_FIELDS(unit_avatar, unit_avatar_fwd, unit_avatar_strafe, unit_avatar_fire, unit_avatar_pitch)
};

// All robots of both sides, as parallel arrays of one length. They only grow: a dead robot keeps
// its index.
struct Robots : RobotPose,
                RobotWalk,
                RobotGroup,
                RobotCombat,
                RobotJob,
                RobotLoad,
                RobotPortVisit,
                RobotExit,
                RobotStuck,
                RobotAvatar {
    VANTREL_FIELD_GROUPS(RobotPose, RobotWalk, RobotGroup, RobotCombat, RobotJob, RobotLoad, RobotPortVisit, RobotExit,
                         RobotStuck, RobotAvatar)
};

namespace simulation {

inline u32 unit_count(const Robots& robots) { return static_cast<u32>(robots.unit_pos.size()); }

inline bool is_alive(const Robots& robots, usize unit) { return robots.unit_state[unit] != UnitState::Dead; }

// Passengers of a hopper live, but do not walk, fight, push or work.
inline bool acts_in_world(const Robots& robots, usize unit) {
    return is_alive(robots, unit) && !robots.unit_aboard[unit];
}

} // namespace simulation
} // namespace vantrel
