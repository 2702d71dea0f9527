#pragma once

#include "models/building_kind.h"
#include "simulation/world/port.h"
#include "vocabulary/codes.h"
#include "vocabulary/indices.h"

#include <optional>

// The records of a snapshot.
namespace vantrel {

enum class LoadClass : u8 { None, Regolith, Metal, Fluid };

inline constexpr f32 NO_FILL = -1.0f;

struct BuildingView {
    BuildingKind kind = BuildingKind::MainBase;
    Side side = 0;
    BuildingState state = BuildingState::Operational;
    f32 progress = 0;
    DVec3 pos;
    DVec3 heading;
    std::optional<DVec3> rally;
    f32 health = 0;
    std::array<f32, 4> stores{}; // a Fabricator shows its workshop's regolith and metal as its two inputs
    u32 carriers = 0;
    f32 fill = NO_FILL; // of its bar, 0 to 1
    f32 mined_per_s = 0;
    u32 queue = 0;
    bool powered = false;
    bool enabled = false;
    bool works_from_methane = false; // a FuelPlant; else it works from water
    BuildingPortFlags activity;
};

struct HopperView {
    Side side = 0;
    HopperState state = HopperState::Ready;
    DVec3 pos;
    f64 altitude_m = 0;
    DVec3 heading;
    DVec3 launch_to;
    DVec3 body_up;
    DVec3 body_forward;
    std::array<f32, 6> leg_lengths{};
    std::array<f32, 2> ground_slope{};
    f64 wreck_time = 0;
    f32 fuel_kg = 0;
    f32 refuel_kg_s = 0;
    u32 passengers = 0;
    f32 eta_s = 0;      // as its guidance sees it
    f32 lands_in_s = 0; // as people should
    f32 pitch = 0;
    f32 roll = 0;
    f32 throttle = 0;
    f32 rcs = 0;
    f32 speed = 0;          // m/s
    f32 vertical_speed = 0; // m/s, up
    f32 legs = 0;
    f32 ground_m = 0;
    f32 ramp = 0;
    f32 sill_m = 0;
    bool ramp_opened = false;
    bool autopilot = false; // lands by itself while the player sits in it
};

// The line from a group of robots to where they were sent: at least two of the snapshot's `marker_points`.
struct OrderMarker {
    u32 first_point = 0;
    u32 point_count = 0;
    DVec3 target;
    Side side = 0;
    std::optional<u32> eta_s; // only for a march of a kilometre or more
    bool gathering = false;   // the target is a deposit, and the line ends at its edge
};

struct LaserPair {
    RobotIndex shooter;
    RobotIndex target;
};

// The first live robot of the selection.
struct SelectedSummary {
    RobotIndex index;
    GroupId group = 0;
    DepositIndex deposit;
    WorkshopIndex workshop_slot;
    BuildSiteIndex build_site;
    UnitState state = UnitState::Idle;
    std::optional<f32> goal_distance_m; // while it walks
};

} // namespace vantrel
