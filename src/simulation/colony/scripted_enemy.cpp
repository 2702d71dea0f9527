#include "simulation/colony/scripted_enemy.h"

#include "base/log.h"
#include "simulation/colony/registry.h"
#include "simulation/world/buildings.h"
#include "simulation/world/spawn.h"
#include "simulation/world/war.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr u64 FIRST_WAVE_DELAY_TICKS = 90;
constexpr Side ENEMY = 1;
constexpr u64 SPAWN_PERIOD_TICKS = 150;
constexpr u64 HURRIED_SPAWN_PERIOD_TICKS = 60;
constexpr u32 HURRY_BELOW_ROBOTS = 3;
constexpr f64 SPAWN_SCATTER_M = 2.5;

struct PlannedSite {
    u64 tick;
    BuildingKind kind;
    f64 east_m, north_m;
    DVec3 TangentBasis::*heading;
};

constexpr PlannedSite BUILD_ORDER[] = {
    {5400, BuildingKind::Warehouse, -30, 22, &TangentBasis::first},
    {10800, BuildingKind::RoboFactory, 30, 20, &TangentBasis::second},
};

void start_waves_once_factory_works(Simulation& sim) {
    const auto factory = std::ranges::find_if(sim.buildings, [](const Building& building) {
        return is_operational(building, ENEMY, BuildingKind::RoboFactory);
    });
    if (factory == sim.buildings.end()) return;
    const auto [door, rally] = door_and_rally(*sim.specs, *factory);
    start_war(sim, ENEMY, "явно включён скриптовый противник");
    execute(sim, cmd::SetEnemyAi{.gate = door, .rally = rally, .base = sim.enemy_base, .enabled = true});
    sim.enemy_factory_seen = true;
    log::info(LOG_TARGET, "ВРАГ: фабрика готова — ИИ-командир включён (в sim, тик {})", sim.tick);
}

void found_site(Simulation& sim, const PlannedSite& plan) {
    const TangentBasis basis = tangent_basis(sim.enemy_base);
    const DVec3 site = offset_on_sphere(sim.enemy_base, basis.first, basis.second, angle_of_metres(plan.east_m),
                                        angle_of_metres(plan.north_m));
    add_building(
        sim, make_building(*sim.specs, plan.kind, ENEMY, site, basis.*plan.heading, BuildingState::UnderConstruction));
}

DVec3 centre_of_player(const Simulation& sim) {
    DVec3 sum;
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        if (sim.unit_side[unit] != ENEMY && is_alive(sim, unit)) sum += sim.unit_pos[unit];
    return normalize_or(sum, sim.enemy_base);
}

} // namespace

void grow_enemy_base(Simulation& sim) {
    if (!sim.enemy_factory_seen) start_waves_once_factory_works(sim);
    if (sim.enemy_build_stage < std::size(BUILD_ORDER) && sim.tick >= BUILD_ORDER[sim.enemy_build_stage].tick)
        found_site(sim, BUILD_ORDER[sim.enemy_build_stage++]);
}

void run_enemy_waves(Simulation& sim) {
    const u32 alive = live_counts(sim)[ENEMY];
    const u32 ceiling = wave_ceiling(sim.tick);
    if (alive < ceiling && sim.tick >= sim.enemy_wave_tick) {
        spawn_unit(sim, sim.enemy_gate, sim.enemy_rally, ENEMY, SPAWN_SCATTER_M);
        sim.enemy_wave_tick = sim.tick + (alive < HURRY_BELOW_ROBOTS ? HURRIED_SPAWN_PERIOD_TICKS : SPAWN_PERIOD_TICKS);
    }
    if (sim.tick % TICKS_PER_SECOND == 0) sim.wave_attack_target = centre_of_player(sim);

    const bool attacking = sim.tick % WAVE_CYCLE_TICKS >= WAVE_ATTACK_FROM_TICK;
    if (std::exchange(sim.wave_attacking, attacking) != attacking)
        log::info(LOG_TARGET, "ВРАГ: {} (живых {}, потолок {}, тик {})",
                  attacking ? "ВОЛНА АТАКИ на игрока" : "отбой — сбор у базы", alive, ceiling, sim.tick);
    sim.side_home[ENEMY] = attacking ? sim.wave_attack_target : sim.enemy_base;
}

void execute(Simulation& sim, const cmd::SetEnemyAi& command) {
    sim.enemy_waves = command.enabled;
    if (command.enabled) start_war(sim, 1, "команда SetEnemyAi");
    sim.enemy_gate = normalize(command.gate);
    sim.enemy_rally = normalize(command.rally);
    sim.enemy_base = normalize(command.base);
    sim.enemy_wave_tick = sim.tick + FIRST_WAVE_DELAY_TICKS;
}

} // namespace vantrel::simulation
