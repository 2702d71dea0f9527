#include "simulation/hoppers/landing_site.h"

#include "base/log.h"
#include "planet/terrain.h"
#include "simulation/hoppers/orders.h"
#include "simulation/sites/deposits.h"
#include "simulation/sites/placement.h"
#include "simulation/world/hopper_stance.h"
#include "simulation/world/simulation.h"

#include <bit>

namespace vantrel::simulation {
namespace {

constexpr f64 SEARCH_RINGS_M[] = {900, 1800, 3000, 4500};
constexpr f32 RICH_DEPOSIT = 100;
constexpr f32 GOOD_SITE_SCORE = 0.5f;
constexpr f64 AVOID_M = 3000;
constexpr f64 SITE_TO_DEPOSIT_M = 110;
constexpr f64 FLAT_ENOUGH_M = 2;
constexpr int LEVEL_SEARCH_RINGS = 5;
constexpr int LEVEL_SEARCH_DIRECTIONS = 16;
constexpr f64 LEVEL_SEARCH_STEP_M = 12;
constexpr f64 RING_PENALTY_M = 0.3;
constexpr f64 BOULDER_PENALTY_M = 100;
constexpr f64 ENTRY_SINK_M_S = 2;

std::optional<DVec3> nearest_good_deposit(const Simulation& sim, DVec3 centre, f64 reach_m,
                                          std::optional<DVec3> avoid) {
    std::optional<DVec3> nearest;
    f64 nearest_m = INF;
    for (const Deposit& deposit : generate_deposits(sim, centre, reach_m)) {
        const f64 metres = distance_m(deposit.normal, centre);
        if (deposit.kind != DepositKind::Regolith || deposit.amount <= RICH_DEPOSIT || metres >= nearest_m) continue;
        if (avoid && distance_m(deposit.normal, *avoid) < AVOID_M) continue;
        if (site_score(sim, deposit.cell, deposit.normal) < GOOD_SITE_SCORE) continue;
        nearest = deposit.normal;
        nearest_m = metres;
    }
    return nearest;
}

// The relief, and far more where the hopper or its ramp would come down on a boulder.
f64 landing_penalty_m(const Simulation& sim, DVec3 spot) {
    return site_flatness(sim, spot) + (boulder_within(sim, spot, HOPPER_REACH_M) ? BOULDER_PENALTY_M : 0);
}

DVec3 level_spot_near(const Simulation& sim, DVec3 site) {
    f64 best_score = landing_penalty_m(sim, site);
    if (best_score <= FLAT_ENOUGH_M) return site;
    DVec3 best = site;
    for (int ring = 1; ring <= LEVEL_SEARCH_RINGS; ++ring) {
        for (int k = 0; k < LEVEL_SEARCH_DIRECTIONS; ++k) {
            const DVec3 spot =
                point_on_ring(site, LEVEL_SEARCH_STEP_M * ring, k * TAU / LEVEL_SEARCH_DIRECTIONS + 0.13 * ring);
            const f64 score = RING_PENALTY_M * ring + landing_penalty_m(sim, spot);
            if (score >= best_score) continue;
            best = spot;
            best_score = score;
        }
    }
    if (const f64 relief = site_flatness(sim, best); relief > FLAT_ENOUGH_M)
        log::info(LOG_TARGET,
                  "ХОППЕР: идеально ровной площадки рядом нет — садимся в {:.0f} м от места колонии (перепад {:.1f} м)",
                  distance_m(site, best), relief);
    return best;
}

RobotIndex first_robot_outside(const Simulation& sim, Side side) {
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (sim.unit_side[unit] == side && acts_in_world(sim, unit)) return unit;
    }
    return NO_INDEX;
}

// Upside down, with its legs stowed.
Hopper hopper_in_orbit(Side side, DVec3 site, u64 seed) {
    const DVec3 east = tangent_basis(site).first;
    const auto heading_degrees = static_cast<f64>(std::rotl(seed, 8 * side) % 360);
    return {.pos = site,
            .altitude_m = ORBIT_ALTITUDE_M,
            .launch_from = site,
            .launch_to = site,
            .flight_duration = DESCENT_ARRIVAL_TIME_S,
            .heading = turned_about(site, east, radians(heading_degrees)),
            .velocity = site * -ENTRY_SINK_M_S,
            .body_up = -site,
            .body_forward = east,
            .orbit_alt = ORBIT_ALTITUDE_M,
            .legs = 0,
            .side = side,
            .state = HopperState::Flying};
}

} // namespace

std::optional<DVec3> find_landing_site(const Simulation& sim, DVec3 centre, std::optional<DVec3> avoid) {
    centre = normalize(centre);
    for (const f64 reach_m : SEARCH_RINGS_M) {
        if (const auto deposit = nearest_good_deposit(sim, centre, reach_m, avoid))
            return great_circle_step(*deposit, tangent_toward(*deposit, centre), angle_of_metres(SITE_TO_DEPOSIT_M));
    }
    return std::nullopt;
}

f64 site_flatness(const Simulation& sim, DVec3 point) {
    point = normalize(point);
    f64 lowest = sim.terrain->height_at(point);
    f64 highest = lowest;
    for (int foot = 0; foot < 6; ++foot) {
        const f64 height = sim.terrain->height_at(point_on_ring(point, FOOT_CIRCLE_M, foot * (TAU / 6)));
        lowest = min(lowest, height);
        highest = max(highest, height);
    }
    return highest - lowest;
}

void orbital_descent(Simulation& sim, Side side, DVec3 start) {
    const RobotIndex crew = first_robot_outside(sim, side);
    if (hopper_of(sim, side) || !crew) return;
    const Hopper* const rival = hopper_of(sim, other_side(side));
    const auto avoid = rival ? std::optional(rival->launch_to) : std::nullopt;
    const DVec3 site = level_spot_near(sim, find_landing_site(sim, start, avoid).value_or(normalize(start)));
    take_aboard(sim, sim.hoppers.emplace_back(hopper_in_orbit(side, site, sim.deposit_seed)), crew);
    log::info(LOG_TARGET, "ХОППЕР {}: стартовый спуск с орбиты ({:.0f} км) — вид на планету", side,
              ORBIT_ALTITUDE_M / 1000);
}

} // namespace vantrel::simulation
