#include "simulation/commands/match_commands.h"

#include "base/log.h"
#include "simulation/world/spawn.h"
#include "simulation/world/war.h"

namespace vantrel::simulation {
namespace {

constexpr f64 LOWEST_AI_CAMERA_M = 15;
constexpr f64 HIGHEST_AI_CAMERA_M = 24'000'000;

} // namespace

void execute(Simulation& sim, const cmd::DeclareWar& command) { start_war(sim, command.faction, "решение командира"); }

void execute(Simulation& sim, const cmd::FactionStance& command) {
    sim.stance_aggressive[command.faction] = command.aggressive;
}

void execute(Simulation& sim, const cmd::SetMatchMode& command) {
    sim.match_mode = command.on;
    log::info(LOG_TARGET, "BUS SetMatchMode: симметричный матч = {} (тик {})", command.on, sim.tick);
}

void execute(Simulation& sim, const cmd::AiCameraLook& command) {
    AiCamera& camera = sim.ai_cameras[command.faction];
    camera.target = normalize(command.focus);
    camera.target_altitude_m = clamp(command.altitude_m, LOWEST_AI_CAMERA_M, HIGHEST_AI_CAMERA_M);
    camera.settled_since_tick.reset();
    sim.ai_view_wanted[command.faction] = true;
}

void execute(Simulation& sim, const cmd::GrantResources& command) {
    Resources& stock = sim.sides[command.faction].resources;
    stock.metal += command.metal;
    stock.regolith += command.regolith;
    stock.water += command.water;
}

void execute(Simulation& sim, const cmd::DebugSpawn& command) {
    debug_spawn(sim, command.center, command.count, command.faction, "BUS DebugSpawn");
}

} // namespace vantrel::simulation
