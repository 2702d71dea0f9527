#pragma once

#include "ai_commander/commander.h"
#include "planet/deposit.h"
#include "savegame/save_header.h"
#include "vocabulary/codes.h"
#include "vocabulary/match.h"

// What a saved game holds. A field that an older file lacks keeps the default given here.
namespace vantrel {

struct SavedCamera {
    DVec3 focus = UNSET_PLACE;
    f64 altitude_m = 0;
};

struct SavedUnit {
    DVec3 pos, heading;
    Side side = 0;
    f32 health = 0;
    f32 phase = 0;
    ColonyId colony = 0;
    f32 load = 0;
    LoadKind load_kind = LoadKind::Regolith;
    WorkshopIndex workshop_slot;
    Job dest_kind = Job::None;
    i32 dest_index = NO_INDEX;
    DepositIndex deposit; // not used by the load, which finds the deposit by its cell
    std::optional<DepositCell> deposit_cell;
    BuildSiteIndex build_site;
    u8 has_load = 0;
    FuelPlantIndex haul_job;
    BuildingIndex isru_job, isru_target;
    Substance isru_substance = Substance::None;
};

struct SavedBuilding {
    u8 kind = 0;
    DVec3 pos, heading;
    Side side = 0;
    f32 progress = 0; // 1 once it is operational
    f32 health = 0;
    bool enabled = true;
    u32 carriers = 0;
    std::optional<DVec3> rally;
    std::array<f32, 4> stores{};
    ColonyId colony = 0;
    u32 queue = 0;
};

struct SavedWorkshop {
    f32 regolith = 0, metal = 0;
};

struct SavedSide {
    f32 metal = 0, regolith = 0, water = 0;
    f32 factory_metal = 0;
    u32 queue_count = 0;
    f32 queue_progress = 0;
    u32 vantrel_built = 0;
    std::vector<SavedWorkshop> workshops;
    bool workshop_shift = false;
    DVec3 queue_gate, queue_rally;
    bool queue_gate_mark = false;
};

struct DepositAmount {
    DepositCell cell;
    f32 amount = 0;
    u64 at_tick = 0;
};

struct SavedHopper {
    Side side = 0;
    DVec3 pos;
    f64 altitude_m = 0;
    HopperState state = HopperState::Ready;
    f32 fuel_kg = 0, refuel_kg_s = 0;
    std::vector<u32> passengers; // places among the saved robots
    DVec3 launch_from, launch_to;
    f64 flight_time = 0, flight_duration = 0;
    DVec3 heading;
    f64 pitch = 0;
    f32 throttle = 0;
    DVec3 velocity;
    bool autopilot = false;
    f64 wreck_time = 0;
    f32 ramp = 0, ramp_drive = 0;
};

struct SaveGame : SaveHeader {
    WorldOrigin origin;
    SavedCamera camera;
    bool at_war = false;
    std::vector<SavedUnit> units; // the living
    std::vector<SavedBuilding> buildings;
    PerSide<SavedSide> sides;
    std::vector<DepositAmount> deposit_amounts;
    PerSide<std::optional<SavedCommander>> ai_commanders;
    std::vector<SavedHopper> hoppers;
    // Beside `units`, and perhaps shorter.
    std::vector<u8> unit_aboard;
    std::vector<HopperIndex> unit_tow_hopper;
    std::vector<u8> unit_in_hopper_zone;
};

} // namespace vantrel
