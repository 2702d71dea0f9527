#include "runner/start/world_start.h"

#include "base/log.h"
#include "planet/terrain.h"
#include "planet/terrain_probes.h"
#include "runner/start/creation.h"
#include "runner/start/opponent.h"
#include "savegame/world/payload.h"
#include "simulation/commands/apply.h"
#include "simulation/movement/obstacle_list.h"
#include "simulation/movement/phases.h"
#include "simulation/sites/deposits.h"
#include "simulation/sites/placement.h"
#include "simulation/sites/site_rules.h"
#include "simulation/world/hopper_stance.h"

namespace vantrel::simulation {
namespace {

constexpr f64 START_SITE_RADIUS_M = 30;
constexpr int SEARCH_RINGS = 20;
constexpr int POINTS_PER_RING = 12;
constexpr int RING_SPACING_M = 80;
constexpr f64 DEPOSIT_REACH_M = 15'000;

bool is_start_site(const Simulation& sim, DVec3 place) {
    return is_level_ground(*sim.terrain, place, START_SITE_RADIUS_M) && !boulder_within(sim, place, HOPPER_REACH_M);
}

std::optional<DVec3> better_start_site(const Simulation& sim, DVec3 start) {
    if (is_start_site(sim, start)) return std::nullopt;
    for (int ring = 1; ring <= SEARCH_RINGS; ++ring) {
        for (int k = 0; k < POINTS_PER_RING; ++k) {
            const DVec3 place = point_on_ring(start, RING_SPACING_M * ring, (0.5 * ring + k) * (TAU / POINTS_PER_RING));
            if (!is_start_site(sim, place)) continue;
            log::info(START_LOG, "СТАРТ сдвинут на пригодную площадку: {} м от исходной точки", RING_SPACING_M * ring);
            return place;
        }
    }
    return std::nullopt;
}

void move_to_buildable_site(StartedWorld& world) {
    Simulation& sim = world.sim;
    const auto site = better_start_site(sim, world.start_point);
    if (!site) return;
    world.start_point = sim.unit_pos[0] = sim.unit_goal[0] = *site;
    sim.unit_heading[0] = tangent_or_east(*site, sim.unit_heading[0]);
}

void resume(StartedWorld& world, const SaveGame& save) {
    load_save_game(world.sim, save);
    if (save.ai_commanders[1]) world.opponent_start = to_unit(save.ai_commanders[1]->home);
    world.observer = save.ai_commanders[0].has_value();
    if (world.observer) log::info(START_LOG, "ЗАГРУЗКА: партия ИИ-против-ИИ — режим наблюдателя включён");
    log::info(START_LOG, "СОХРАНЕНИЕ «{}» загружено (тик {})", save.name, save.tick);
    refresh_obstacle_caches(world.sim); // those of all robots at once would make the first tick a long one
}

} // namespace

StartedWorld start_world(const WorldSetup& setup, std::shared_ptr<const Terrain> terrain) {
    StartedWorld world = lay_out_world(setup, std::move(terrain));
    complete_world(world, setup);
    return world;
}

StartedWorld lay_out_world(const WorldSetup& setup, std::shared_ptr<const Terrain> terrain) {
    const WorldParams& params = setup.params;
    StartedWorld world{make_simulation(params.per_side, params.seed, to_f32(params.focus), setup.config), params.focus};
    Simulation& sim = world.sim;
    if (setup.network_match) {
        apply_command(sim, cmd::SetMatchMode{true});
        apply_command(sim, cmd::DeclareWar{0}); // no order on the wire could
        rebuild_obstacles(sim);
    }
    sim.origin = {params.seed, params.focus, terrain->pack_surface != nullptr};
    sim.terrain = std::move(terrain);
    sim.rock_field = sim.deposit_seed = params.seed;

    if (params.per_side == 0) move_to_buildable_site(world);
    log::info(START_LOG, "WORLD_SEED={} (центр {:.5f},{:.5f})", params.seed, degrees(longitude_of(params.focus)),
              degrees(latitude_of(params.focus)));
    regen_deposits_near(sim, world.start_point, DEPOSIT_REACH_M);
    if (setup.config.molascan) terrain::print_probes(*sim.terrain);

    if (setup.mass_rally) start_mass_rally(sim);
    return world;
}

void complete_world(StartedWorld& world, const WorldSetup& setup) {
    if (setup.save)
        resume(world, *setup.save);
    else if (setup.params.per_side == 0)
        place_opponent(world, setup);
    stand_robots_on_ground(world.sim);
}

void stand_robots_on_ground(Simulation& sim) {
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        sim.ground_height[unit] = sim.terrain->height_at(sim.unit_pos[unit]);
}

void start_mass_rally(Simulation& sim) {
    cmd::Select army;
    DVec3 enemy_sum;
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (sim.unit_side[unit] == 0)
            army.ids.push_back(unit);
        else
            enemy_sum += sim.unit_pos[unit];
    }
    if (army.ids.size() == unit_count(sim)) return;
    const WorldCommand commands[] = {cmd::DeclareWar{0}, std::move(army), cmd::Move{normalize(enemy_sum)}};
    apply_commands(sim, commands);
}

} // namespace vantrel::simulation
