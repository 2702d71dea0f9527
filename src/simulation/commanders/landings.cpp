#include "simulation/commanders/landings.h"

#include "ai_commander/camera.h"
#include "ai_commander/commander.h"
#include "ai_commander/geometry.h"
#include "base/log.h"
#include "simulation/colony/registry.h"
#include "simulation/hoppers/landing_site.h"
#include "simulation/sites/deposits.h"
#include "simulation/sites/placement.h"
#include "simulation/world/simulation.h"
#include "simulation/world/spawn.h"

namespace vantrel::simulation {
namespace {

constexpr f64 NEAR_RING_M = 1'500;
constexpr f64 RIVAL_RING_M = 2'500;
constexpr f64 RING_SPACING_M = 1'000;
constexpr f64 RING_TWIST = 0.261799; // radians
constexpr int RINGS = 3;
constexpr int POINTS_PER_RING = 12;
constexpr f64 PROBE_RADIUS_M = 900;
constexpr f32 LEAST_GOOD_AMOUNT = 100;
constexpr f32 GOOD_SCORE = 0.9f;
constexpr f32 FAIR_SCORE = 0.5f;

f32 best_score_near(const Simulation& sim, DVec3 point) {
    f32 best = 0;
    for (const Deposit& deposit : generate_deposits(sim, point, PROBE_RADIUS_M))
        if (deposit.kind != DepositKind::Ice && deposit.amount > LEAST_GOOD_AMOUNT)
            best = max(best, site_score(sim, deposit.cell, deposit.normal));
    return best;
}

// The place itself if there is none.
DVec3 nearest_good_deposit(const Simulation& sim, DVec3 place) {
    std::optional<DVec3> nearest;
    for (const Deposit& deposit : generate_deposits(sim, place, PROBE_RADIUS_M))
        if (deposit.kind != DepositKind::Ice && amount_now(sim, deposit) > LEAST_GOOD_AMOUNT &&
            (!nearest || distance_m(deposit.normal, place) < distance_m(*nearest, place)))
            nearest = deposit.normal;
    return nearest.value_or(place);
}

DVec3 first_robot(const Simulation& sim, Side side) {
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        if (sim.unit_side[unit] == side && is_alive(sim, unit)) return sim.unit_pos[unit];
    return sim.side_home[side];
}

void land_side_1(Simulation& sim, DVec3 site) {
    spawn_unit(sim, site, site, 1, 0);
    sim.ai_cameras[1] = ai_commander::camera_at_rest(site);
    sim.side1_economy = true;
    rebuild_buildings(sim);
}

void move_side(Simulation& sim, Side side, DVec3 site) {
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (sim.unit_side[unit] != side || !is_alive(sim, unit)) continue;
        for (auto* place : {&sim.unit_pos, &sim.unit_prev_pos, &sim.unit_goal, &sim.unit_move_target, &sim.stuck_anchor,
                            &sim.window_anchor})
            (*place)[unit] = site;
        sim.unit_heading[unit] = tangent_or_east(site, sim.unit_heading[unit]);
        sim.unit_obstacles_ready[unit] = 0;
    }
    sim.ai_cameras[side] = ai_commander::camera_at_rest(site);
    if (sim.ai_commanders[side]) ai_commander::set_home(*sim.ai_commanders[side], site);
}

} // namespace

DVec3 find_start_site(const Simulation& sim, DVec3 centre, f64 first_ring_m) {
    centre = normalize(centre);
    std::optional<DVec3> fallback;
    for (int ring = 0; ring < RINGS; ++ring)
        for (int i = 0; i < POINTS_PER_RING; ++i) {
            const DVec3 point = point_on_ring(centre, first_ring_m + RING_SPACING_M * ring,
                                              i * TAU / POINTS_PER_RING + ring * RING_TWIST);
            const f32 score = best_score_near(sim, point);
            if (score >= GOOD_SCORE) return point;
            if (score >= FAIR_SCORE && !fallback) fallback = point;
        }
    return fallback.value_or(centre);
}

DVec3 place_fair_ai_start(Simulation& sim, DVec3 start) {
    start = normalize(start);
    AiCommander& ai = sim.ai_commanders[1].emplace(ai_commander::create(sim.seed, 1));
    const DVec3 region = find_start_site(sim, ai_commander::scatter_home(ai, start), NEAR_RING_M);
    const DVec3 site = find_landing_site(sim, region, start).value_or(region);
    ai_commander::set_home(ai, site);
    land_side_1(sim, site);
    return site;
}

DVec3 place_side_start(Simulation& sim, DVec3 start) {
    const DVec3 site = find_start_site(sim, start, NEAR_RING_M);
    land_side_1(sim, site);
    return site;
}

void replace_commander(Simulation& sim, Side side) {
    SavedCommander mind = ai_commander::create(sim.seed, side);
    for (const Building& building : sim.buildings)
        if (building.faction == side && building.kind == BuildingKind::MainBase)
            mind.colonies.push_back({building.normal, nearest_good_deposit(sim, building.normal), sim.tick});
    const DVec3 home = mind.colonies.empty() ? first_robot(sim, side) : mind.colonies.front().centre;
    mind.home = mind.home_copy = mind.start_point = home;
    sim.ai_commanders[side].emplace(ai_commander::restore(std::move(mind), sim.tick));
    sim.ai_cameras[side] = ai_commander::camera_at_rest(home);
}

void pick_aivsai_landings(Simulation& sim, DVec3 start) {
    const DVec3 site = find_start_site(sim, start, NEAR_RING_M);
    const DVec3 rival_site = find_start_site(sim, site, RIVAL_RING_M);
    sim.ai_commanders[0].emplace(ai_commander::create(sim.seed, 0)).start_point = site;
    move_side(sim, 0, site);
    move_side(sim, 1, rival_site);
    if (sim.config.aidbg)
        log::info(LOG_TARGET, "AIVSAI: пара высадок подобрана, дистанция {:.0f} м", distance_m(site, rival_site));
}

} // namespace vantrel::simulation
