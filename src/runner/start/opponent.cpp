#include "runner/start/opponent.h"

#include "base/log.h"
#include "simulation/colony/registry.h"
#include "simulation/commanders/landings.h"
#include "simulation/hoppers/landing_site.h"
#include "simulation/world/buildings.h"

namespace vantrel::simulation {
namespace {

void begin_colony_match(StartedWorld& world) {
    world.commands = {cmd::SetMatchMode{true}, cmd::DebugSpawn{point_beside(world.start_point, 900, 0), 1, 1}};
    world.first_view = {point_beside(world.start_point, 450, 0), 1400};
    log::info(START_LOG, "МАТЧ КОЛОНИЙ: сторона 1 — одна вантрела в 900 м восточнее (симметрия)");
}

void place_scripted_base(StartedWorld& world) {
    Simulation& sim = world.sim;
    const DVec3 base = point_beside(world.start_point, 420, 160);
    const auto [east, north] = tangent_basis(base);
    world.opponent_start = sim.enemy_base = base;
    sim.scripted_enemy = true;
    const auto add = [&](BuildingKind kind, DVec3 place, DVec3 heading, BuildingState state) {
        add_building(sim, make_building(*sim.specs, kind, 1, place, heading, state));
    };
    add(BuildingKind::MainBase, base, east, BuildingState::Operational);
    add(BuildingKind::Reactor, point_beside(base, -28, 0), east, BuildingState::Operational);
    add(BuildingKind::RoboFactory, point_beside(base, 26, -18), north, BuildingState::UnderConstruction);
    log::info(START_LOG, "ВРАГ (скриптовый, перф/марш-сценарий): база в ~450 м");
}

void place_by_game_mode(StartedWorld& world, const WorldSetup& setup) {
    Simulation& sim = world.sim;
    const DVec3 start = world.start_point;
    const bool commanded_from_outside = setup.mode == GameMode::PlayerVsLlm || setup.mode == GameMode::LlmVsLlm;
    world.opponent_start = commanded_from_outside ? place_side_start(sim, start) : place_fair_ai_start(sim, start);
    if (setup.mode == GameMode::AiVsAi) {
        pick_aivsai_landings(sim, start);
        world.observer = true;
        log::info(START_LOG, "РЕЖИМ ИИ-ПРОТИВ-ИИ: стороной 0 играет второй командир");
    } else if (setup.mode == GameMode::Ordinary && setup.intro) {
        orbital_descent(sim, 0, start);
        orbital_descent(sim, 1, *world.opponent_start);
        world.intro = true;
        log::info(START_LOG, "ВСТУПЛЕНИЕ: корабли сторон заходят на посадку");
    }
    log::info(START_LOG, "ВРАГ: честный ИИ-командир — 1 вантрела, равный старт (250 металла / 230 реголита)");
}

} // namespace

void place_opponent(StartedWorld& world, const WorldSetup& setup) {
    switch (setup.opponent) {
    case Opponent::None: return;
    case Opponent::ByGameMode: return place_by_game_mode(world, setup);
    case Opponent::ScriptedBase: return place_scripted_base(world);
    case Opponent::ColonyMatch: return begin_colony_match(world);
    }
}

} // namespace vantrel::simulation
