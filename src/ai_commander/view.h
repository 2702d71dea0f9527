#pragma once

#include "models/building_kind.h"
#include "planet/deposit.h"
#include "vocabulary/codes.h"
#include "vocabulary/indices.h"
#include "vocabulary/match.h"
#include "vocabulary/resources.h"

#include <optional>
#include <vector>

namespace vantrel {

// The side's AiCamera, and how far it sees.
struct AiCameraView {
    DVec3 focus = UNSET_PLACE;
    DVec3 target = UNSET_PLACE;
    f64 altitude_m = 0;
    f64 target_altitude_m = 0;
    f64 radius_m = 0;
    std::optional<u64> settled_since_tick;

    VANTREL_FIELDS(focus, target, altitude_m, target_altitude_m, radius_m, settled_since_tick)
};

struct AiVisibleUnit {
    u32 id = 0;
    Side faction = 0;
    DVec3 normal;
    DVec3 heading;
    UnitState state = UnitState::Idle;
    f32 health = 100;
    UnitRole role = UnitRole::Free;

    VANTREL_FIELDS(id, faction, normal, heading, state, health, role)
};

struct AiVisibleBuilding {
    u32 index = 0; // valid only at the tick of the view: removals shift the list
    BuildingKind kind = BuildingKind::MainBase;
    Side faction = 0;
    DVec3 normal;
    std::optional<f32> construction; // the progress of a site; none once operational
    f32 health = 0;
    f32 max_health = 0;
    bool powered = true;
    bool enabled = true;
    u32 carriers = 0;
    bool port_load_active = false;
    bool port_unload_active = false;
    bool port_load_transfer_active = false;
    bool port_unload_transfer_active = false;
    f32 store_frac = -1;  // negative: the kind has no store
    f32 ws_regolith = -1; // negative: not a workshop
    f32 ws_metal = -1;

    bool operational() const { return !construction; }

    VANTREL_FIELDS(index, kind, faction, normal, construction, health, max_health, powered, enabled, carriers,
                   port_load_active, port_unload_active, port_load_transfer_active, port_unload_transfer_active,
                   store_frac, ws_regolith, ws_metal)
};

struct AiVisibleHopper {
    Side faction = 0;
    DVec3 normal;
    f64 alt_m = 0;
    HopperState state = HopperState::Ready;
    f32 fuel_kg = 0;
    f32 refuel_kg_s = 0;
    u32 passengers = 0;
    f32 eta_s = 0;
    std::optional<u32> pad_idx;
    bool ramp_open = false;

    VANTREL_FIELDS(faction, normal, alt_m, state, fuel_kg, refuel_kg_s, passengers, eta_s, pad_idx, ramp_open)
};

struct AiVisibleDeposit {
    DepositCell cell;
    DVec3 normal;
    f64 radius_m = 0;
    DepositKind kind = DepositKind::Regolith;
    f32 amount = 0;
    f32 max = 0;
    bool buildable = false;

    VANTREL_FIELDS(cell, normal, radius_m, kind, amount, max, buildable)
};

// All that a commander may know at one decision. It holds no reference into the world.
struct AiWorldView {
    u64 tick = 0;
    Side faction = 0;
    AiCameraView camera;
    Resources resources;
    f32 regolith_capacity = 0;
    f32 power_balance = 0;
    u32 vantrel_built = 0;
    u32 vantrel_alive = 0;
    u32 spawn_queue = 0;
    bool war_mode = false;
    std::optional<Refusal> build_deny;
    std::vector<AiVisibleUnit> units;   // both sides, inside the camera's circle
    std::vector<AiVisibleUnit> own_far; // the side's own beyond it
    std::vector<AiSiteCell> site_grid;
    std::vector<AiVisibleBuilding> buildings;
    std::vector<AiVisibleDeposit> deposits;
    std::vector<AiVisibleHopper> hoppers;

    VANTREL_FIELDS(tick, faction, camera, resources, regolith_capacity, power_balance, vantrel_built, vantrel_alive,
                   spawn_queue, war_mode, build_deny, units, own_far, site_grid, buildings, deposits, hoppers)
};

} // namespace vantrel
