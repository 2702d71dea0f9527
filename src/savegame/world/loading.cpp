#include "ai_commander/camera.h"
#include "base/log.h"
#include "savegame/save_game.h"
#include "savegame/world/payload.h"
#include "simulation/colony/colonies.h"
#include "simulation/colony/registry.h"
#include "simulation/hoppers/flight_physics.h"
#include "simulation/hoppers/guidance.h"
#include "simulation/hoppers/landing_site.h"
#include "simulation/logistics/jobs.h"
#include "simulation/sites/deposits.h"
#include "simulation/world/holds.h"
#include "simulation/world/home.h"
#include "simulation/world/hopper_stance.h"
#include "simulation/world/simulation.h"
#include "simulation/world/spawn.h"

#include <algorithm>
#include <fmt/format.h>

namespace vantrel::simulation {
namespace {

// Far more than any world holds, and far below what its sums would make infinite.
f32 bounded(f32 stock) {
    constexpr f32 MOST = 1e9f;
    return clamp(stock, -MOST, MOST);
}

Building restored(const SavedBuilding& b) {
    const bool finished = b.progress >= 1;
    std::array<f32, 4> stores = b.stores;
    for (f32& stock : stores) stock = bounded(stock);
    return {.kind = building_kind_from_byte(b.kind).value_or(BuildingKind::MainBase),
            .faction = b.side,
            .state = finished ? BuildingState::Operational : BuildingState::UnderConstruction,
            .progress = finished ? 0 : b.progress,
            .normal = to_unit(b.pos),
            .heading = to_unit(b.heading),
            .rally = b.rally ? std::optional(to_unit(*b.rally)) : std::nullopt,
            .health = b.health,
            .stores = stores,
            .carriers = b.carriers,
            .colony = b.colony,
            .queued = b.queue,
            .enabled = b.enabled};
}

// Older saves gave one number to colonies far from each other.
void make_colony_ids_unique(Simulation& sim) {
    constexpr f64 ONE_COLONY_M = 3000;
    for (const Building& building : sim.buildings) sim.colony_counter = max(sim.colony_counter, building.colony);
    u32 replaced = 0;
    for (auto base = sim.buildings.begin(); base != sim.buildings.end(); ++base) {
        if (base->kind != BuildingKind::MainBase || base->colony == 0) continue;
        const auto earlier = std::ranges::subrange(sim.buildings.begin(), base);
        const auto has_its_id = [&](const Building& other) { return other.colony == base->colony; };
        const auto is_neighbour = [&](const Building& other) {
            return has_its_id(other) && other.faction == base->faction &&
                   is_within(other.normal, base->normal, ONE_COLONY_M);
        };
        if (std::ranges::none_of(earlier, has_its_id) || std::ranges::any_of(earlier, is_neighbour)) continue;
        base->colony = ++sim.colony_counter;
        ++replaced;
    }
    if (replaced > 0)
        log::info(
            LOG_TARGET,
            "ЗАГРУЗКА: {} штабов имели ДУБЛИРУЮЩИЕСЯ id колоний (баг прежних сейвов) — розданы свежие id, жители переприписаны по близости",
            replaced);
}

void restore_buildings(Simulation& sim, const SaveGame& save) {
    for (const SavedBuilding& saved : save.buildings) {
        const Building& building = sim.buildings.emplace_back(restored(saved));
        // A new world lists only the deposits around its start.
        if (building.kind == BuildingKind::Extractor) deposit_at(sim, building.normal, std::nullopt);
    }
    list_deposits_at_home(sim);
    sim.building_damage_taken.resize(sim.buildings.size());
    make_colony_ids_unique(sim);
}

// The file does not tell how far a flight has come, but each stage estimates its arrival in its own way.
void resume_flight(Hopper& hopper) {
    if (hopper.flight_duration == DESCENT_ARRIVAL_TIME_S)
        hopper.orbit_alt = ORBIT_ALTITUDE_M;
    else
        hopper.phase = phase_of_hop(hopper);
}

// Whoever flew it by hand no longer sits in it. Near the ground the autopilot has no time to raise a lowered nose.
void hand_over_to_autopilot(Hopper& hopper) {
    hopper.autopilot = true;
    hopper.pitch = UPRIGHT_PITCH;
}

Hopper restored(const SavedHopper& h) {
    Hopper hopper{.pos = to_unit(h.pos),
                  .altitude_m = h.altitude_m,
                  .launch_from = to_unit(h.launch_from),
                  .launch_to = to_unit(h.launch_to),
                  .flight_time = h.flight_time,
                  .flight_duration = h.flight_duration,
                  .heading = to_unit(h.heading),
                  .pitch = h.pitch,
                  .velocity = h.velocity,
                  .wreck_time = h.wreck_time,
                  .fuel_kg = clamp(h.fuel_kg, 0.0f, HOPPER_TANK_KG),
                  .refuel_kg_s = h.refuel_kg_s,
                  .throttle = h.throttle,
                  .legs = h.state == HopperState::Flying ? 0.0f : 1.0f,
                  .ramp_drive = h.ramp_drive,
                  .ramp = h.ramp,
                  .autopilot = h.autopilot,
                  .side = h.side,
                  .state = h.state};
    hopper.body_up = hopper.state == HopperState::Crashed ? wreck_axis(hopper) : hopper.pos;
    hopper.body_forward = tangent_basis(hopper.body_up).first;
    if (hopper.state == HopperState::Flying) resume_flight(hopper);
    if (hopper.state == HopperState::Manual) hand_over_to_autopilot(hopper);
    return hopper;
}

// The saved robots will be appended from `first_robot` on.
void restore_hoppers(Simulation& sim, const SaveGame& save, u32 first_robot) {
    for (const SavedHopper& saved : save.hoppers) {
        Hopper& hopper = sim.hoppers.emplace_back(restored(saved));
        for (const u32 unit : saved.passengers)
            if (unit < save.units.size()) hopper.passengers.push_back(first_robot + unit);
    }
}

constexpr f64 DEPOSIT_SEARCH_M = 1500;

template <class Entry>
Entry index_or_none(Entry index, usize list_size) {
    return static_cast<usize>(index) < list_size ? index : Entry{NO_INDEX};
}

usize count_of(const Simulation& sim, Side side, Place place) {
    const SideDerived& lists = sim.sides[side].derived;
    switch (place) {
    case Place::Nowhere: return 0;
    case Place::BestStore:
    case Place::GivenStore:
        return max<usize>(lists.warehouse_positions.size(), 1); // a side without stores has a stand-in
    case Place::Workshop: return sim.sides[side].workshops.size();
    case Place::Factory: return lists.factory_gates.size();
    case Place::FuelPlant: return lists.fuel_plant_sites.size();
    case Place::Pad: return lists.pad_sites.size();
    case Place::ChainBuilding: return sim.buildings.size();
    }
    return 0;
}

i32 checked_target(const Simulation& sim, Side side, Place place, i32 target) {
    return place == Place::ChainBuilding && target == WATER_STOCK.value
               ? target
               : index_or_none(target, count_of(sim, side, place));
}

// A distant colony's deposit is not in a new world's list, and joins it here.
DepositIndex deposit_of(Simulation& sim, DepositCell cell, DVec3 robot) {
    const auto listed = std::ranges::find(sim.deposits, cell, &Deposit::cell);
    if (listed != sim.deposits.end()) return listed - sim.deposits.begin();
    for (const Deposit& deposit : generate_deposits(sim, robot, DEPOSIT_SEARCH_M))
        if (deposit.cell == cell) return deposit_at(sim, deposit.normal, cell);
    return NO_INDEX;
}

void restore_job(Simulation& sim, RobotIndex unit, const SavedUnit& u) {
    const auto checked = [&](Place place, i32 target) { return checked_target(sim, u.side, place, target); };
    sim.unit_load[unit] = u.load;
    sim.unit_load_kind[unit] = u.load_kind;
    sim.unit_has_load[unit] = u.has_load;
    sim.unit_dest_kind[unit] = u.dest_kind;
    sim.unit_dest_index[unit] = checked(rule_of(u.dest_kind).place, u.dest_index);
    sim.unit_workshop_slot[unit] = checked(Place::Workshop, u.workshop_slot.value);
    sim.unit_build_site[unit] = index_or_none(u.build_site, sim.sides[u.side].build_sites.size());
    sim.unit_haul_job[unit] = checked(Place::FuelPlant, u.haul_job.value);
    sim.unit_isru_job[unit] = checked(Place::ChainBuilding, u.isru_job.value);
    sim.isru_target[unit] = index_or_none(u.isru_target, sim.buildings.size());
    sim.isru_substance[unit] = u.isru_substance;
    if (u.deposit_cell) sim.unit_deposit[unit] = deposit_of(sim, *u.deposit_cell, sim.unit_pos[unit]);
}

// A robot keeps its colony. Of several that had the same number in the file it joins the nearest.
ColonyId colony_of(const Simulation& sim, const SaveGame& save, const SavedUnit& u, DVec3 place) {
    ColonyId colony = 0;
    f64 least = INF;
    for (usize k = 0; k < save.buildings.size(); ++k) {
        const Building& base = sim.buildings[k];
        const f64 gap = chord_squared(base.normal, place);
        if (save.buildings[k].colony != u.colony || base.kind != BuildingKind::MainBase || base.faction != u.side ||
            gap >= least)
            continue;
        colony = base.colony;
        least = gap;
    }
    return colony;
}

RobotIndex restore_robot(Simulation& sim, const SaveGame& save, const SavedUnit& u) {
    const DVec3 place = to_unit(u.pos);
    const RobotIndex unit = spawn_unit(sim, place, place, u.side, 0);
    sim.unit_pos[unit] = sim.unit_goal[unit] = place;
    sim.unit_heading[unit] = to_unit(u.heading);
    sim.unit_state[unit] = UnitState::Idle;
    sim.has_move[unit] = false;
    sim.unit_health[unit] = u.health;
    sim.unit_phase[unit] = u.phase;
    sim.unit_colony[unit] = colony_of(sim, save, u, place);
    restore_job(sim, unit, u);
    return unit;
}

// Needs the sides' lists, into which the robots' jobs point.
void restore_robots(Simulation& sim, const SaveGame& save) {
    for (usize k = 0; k < save.units.size(); ++k) {
        const RobotIndex unit = restore_robot(sim, save, save.units[k]);
        if (k < save.unit_aboard.size()) sim.unit_aboard[unit] = save.unit_aboard[k] != 0;
        if (k < save.unit_in_hopper_zone.size()) sim.unit_in_hopper_zone[unit] = save.unit_in_hopper_zone[k] != 0;
        if (k < save.unit_tow_hopper.size())
            sim.unit_tow_hopper[unit] = index_or_none(save.unit_tow_hopper[k], sim.hoppers.size());
    }
}

// The file holds no orders, so whoever stands idle in a war keeps his ground.
void restore_armies(Simulation& sim) {
    constexpr Holds busy = hold::Absent | hold::Work | hold::Load;
    for (u32 unit = 0; sim.at_war && unit < unit_count(sim); ++unit)
        if (!held_by(sim, unit, busy)) hold_ground(sim, unit);
}

void retire_robots(Robots& robots) {
    std::ranges::fill(robots.unit_state, UnitState::Dead);
    std::ranges::fill(robots.unit_health, 0.0f);
    std::ranges::fill(robots.unit_aboard, false);
    std::ranges::fill(robots.unit_tow_hopper, HopperIndex{});
}

void restore_deposits(Simulation& sim, const SaveGame& save) {
    sim.deposit_changes.clear();
    for (const DepositAmount& saved : save.deposit_amounts)
        sim.deposit_changes[saved.cell] = {saved.amount, saved.at_tick};
    for (Deposit& deposit : sim.deposits) deposit.amount = amount_now(sim, deposit);
    ++sim.deposit_generation;
}

void restore_side(FactionState& f, const SavedSide& s) {
    f.resources.metal = bounded(s.metal);
    f.resources.regolith = bounded(s.regolith);
    f.resources.water = bounded(s.water);
    f.factory_metal = bounded(s.factory_metal);
    f.queue_count = s.queue_count;
    f.queue_progress = clamp(s.queue_progress, 0.0f, 2.0f); // a tick counts it down robot by robot
    f.vantrel_built = s.vantrel_built;
    f.workshop_shift = s.workshop_shift;
    for (usize k = 0; k < min(s.workshops.size(), f.workshops.size()); ++k) {
        f.workshop_regolith[k] = bounded(s.workshops[k].regolith);
        f.workshop_metal[k] = bounded(s.workshops[k].metal);
    }
    if (s.queue_gate == DVec3{}) return;
    if (is_direction(s.queue_gate)) f.queue_gate = to_unit(s.queue_gate);
    if (is_direction(s.queue_rally)) f.queue_rally = to_unit(s.queue_rally);
    f.queue_gate_mark = s.queue_gate_mark;
}

void restore_commander(Simulation& sim, Side side, const SavedCommander& saved) {
    const AiCommander& ai = sim.ai_commanders[side].emplace(ai_commander::restore(saved, sim.tick));
    sim.ai_cameras[side] = ai_commander::camera_at_rest(ai.home_copy);
}

void log_summary(const Simulation& sim, const SaveGame& save) {
    std::vector<std::string> ramps, hulls;
    for (const Hopper& hopper : sim.hoppers) ramps.push_back(fmt::format("{:.2f}", hopper.ramp));
    for (const Obstacle& obstacle : sim.obstacles)
        if (obstacle.owner >= 0 && !obstacle.is_leg)
            hulls.push_back(fmt::format("{:.1f} м", obstacle.radius * PLANET_RADIUS_M));
    log::info(
        LOG_TARGET,
        "ЗАГРУЗКА: тик {} · юнитов {} · зданий {} · хопперов {} · война {} · трап {}              · тело корабля {}",
        sim.tick, save.units.size(), save.buildings.size(), sim.hoppers.size(), sim.at_war, fmt::join(ramps, "/"),
        fmt::join(hulls, "/"));
}

} // namespace

void load_save_game(Simulation& sim, const SaveGame& save) {
    sim.tick = save.tick;
    sim.at_war = save.at_war;
    sim.side1_economy = true; // must be set before the rebuild, or side 1 gets no workshops
    // Who runs a side decides which HQs are one colony.
    for (const Side side : BOTH_SIDES)
        if (save.ai_commanders[side]) restore_commander(sim, side, *save.ai_commanders[side]);
    retire_robots(sim);
    restore_deposits(sim, save);
    restore_buildings(sim, save);
    restore_hoppers(sim, save, unit_count(sim));
    rebuild_buildings(sim);
    restore_robots(sim, save);
    settle_colonies(sim);
    restore_armies(sim);
    for (const Side side : BOTH_SIDES) restore_side(sim.sides[side], save.sides[side]);
    log_summary(sim, save);
}

} // namespace vantrel::simulation
