#include "simulation/colony/construction.h"

#include "base/log.h"
#include "simulation/colony/colonies.h"
#include "simulation/colony/registry.h"
#include "simulation/colony/side_lists.h"
#include "simulation/logistics/carriers.h"
#include "simulation/logistics/port_walks.h"
#include "simulation/world/activity.h"
#include "simulation/world/holds.h"
#include "simulation/world/home.h"
#include "simulation/world/unit_task.h"

#include <algorithm>
#include <tuple>

namespace vantrel::simulation {
namespace {

constexpr f64 BARE_SITE_RADIUS_M = 6;
constexpr f64 REACH_BEYOND_WALL_M = 4.5;
constexpr f64 WORK_BEYOND_WALL_M = 2.4;
constexpr f64 AT_WORK_PLACE_M = 1.7;
constexpr f64 ANY_COLONY_RANGE_M = 60; // a robot this near may be taken even from another colony
constexpr f64 ON_THE_SPOT_M = 1000;
constexpr f32 SHORTEST_BUILD_TIME_S = 0.1f;
// The builder moves on around the building with each stage of the work.
constexpr u32 WORK_STAGES = 6;
constexpr f64 TURN_PER_STAGE = 2.399963, TURN_PER_SITE = 1.7, TURN_PER_SIDE = 0.9; // radians

struct Site {
    BuildSiteIndex index;
    DVec3 centre;
    f64 radius_m = BARE_SITE_RADIUS_M;
    bool founds_colony = false;
    f32 progress = 0;
    RobotIndex builder{};
};

struct CrewScratch {
    std::vector<Site> sites;
    std::vector<HqSite> hqs;
};

bool is_site_of(const Building& building, Side side) {
    return building.faction == side && building.state == BuildingState::UnderConstruction;
}

// The n-th site is the side's n-th building under construction.
void list_sites(const Simulation& sim, Side side, std::vector<Site>& sites) {
    sites.clear();
    for (const DVec3 centre : sim.sides[side].build_sites) sites.push_back({.index = sites.size(), .centre = centre});
    auto site = sites.begin();
    for (const Building& building : sim.buildings) {
        if (site == sites.end() || !is_site_of(building, side)) continue;
        site->radius_m = objects::spec(*sim.specs, building.kind).radius;
        site->founds_colony = building.kind == BuildingKind::MainBase;
        site->progress = building.progress;
        ++site;
    }
}

void find_builders(Simulation& sim, Side side, std::vector<Site>& sites) {
    for (u32 unit = 0, count = unit_count(sim); unit < count; ++unit) {
        BuildSiteIndex& site = sim.unit_build_site[unit];
        if (!site || sim.unit_side[unit] != side) continue;
        if (!acts_in_world(sim, unit)) site = NO_INDEX;
        if (site.in(sites) && !sites[site].builder) sites[site].builder = unit;
    }
}

bool builds_in(const Simulation& sim, RobotIndex unit, ColonyId colony) {
    const std::vector<DVec3>& sites = sim.sides[sim.unit_side[unit]].build_sites;
    const BuildSiteIndex site = sim.unit_build_site[unit];
    return site.in(sites) && nearest_colony(sim.scratch.get<CrewScratch>().hqs, sites[site]) == colony;
}

// Somebody within reach who belongs to the colony or has been called there, and be it at another site. He builds one
// after the other; for each of many sites somebody else would leave home.
bool anyone_can_come(const Simulation& sim, Side side, const Site& site, ColonyId colony) {
    for (u32 unit = 0, count = unit_count(sim); unit < count; ++unit)
        if (is_free(sim, unit, side, recruiter::builder & ~hold::Site) &&
            (!is_foreign(sim.unit_colony[unit], colony) || (site.builder != unit && builds_in(sim, unit, colony))) &&
            !is_out_of_reach(sim, side, sim.unit_pos[unit], site.centre))
            return true;
    return false;
}

// From how far the idle robots of other colonies come.
f64 strangers_range_m(const Simulation& sim, Side side, const Site& site, ColonyId colony) {
    if (run_by(sim, side) != RunBy::Player) return ANY_COLONY_RANGE_M;
    if (!anyone_can_come(sim, side, site, colony)) return PLAYERS_REACH_M;
    // Settlers found their HQ themselves, even if another colony of their side is nearer to it than their own.
    return site.founds_colony ? ON_THE_SPOT_M : ANY_COLONY_RANGE_M;
}

// The nearest idle robot; failing that, the nearest gatherer or workshop hand. Whom a player has sent elsewhere or who
// is out of his reach, only if there is nobody else. Settlers found the HQ for which they were sent.
RobotIndex choose_builder(const Simulation& sim, Side side, const Site& site) {
    const ColonyId colony = nearest_colony(sim.scratch.get<CrewScratch>().hqs, site.centre);
    const f64 strangers_m = strangers_range_m(sim, side, site, colony);
    RobotIndex chosen;
    std::tuple best{true, true, true, INF};
    for (u32 unit = 0, count = unit_count(sim); unit < count; ++unit) {
        const bool busy = held_by(sim, unit, hold::Deposit | hold::Workshop);
        const bool can_be_spared = !busy || is_idle_crew(sim, unit);
        if (is_foreign(sim.unit_colony[unit], colony) &&
            !is_within(sim.unit_pos[unit], site.centre, can_be_spared ? strangers_m : ANY_COLONY_RANGE_M))
            continue;
        if (!is_free(sim, unit, side, recruiter::builder)) continue;
        if (!busy && held_by(sim, unit, hold::Walking)) continue;
        const std::tuple rank{is_out_of_reach(sim, side, sim.unit_pos[unit], site.centre),
                              !site.founds_colony && is_sent_elsewhere(sim, unit, site.centre), busy,
                              chord_squared(sim.unit_pos[unit], site.centre)};
        if (rank >= best) continue;
        best = rank;
        chosen = unit;
    }
    return chosen;
}

// Who has just left a hopper could not be chosen, and somebody set out from home. The nearest idle robot takes over.
void relieve_far_builder(Simulation& sim, Side side, Site& site) {
    if (sim.tick % TICKS_PER_SECOND != 0 || run_by(sim, side) != RunBy::Player ||
        is_within(sim.unit_pos[site.builder], site.centre, ON_THE_SPOT_M))
        return;
    const RobotIndex other = choose_builder(sim, side, site);
    if (!other || held_by(sim, other, hold::Work) || !is_within(sim.unit_pos[other], site.centre, ON_THE_SPOT_M))
        return;
    take_over_unit(sim, site.builder);
    const std::vector<HqSite>& hqs = sim.scratch.get<CrewScratch>().hqs;
    if (const HqSite* home = home_hq(hqs, sim.unit_colony[site.builder], sim.unit_pos[site.builder]))
        walk_to(sim, site.builder, parking_spot_at_home(sim, home->position, site.builder.value));
    site.builder = NO_INDEX;
}

void recruit_builder(Simulation& sim, Side side, Site& site) {
    site.builder = choose_builder(sim, side, site);
    if (!site.builder) return;
    take_over_unit(sim, site.builder);
    sim.unit_build_site[site.builder] = site.index;
    log::info(LOG_TARGET, "Вантрела #{} (сторона {}) назначена строителем стройки #{}", site.builder.value, side,
              site.index.value);
}

DVec3 working_place(const Site& site, Side side) {
    const u32 stage = min(saturate_cast<u32>(site.progress * WORK_STAGES), WORK_STAGES - 1);
    const f64 angle = stage * TURN_PER_STAGE + TURN_PER_SITE * site.index.value + TURN_PER_SIDE * side;
    return point_on_ring(site.centre, site.radius_m + WORK_BEYOND_WALL_M, angle);
}

void direct_builder(Simulation& sim, Side side, const Site& site) {
    const RobotIndex builder = site.builder;
    const bool in_reach = is_within(sim.unit_pos[builder], site.centre, site.radius_m + REACH_BEYOND_WALL_M);
    const DVec3 goal = in_reach ? working_place(site, side) : site.centre;
    const bool at_work = in_reach && is_within(sim.unit_pos[builder], goal, AT_WORK_PLACE_M);
    sim.sides[side].site_active[site.index] = in_reach;
    // It builds on its way from one working place to the next.
    keep(sim, builder, at_work ? KeptBy::Building : KeptBy::Nothing,
         in_reach ? Activity::Building : Activity::GoingToBuild);
    if (at_work)
        stand_still(sim, builder);
    else
        walk_to(sim, builder, goal);
}

bool is_being_built(const Simulation& sim, Side side, usize site) {
    const std::vector<u8>& active = sim.sides[side].site_active;
    return !takes_orders(sim, side) || (site < active.size() && active[site]);
}

void complete(Simulation& sim, Building& building) {
    building.state = BuildingState::Operational;
    building.progress = 1;
    log::info(LOG_TARGET, "СТРОЙКА: здание стороны {} достроено (Operational, тик {})", building.faction, sim.tick);
    if (building.kind == BuildingKind::MainBase && building.colony == 0) found_colony(sim, building);
}

} // namespace

void run_construction_crews(Simulation& sim) {
    std::vector<Site>& sites = sim.scratch.get<CrewScratch>().sites;
    for (const Side side : BOTH_SIDES) {
        list_sites(sim, side, sites);
        sim.sides[side].site_active.assign(sites.size(), false);
        if (sites.empty()) continue;
        find_builders(sim, side, sites);
        if (!std::ranges::all_of(sites, [](const Site& site) { return bool{site.builder}; }) ||
            sim.tick % TICKS_PER_SECOND == 0)
            collect_operational_hqs(sim.buildings, side, sim.scratch.get<CrewScratch>().hqs);
        for (Site& site : sites) {
            if (site.builder) relieve_far_builder(sim, side, site);
            if (!site.builder) recruit_builder(sim, side, site);
            if (site.builder) direct_builder(sim, side, site);
        }
    }
}

void advance_construction(Simulation& sim, f32 dt) {
    PerSide<usize> sites_seen{};
    std::vector<DVec3> completed;
    for (Building& building : sim.buildings) {
        if (building.state != BuildingState::UnderConstruction) continue;
        if (is_being_built(sim, building.faction, sites_seen[building.faction]++))
            building.progress += dt / max(objects::spec(*sim.specs, building.kind).build_time, SHORTEST_BUILD_TIME_S);
        if (building.progress < 1) continue;
        complete(sim, building);
        completed.push_back(building.normal);
    }
    if (!completed.empty()) rebuild_buildings(sim, completed);
}

} // namespace vantrel::simulation
