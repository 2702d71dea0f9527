#include "ai_commander/camera.h"
#include "base/log.h"
#include "savegame/world/payload.h"
#include "savegame/world/restore.h"
#include "simulation/colony/registry.h"
#include "simulation/sites/deposits.h"

#include <fmt/format.h>

#include <algorithm>

namespace vantrel::simulation {
namespace {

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
    f.resources.metal = s.metal;
    f.resources.regolith = s.regolith;
    f.resources.water = s.water;
    f.factory_metal = s.factory_metal;
    f.queue_count = s.queue_count;
    f.queue_progress = s.queue_progress;
    f.vantrel_built = s.vantrel_built;
    f.workshop_shift = s.workshop_shift;
    for (usize k = 0; k < min(s.workshops.size(), f.workshops.size()); ++k) {
        f.workshop_regolith[k] = s.workshops[k].regolith;
        f.workshop_metal[k] = s.workshops[k].metal;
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
    for (const Hopper& hopper : sim.hoppers) ramps.push_back(fmt::format("{:.2f}", hopper.ramp_open));
    for (const Obstacle& obstacle : sim.obstacles)
        if (obstacle.owner >= 0 && obstacle.flags != 1)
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
    sim.side1_economy = true; // before the rebuild, which else gives side 1 no workshops to fill
    retire_robots(sim);
    restore_deposits(sim, save);
    restore_buildings(sim, save);
    restore_hoppers(sim, save, unit_count(sim));
    rebuild_buildings(sim);
    restore_robots(sim, save);
    for (const Side side : BOTH_SIDES) {
        restore_side(sim.sides[side], save.sides[side]);
        if (save.ai_commanders[side]) restore_commander(sim, side, *save.ai_commanders[side]);
    }
    log_summary(sim, save);
}

} // namespace vantrel::simulation
