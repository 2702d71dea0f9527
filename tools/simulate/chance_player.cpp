#include "chance_player.h"

#include "base/log.h"
#include "saves.h"
#include "simulation/colony/metal_supply.h"
#include "simulation/hoppers/orders.h"
#include "simulation/logistics/stores.h"
#include "simulation/sites/deposits.h"
#include "simulation/sites/placement.h"
#include "simulation/world/buildings.h"
#include "simulation/world/holds.h"
#include "simulation/world/war.h"
#include "unfinished_watch.h"

#include <algorithm>
#include <fmt/core.h>
#include <ranges>

namespace vantrel {
namespace {

using namespace simulation;
using enum BuildingKind;
using enum Progress;

constexpr Side OWN = 0;
constexpr f64 PLANT_TO_PAD_M = 250;

f64 between(Pcg& luck, f64 least, f64 most) { return least + (most - least) * next_fraction(luck); }

usize draw(Pcg& luck, usize count) { return next_u32(luck) % count; }

void shuffle(Pcg& luck, std::vector<Deed>& things) {
    for (usize left = things.size(); left > 1; --left) std::swap(things[left - 1], things[draw(luck, left)]);
}

void give(Replay& replay, WorldCommand command) { replay.schedule.file({{std::move(command), replay.sim.tick}}); }

bool is_first_try(const ChancePlayer& player, const Replay& replay) { return player.began == replay.sim.tick; }

// What stands.

auto own_buildings(const Simulation& sim, BuildingKind kind) {
    return sim.buildings | std::views::filter([kind](const Building& building) {
               return building.faction == OWN && building.kind == kind;
           });
}

bool has(const Simulation& sim, BuildingKind kind) { return !own_buildings(sim, kind).empty(); }

bool has_working(const Simulation& sim, BuildingKind kind) {
    return std::ranges::any_of(own_buildings(sim, kind), [](const Building& building) {
        return is_operational(building) && building.powered && building.enabled;
    });
}

const BuildingSpec& spec(const Simulation& sim, BuildingKind kind) { return objects::spec(*sim.specs, kind); }

f32 spare_power(const Simulation& sim) {
    f32 power = 0;
    for (const Building& building : sim.buildings)
        if (building.faction == OWN)
            power += spec(sim, building.kind).power_produce - spec(sim, building.kind).power_consume;
    return power;
}

// Building.

// The building mode lets nobody spend what the first workshop and its power cost.
bool is_refused(const Simulation& sim, BuildingKind kind) {
    std::vector<BuildingKind> owned;
    for (const Building& building : sim.buildings)
        if (building.faction == OWN) owned.push_back(building.kind);
    return spending_refusal(*sim.specs, owned, sim.sides[OWN].resources.metal, kind).has_value();
}

std::optional<BuildingKind> needed_before(const ChancePlayer& player, const Simulation& sim, BuildingKind kind) {
    const FactionState& faction = sim.sides[OWN];
    const BuildingSpec& price = spec(sim, kind);
    const auto supplies_pad = [&](const Building& plant) {
        return is_operational(plant) && is_within(plant.normal, player.home, PLANT_TO_PAD_M);
    };
    if (kind != MainBase && !has(sim, MainBase)) return MainBase;
    const BuildingKind for_metal = has(sim, Reactor) ? Fabricator : Reactor;
    if (kind != for_metal && is_refused(sim, kind)) return for_metal;
    if (price.metal > side_capacity(faction, Good::Metal) || price.regolith > side_capacity(faction, Good::Regolith))
        return Warehouse;
    if (kind == LandingPad && std::ranges::none_of(own_buildings(sim, FuelPlant), supplies_pad)) return FuelPlant;
    if (spec(sim, kind).power_consume > spare_power(sim)) return Reactor;
    return std::nullopt;
}

std::optional<DVec3> find_site(ChancePlayer& player, const Simulation& sim, BuildingKind kind) {
    constexpr int TRIES = 300;
    const DVec3 centre = kind == MainBase ? player.spot : player.home;
    const f64 reach_m = kind == MainBase ? 120 : BUILD_ZONE_M;
    const f64 radius_m = spec(sim, kind).radius;
    const PlacementSurvey survey(sim, OWN, centre, reach_m);
    std::vector<Deposit> deposits = sim.deposits;
    std::erase_if(deposits, [&](const Deposit& deposit) {
        return deposit.kind == DepositKind::Ice || !is_within(deposit.normal, centre, reach_m);
    });
    if (kind == Extractor && deposits.empty()) return std::nullopt;
    const auto is_in_the_way = [&](DVec3 site, usize unit) {
        return is_alive(sim, unit) && is_within(sim.unit_pos[unit], site, radius_m + 2);
    };
    for (int k = 0; k < TRIES; ++k) {
        const Deposit* deposit = kind == Extractor ? &deposits[draw(player.luck, deposits.size())] : nullptr;
        const f64 metres = between(player.luck, 0, deposit ? deposit->radius_m : reach_m * (k + 20) / (TRIES + 20));
        const DVec3 site = point_on_ring(deposit ? deposit->normal : centre, metres, between(player.luck, 0, TAU));
        if (!survey.refusal(kind, site) && std::ranges::none_of(std::views::iota(usize{0}, unit_count(sim)),
                                                                [&](usize unit) { return is_in_the_way(site, unit); }))
            return site;
    }
    return std::nullopt;
}

Progress build_at(ChancePlayer& player, Replay& replay, BuildingKind kind, std::optional<DVec3> site) {
    const BuildingSpec& price = spec(replay.sim, kind);
    const Resources& stock = replay.sim.sides[OWN].resources;
    if (price.metal > stock.metal || price.regolith > stock.regolith || is_refused(replay.sim, kind)) return Waits;
    if (!site) site = find_site(player, replay.sim, kind);
    if (!site) return Pointless;
    give(replay, cmd::PlaceBuilding{OWN, kind, *site, tangent_basis(*site).first});
    if (kind == MainBase) player.home = *site;
    return Done;
}

// What it takes comes first.
Progress build_with_needs(ChancePlayer& player, Replay& replay, BuildingKind kind) {
    const auto first = needed_before(player, replay.sim, kind);
    if (!first) return build_at(player, replay, kind, std::nullopt);
    const bool begun = std::ranges::any_of(own_buildings(replay.sim, *first),
                                           [](const Building& building) { return !is_operational(building); });
    return !begun && build_with_needs(player, replay, *first) == Pointless ? Pointless : Waits;
}

// Where there is no place for it, he goes on without.
Progress build(ChancePlayer& player, Replay& replay, u32 kind) {
    return build_with_needs(player, replay, static_cast<BuildingKind>(kind)) == Waits ? Waits : Done;
}

Progress demolish(ChancePlayer& player, Replay& replay, u32) {
    const Simulation& sim = replay.sim;
    const usize index = draw(player.luck, sim.buildings.size());
    const Building& building = sim.buildings[index];
    const BuildingSpec& price = spec(sim, building.kind);
    const Resources& stock = sim.sides[OWN].resources;
    // Only what he can surely pay for anew.
    if (building.faction != OWN || !is_operational(building) || stock.metal < 2 * price.metal ||
        stock.regolith < price.regolith)
        return Pointless;
    player.demolished = building;
    give(replay, cmd::RemoveBuilding{OWN, index});
    return Done;
}

Progress build_anew(ChancePlayer& player, Replay& replay, u32) {
    const Building& old = player.demolished;
    player.spot = old.normal;
    const bool free = !placement_refusal(replay.sim, OWN, old.kind, old.normal);
    return build_at(player, replay, old.kind, free ? std::optional(old.normal) : std::nullopt);
}

// Settings.

Progress switch_workshops(ChancePlayer& player, Replay& replay, u32 on) {
    for (usize index = 0; index < replay.sim.buildings.size(); ++index)
        if (is_operational(replay.sim.buildings[index], OWN, Fabricator) && (on || draw(player.luck, 2)))
            give(replay, cmd::SetBuildingEnabled{OWN, index, on != 0});
    return Done;
}

Progress change_crews(ChancePlayer& player, Replay& replay, u32) {
    for (usize index = 0; index < replay.sim.buildings.size(); ++index) {
        const i32 step = draw(player.luck, 2) && replay.sim.buildings[index].carriers > 1 ? -1 : 1;
        give(replay, cmd::AdjustBuildingCarriers{OWN, index, step});
    }
    return Done;
}

// Robots.

Progress order_robots(ChancePlayer&, Replay& replay, u32 count) {
    if (!has_working(replay.sim, RoboFactory)) return Pointless;
    for (u32 k = 0; k < count; ++k) give(replay, cmd::QueueVantrel{OWN});
    return Done;
}

Progress have_robots(ChancePlayer& player, Replay& replay, u32 count) {
    const Simulation& sim = replay.sim;
    const u32 alive = live_counts(sim)[OWN];
    if (alive >= count) return Done;
    if (!has(sim, RoboFactory)) return build_with_needs(player, replay, RoboFactory) == Pointless ? Pointless : Waits;
    if (std::ranges::none_of(own_buildings(sim, RoboFactory),
                             [](const Building& factory) { return factory.queued > 0; }))
        order_robots(player, replay, count - alive);
    return Waits;
}

// The robots around one of them.
Progress box(ChancePlayer& player, Replay& replay, u32 count) {
    const Simulation& sim = replay.sim;
    player.squad.clear();
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        if (is_free(sim, unit, OWN, hold::Absent) && is_within(sim.unit_pos[unit], player.home, COLONY_RANGE_M))
            player.squad.push_back(unit);
    if (player.squad.empty()) return Waits;
    const DVec3 middle = sim.unit_pos[player.squad[draw(player.luck, player.squad.size())]];
    std::ranges::sort(player.squad, {}, [&](RobotIndex unit) { return chord_squared(sim.unit_pos[unit], middle); });
    player.squad.resize(min(player.squad.size(), usize{count}));
    give(replay, cmd::Select{player.squad});
    return Done;
}

Progress let_go(ChancePlayer& player, Replay& replay, u32) {
    if (draw(player.luck, 3) != 0) give(replay, cmd::ClearSelection{}); // he forgets it sometimes
    return Done;
}

Progress walk(ChancePlayer& player, Replay& replay, u32) {
    if (is_first_try(player, replay)) {
        give(replay, cmd::Move{player.spot});
        return Waits;
    }
    const bool on_the_way = std::ranges::any_of(player.squad, [&](RobotIndex unit) {
        return held_by(replay.sim, unit, hold::Order) && held_by(replay.sim, unit, hold::Walking);
    });
    return on_the_way ? Waits : Done;
}

Progress mine(ChancePlayer& player, Replay& replay, u32 reach_m) {
    const std::vector<Deposit>& deposits = replay.sim.deposits;
    std::vector<DepositIndex> near;
    for (usize index = 0; index < deposits.size(); ++index)
        if (is_within(deposits[index].normal, player.home, reach_m)) near.push_back(index);
    if (near.empty()) return Pointless;
    give(replay, cmd::Gather{OWN, {}, near[draw(player.luck, near.size())]});
    return Done;
}

// Places.

bool is_open(const Simulation& sim, DVec3 place) {
    constexpr f64 CLEAR_M = 12;
    return is_level_ground(*sim.terrain, place, CLEAR_M) && !boulder_within(sim, place, CLEAR_M) &&
           std::ranges::none_of(sim.buildings, [&](const Building& building) {
               return is_within(building.normal, place, spec(sim, building.kind).radius + CLEAR_M);
           });
}

Progress choose_spot(ChancePlayer& player, const Simulation& sim, DVec3 centre, f64 least_m, f64 most_m) {
    constexpr int TRIES = 60;
    for (int k = 0; k < TRIES; ++k) {
        const f64 metres = between(player.luck, least_m, most_m);
        player.spot = point_on_ring(centre, metres, between(player.luck, 0, TAU));
        if (is_open(sim, player.spot)) return Done;
    }
    return Pointless;
}

Progress look_around(ChancePlayer& player, Replay& replay, u32 reach_m) {
    return choose_spot(player, replay.sim, player.home, 0.4 * reach_m, reach_m);
}

// A place for an HQ beside a deposit where none of his stands yet.
Progress look_for_deposit(ChancePlayer& player, Replay& replay, u32 reach_m) {
    const Simulation& sim = replay.sim;
    constexpr f64 OTHER_COLONY_M = 1300; // a hopper flies no less than 1000
    constexpr f32 GOOD_GROUND = 0.5f;
    std::vector<Deposit> deposits = generate_deposits(sim, player.home, reach_m);
    std::erase_if(deposits, [&](const Deposit& deposit) {
        return deposit.kind != DepositKind::Regolith || site_score(sim, deposit.cell, deposit.normal) < GOOD_GROUND ||
               std::ranges::any_of(sim.buildings, [&](const Building& building) {
                   return is_within(building.normal, deposit.normal, OTHER_COLONY_M);
               });
    });
    if (deposits.empty()) return Pointless;
    return choose_spot(player, sim, deposits[draw(player.luck, deposits.size())].normal, 100, 200);
}

// The hopper.

// In vain where too few are there to push it to its pad.
Progress wait_for_hopper(ChancePlayer&, Replay& replay, u32) {
    const Hopper* hopper = hopper_of(replay.sim, OWN);
    if (!hopper) return Pointless;
    if (hopper->state == HopperState::Ready) return Done;
    return hopper->state == HopperState::LandedWild && has_tow_crew(replay.sim, hopper->pos) ? Waits : Pointless;
}

// In vain where there is no ice.
Progress wait_for_fuel(ChancePlayer&, Replay& replay, u32 range_m) {
    constexpr f64 ICE_REACH_M = 1000;
    const Hopper& hopper = *hopper_of(replay.sim, OWN);
    if (hopper_range_m(hopper.fuel_kg, HOPPER_SEATS) > range_m) return Done;
    const bool has_ice = std::ranges::any_of(replay.sim.deposits, [&](const Deposit& deposit) {
        return deposit.kind == DepositKind::Ice && is_within(deposit.normal, hopper.pos, ICE_REACH_M);
    });
    return has_ice ? Waits : Pointless;
}

Progress look_beside_hopper(ChancePlayer& player, Replay& replay, u32 reach_m) {
    return choose_spot(player, replay.sim, hopper_of(replay.sim, OWN)->pos, 0.6 * reach_m, reach_m);
}

Progress board(ChancePlayer&, Replay& replay, u32) {
    const Hopper& hopper = *hopper_of(replay.sim, OWN);
    if (!hopper.passengers.empty()) return Done;
    give(replay, cmd::HopperBoard{OWN});
    return Waits;
}

Progress fly(ChancePlayer& player, Replay& replay, u32) {
    const Hopper& hopper = *hopper_of(replay.sim, OWN);
    if (is_first_try(player, replay)) give(replay, cmd::HopperLaunch{OWN, player.spot});
    return hopper.state == HopperState::LandedWild ? Done : Waits;
}

Progress unload(ChancePlayer&, Replay& replay, u32) {
    if (hopper_of(replay.sim, OWN)->passengers.empty()) return Done;
    give(replay, cmd::HopperUnload{OWN});
    return Waits;
}

// The rest.

Progress land(ChancePlayer& player, Replay& replay, u32) {
    replay.sim.ai_commanders[1] = {}; // an opponent who grows would take most of the time
    player.home = replay.sim.unit_pos[0];
    return held_by(replay.sim, 0, hold::Absent) ? Waits : Done;
}

Progress pause(ChancePlayer& player, Replay& replay, u32 minutes) {
    return replay.sim.tick >= *player.began + minutes * TICKS_PER_MINUTE ? Done : Waits;
}

Progress save_and_load(ChancePlayer& player, Replay& replay, u32) {
    pass_through_save(replay, player.setup);
    return Done;
}

Deed builds(BuildingKind kind) { return {name_of(kind), build, static_cast<u32>(index_of(kind))}; }

struct Idea {
    u32 weight; // how often he has it
    bool in_any_order;
    std::vector<Deed> deeds;
};

const Idea BEGINNING[] = {
    {0, false, {{"land", land}, {"look for a deposit", look_for_deposit, 400}, builds(MainBase)}},
    {0, true, {builds(Reactor), builds(Extractor), builds(Fabricator), builds(RoboFactory), {"wait", pause, 10}}},
    {0, false, {{"have robots", have_robots, 4}}},
};

const Idea IDEAS[] = {
    {9, false, {{"order robots", order_robots, 3}}},
    {3, false, {builds(Warehouse)}},
    {3, false, {builds(Fabricator)}},
    {1, false, {builds(Reactor)}},
    {2, false, {builds(Extractor)}},
    {1, false, {builds(RoboFactory)}},
    {1, false, {{"change crews", change_crews}}},
    {2, false, {{"save and load", save_and_load}}},
    {2, false, {{"demolish", demolish}, {"wait", pause, 1}, {"build anew", build_anew}}},
    {2,
     false,
     {{"switch workshops off", switch_workshops, 0}, {"wait", pause, 5}, {"switch them on", switch_workshops, 1}}},
    {2,
     false,
     {{"box robots", box, 5}, {"send them to a deposit", mine, 1500}, {"wait", pause, 2}, {"let go", let_go}}},
    // To and fro
    {3,
     false,
     {{"box robots", box, 6},
      {"look around", look_around, 400},
      {"send them", walk},
      {"look around", look_around, 100},
      {"call them back", walk},
      {"let go", let_go}}},
    // A wider building zone
    {2, false, {{"look around", look_around, 240}, builds(MainBase)}},
    // A colony on foot
    {2,
     false,
     {{"have robots", have_robots, 5},
      {"look for a deposit", look_for_deposit, 5000},
      {"box robots", box, 2},
      {"send them", walk},
      builds(MainBase),
      {"let go", let_go},
      builds(Extractor),
      builds(Fabricator),
      builds(Reactor)}},
    {2, true, {builds(FuelPlant), builds(Compressor), builds(Electrolyzer), builds(Sabatier)}},
    {2,
     false,
     {builds(LandingPad),
      {"have robots", have_robots, 9},
      {"wait for the hopper", wait_for_hopper},
      {"wait for fuel", wait_for_fuel, 15'000}}},
    // A colony by hopper
    {3,
     false,
     {builds(LandingPad),
      {"have robots", have_robots, 9},
      {"wait for the hopper", wait_for_hopper},
      {"wait for fuel", wait_for_fuel, 6000},
      {"box robots", box, 6},
      {"look beside the hopper", look_beside_hopper, 40},
      {"call them", walk},
      {"board", board, 0, 1},
      {"look for a deposit", look_for_deposit, 6000},
      {"fly", fly},
      {"unload", unload, 0, 2},
      builds(MainBase),
      builds(Extractor),
      builds(Fabricator),
      builds(FuelPlant),
      builds(LandingPad),
      {"wait for the hopper", wait_for_hopper},
      {"wait for fuel", wait_for_fuel, 15'000}}},
};

const Idea& next_idea(ChancePlayer& player, const Simulation& sim) {
    if (!has(sim, MainBase)) player.ideas = 0;
    if (player.ideas < std::size(BEGINNING)) return BEGINNING[player.ideas++];
    u32 all = 0;
    for (const Idea& idea : IDEAS) all += idea.weight;
    u32 drawn = draw(player.luck, all);
    const Idea* idea = IDEAS;
    for (; drawn >= idea->weight; ++idea) drawn -= idea->weight;
    return *idea;
}

void plan_next_idea(ChancePlayer& player, const Simulation& sim) {
    const Idea& idea = next_idea(player, sim);
    player.plan.assign(idea.deeds.rbegin(), idea.deeds.rend());
    if (idea.in_any_order) shuffle(player.luck, player.plan);
    std::vector<HqSite> hqs;
    collect_operational_hqs(sim.buildings, OWN, hqs);
    if (hqs.empty()) return;
    const bool at_first_colony = draw(player.luck, 2) == 0;
    player.home = hqs[at_first_colony ? 0 : draw(player.luck, hqs.size())].position;
}

// Mostly seconds, now and then some minutes.
u64 time_to_think(Pcg& luck) {
    const f64 seconds = draw(luck, 6) ? between(luck, 2, 40) : between(luck, 60, 400);
    return static_cast<u64>(seconds) * TICKS_PER_SECOND;
}

} // namespace

ChancePlayer::ChancePlayer(const WorldSetup& its_setup) : setup(its_setup), luck(world_rng(its_setup.params.seed)) {}

void play(ChancePlayer& player, Replay& replay) {
    const u64 tick = replay.sim.tick;
    if (tick < player.next_look) return;
    player.next_look = tick + TICKS_PER_SECOND;
    if (player.plan.empty()) plan_next_idea(player, replay.sim);

    const Deed deed = player.plan.back();
    if (!player.began) {
        player.began = tick;
        log::info("simulate", "tick {}: {}", tick, deed.name);
    }
    const Progress progress = deed.attempt(player, replay, deed.number);
    const bool in_vain = tick - *player.began >= deed.patience_minutes * TICKS_PER_MINUTE;
    if (progress == Waits && !in_vain) return;

    if (progress == Waits) {
        const Resources& stock = replay.sim.sides[OWN].resources;
        fmt::print("gives up tick={} deed=\"{}\" minutes={} metal={:.0f} regolith={:.0f}\n", tick, deed.name,
                   deed.patience_minutes, stock.metal, stock.regolith);
        ++player.given_up;
    }
    if (progress == Done)
        player.plan.pop_back();
    else
        player.plan.clear();
    player.began.reset();
    player.next_look = tick + time_to_think(player.luck);
    // Robots that were called to a hopper do not wait there for long.
    const bool is_awaited = !player.plan.empty() && player.plan.back().attempt == board;
    if (is_awaited) player.next_look = min(player.next_look, tick + TICKS_PER_MINUTE);
}

} // namespace vantrel
