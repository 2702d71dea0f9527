#include "savegame/world/payload.h"
#include "simulation/world/simulation.h"

namespace vantrel::simulation {
namespace {

SavedUnit saved_unit(const Simulation& sim, u32 unit) {
    const DepositIndex deposit = sim.unit_deposit[unit];
    // Unknown to the format. It follows anew from the robot's load.
    const bool returns_fuel = sim.unit_dest_kind[unit] == Job::ReturnFuel;
    return {.pos = sim.unit_pos[unit],
            .heading = sim.unit_heading[unit],
            .side = sim.unit_side[unit],
            .health = sim.unit_health[unit],
            .phase = sim.unit_phase[unit],
            .colony = sim.unit_colony[unit],
            .load = sim.unit_load[unit],
            .load_kind = sim.unit_load_kind[unit],
            .workshop_slot = sim.unit_workshop_slot[unit],
            .dest_kind = returns_fuel ? Job::None : sim.unit_dest_kind[unit],
            .dest_index = returns_fuel ? NO_INDEX : sim.unit_dest_index[unit],
            .deposit = deposit,
            .deposit_cell = deposit.in(sim.deposits) ? std::optional(sim.deposits[deposit].cell) : std::nullopt,
            .build_site = sim.unit_build_site[unit],
            .has_load = sim.unit_has_load[unit],
            .haul_job = sim.unit_haul_job[unit],
            .isru_job = sim.unit_isru_job[unit],
            .isru_target = sim.isru_target[unit],
            .isru_substance = sim.isru_substance[unit]};
}

SavedBuilding saved_building(const Building& b) {
    return {.kind = static_cast<u8>(b.kind),
            .pos = b.normal,
            .heading = b.heading,
            .side = b.faction,
            .progress = b.state == BuildingState::UnderConstruction ? min(b.progress, 0.999f) : 1,
            .health = b.health,
            .enabled = b.enabled,
            .carriers = b.carriers,
            .rally = b.rally,
            .stores = b.stores,
            .colony = b.colony,
            .queue = b.queued};
}

SavedSide saved_side(const FactionState& f) {
    SavedSide side{.metal = f.resources.metal,
                   .regolith = f.resources.regolith,
                   .water = f.resources.water,
                   .factory_metal = f.factory_metal,
                   .queue_count = f.queue_count,
                   .queue_progress = f.queue_progress,
                   .vantrel_built = f.vantrel_built,
                   .workshop_shift = f.workshop_shift,
                   .queue_gate = f.queue_gate,
                   .queue_rally = f.queue_rally,
                   .queue_gate_mark = f.queue_gate_mark};
    for (usize k = 0; k < min(f.workshop_regolith.size(), f.workshop_metal.size()); ++k)
        side.workshops.push_back({f.workshop_regolith[k], f.workshop_metal[k]});
    return side;
}

SavedHopper saved_hopper(const Hopper& h, std::span<const RobotIndex> saved_as) {
    SavedHopper saved{.side = h.side,
                      .pos = h.pos,
                      .altitude_m = h.altitude_m,
                      .state = h.state,
                      .fuel_kg = h.fuel_kg,
                      .refuel_kg_s = h.refuel_kg_s,
                      .launch_from = h.launch_from,
                      .launch_to = h.launch_to,
                      .flight_time = h.flight_time,
                      .flight_duration = h.flight_duration,
                      .heading = h.heading,
                      .pitch = h.pitch,
                      .throttle = h.throttle,
                      .velocity = h.velocity,
                      .autopilot = h.autopilot,
                      .wreck_time = h.wreck_time,
                      .ramp = h.ramp,
                      .ramp_drive = h.ramp_drive};
    for (const RobotIndex unit : h.passengers)
        if (unit.in(saved_as) && saved_as[unit]) saved.passengers.push_back(saved_as[unit]);
    return saved;
}

// Gives each robot's place among the saved ones.
std::vector<RobotIndex> save_robots(SaveGame& save, const Simulation& sim) {
    std::vector<RobotIndex> saved_as(unit_count(sim));
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!is_alive(sim, unit)) continue;
        saved_as[unit] = save.units.size();
        save.units.push_back(saved_unit(sim, unit));
        save.unit_aboard.push_back(sim.unit_aboard[unit]);
        save.unit_tow_hopper.push_back(sim.unit_tow_hopper[unit]);
        save.unit_in_hopper_zone.push_back(sim.unit_in_hopper_zone[unit]);
    }
    return saved_as;
}

} // namespace

SaveGame to_save_game(const Simulation& sim) {
    SaveGame save;
    save.tick = sim.tick;
    save.origin = sim.origin;
    save.at_war = sim.at_war;
    const std::vector<RobotIndex> saved_as = save_robots(save, sim);
    for (const Building& building : sim.buildings)
        if (building.health > 0) save.buildings.push_back(saved_building(building));
    for (const Hopper& hopper : sim.hoppers) save.hoppers.push_back(saved_hopper(hopper, saved_as));
    for (const auto& [cell, change] : sim.deposit_changes)
        save.deposit_amounts.push_back({cell, change.amount, change.tick});
    for (const Side side : BOTH_SIDES) {
        save.sides[side] = saved_side(sim.sides[side]);
        if (sim.ai_commanders[side]) save.ai_commanders[side] = ai_commander::save_state(*sim.ai_commanders[side]);
    }
    return save;
}

} // namespace vantrel::simulation
