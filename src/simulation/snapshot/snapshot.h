#pragma once

#include "planet/deposit.h"
#include "simulation/navigation/obstacle.h"
#include "simulation/snapshot/views.h"
#include "simulation/world/statistics.h"
#include "vocabulary/match.h"
#include "vocabulary/resources.h"

#include <memory>
#include <span>
#include <vector>

namespace vantrel {

struct AiWorldView;
struct Simulation;
struct Terrain;

// All that anything outside the simulation may see of the world.
struct SimSnapshot {
    u64 tick = 0;

    // Per robot, under the world's indices. A passenger of a hopper shows as dead.
    std::vector<DVec3> unit_pos;
    std::vector<DVec3> unit_heading;
    std::vector<Side> unit_side;
    std::vector<UnitState> unit_state;
    std::vector<f32> unit_health;
    std::vector<u8> unit_selected;
    std::vector<f32> unit_phase;
    std::vector<f32> gait_speed;
    std::vector<u8> unit_targeted;
    std::vector<f32> unit_air;
    std::vector<f64> ground_height;
    std::vector<u8> unit_in_hopper_zone;
    std::vector<u8> unit_in_service;
    std::vector<u8> unit_site_active;
    std::vector<LoadClass> unit_load_class;
    std::vector<u8> unit_at_port; // goods are changing hands
    std::vector<Activity> unit_activity;
    std::vector<f32> avatar_pitch;

    std::vector<Obstacle> start_obstacles;
    std::vector<Obstacle> all_obstacles;
    std::vector<BuildingView> buildings;
    std::vector<HopperView> hoppers;
    std::vector<Deposit> deposits;
    u64 deposit_generation = 0;
    std::vector<OrderMarker> markers; // move groups, then gatherers
    std::vector<DVec3> marker_points;
    std::vector<LaserPair> laser_pairs;

    std::optional<SelectedSummary> selected;
    u32 selected_count = 0;
    u32 gathering_count = 0;
    u32 workshop_staff_count = 0;

    PerSide<u32> alive{};
    PerSide<Resources> resources;
    PerSide<f32> power_balance{};
    PerSide<u32> vantrel_built{};
    PerSide<u32> spawn_queue{};
    PerSide<f32> factory_metal{};
    PerSide<std::vector<u8>> site_active;
    PerSide<Refusal> last_refusal;
    PerSide<u32> gave_up_count{};
    PerSide<std::shared_ptr<const AiWorldView>> kept_ai_views;

    bool at_war = false;
    std::optional<Verdict> verdict;
    HashedTick last_hashed; // in a network match, every ten seconds
    u32 next_wave_size = 0;
    f32 wave_countdown = -1; // seconds; negative without waves

    TickCounters tick_counters;
    TickTiming tick_timing;
    std::shared_ptr<const Terrain> terrain;
};

using SnapshotPtr = std::shared_ptr<const SimSnapshot>;

inline std::span<const DVec3> points_of(const SimSnapshot& snapshot, const OrderMarker& marker) {
    return std::span(snapshot.marker_points).subspan(marker.first_point, marker.point_count);
}

namespace simulation {

// Overwrites an earlier snapshot, and allocates nothing where that one's lists have room.
void write_snapshot(const Simulation& sim, SimSnapshot& out);

SnapshotPtr snapshot(const Simulation& sim);

} // namespace simulation

// The first of the nearest that are closer than the reach; without a side, of either.
BuildingIndex nearest_building(const SimSnapshot& snapshot, DVec3 place, f64 reach_m, std::optional<Side> side);

} // namespace vantrel
