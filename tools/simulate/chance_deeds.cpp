#include "chance_deeds.h"

#include "saves.h"
#include "simulation/colony/metal_supply.h"
#include "simulation/hoppers/orders.h"
#include "simulation/logistics/carriers.h"
#include "simulation/logistics/stores.h"
#include "simulation/sites/deposits.h"
#include "simulation/sites/placement.h"
#include "simulation/world/buildings.h"
#include "simulation/world/holds.h"
#include "simulation/world/home.h"
#include "simulation/world/hopper_stance.h"
#include "simulation/world/war.h"
#include "unfinished_watch.h"

#include <algorithm>
#include <ranges>

namespace vantrel {
namespace {

using namespace simulation;
using enum BuildingKind;
using enum Progress;

constexpr f64 PLANT_TO_PAD_M = 250;

void give(Replay& replay, WorldCommand command) { replay.schedule.file({{std::move(command), replay.sim.tick}}); }

bool has_yet_to_order(ChancePlayer& player) { return !std::exchange(player.has_ordered, true); }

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

// Whether anybody is there whom one of the workshops may call.
bool has_hands(const Simulation& sim) {
    std::vector<HqSite> hqs;
    collect_operational_hqs(sim.buildings, OWN, hqs);
    for (const Building& workshop : own_buildings(sim, Fabricator))
        for (u32 unit = 0; unit < unit_count(sim); ++unit)
            if (is_free(sim, unit, OWN, hold::Absent) && is_at_hand(sim, hqs, unit, workshop.normal, 0)) return true;
    return false;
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

bool can_pay(const Simulation& sim, BuildingKind kind) {
    const BuildingSpec& price = spec(sim, kind);
    const Resources& stock = sim.sides[OWN].resources;
    return price.metal <= stock.metal && price.regolith <= stock.regolith && !is_refused(sim, kind);
}

Progress build_at(ChancePlayer& player, Replay& replay, BuildingKind kind, std::optional<DVec3> site) {
    if (!can_pay(replay.sim, kind)) return Waits;
    if (!site) site = find_site(player, replay.sim, kind);
    if (!site) return Pointless;
    give(replay, cmd::PlaceBuilding{OWN, kind, *site, tangent_basis(*site).first});
    if (kind == MainBase) player.home = *site;
    return Done;
}

Progress build_with_needs(ChancePlayer& player, Replay& replay, BuildingKind kind);

// What it takes comes first.
Progress build_needs(ChancePlayer& player, Replay& replay, BuildingKind kind) {
    const auto first = needed_before(player, replay.sim, kind);
    if (!first) return Done;
    const bool begun = std::ranges::any_of(own_buildings(replay.sim, *first),
                                           [](const Building& building) { return !is_operational(building); });
    return !begun && build_with_needs(player, replay, *first) == Pointless ? Pointless : Waits;
}

Progress build_with_needs(ChancePlayer& player, Replay& replay, BuildingKind kind) {
    const Progress needs = build_needs(player, replay, kind);
    return needs == Done ? build_at(player, replay, kind, std::nullopt) : needs;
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

} // namespace

// Where there is no place for it, he goes on without.
Progress deeds::build(ChancePlayer& player, Replay& replay, u32 kind) {
    return build_with_needs(player, replay, static_cast<BuildingKind>(kind)) == Waits ? Waits : Done;
}

// Robots that wait selected, or far away, until he can pay earn nothing.
Progress deeds::save_up(ChancePlayer& player, Replay& replay, u32 kind) {
    const Progress needs = build_needs(player, replay, static_cast<BuildingKind>(kind));
    return needs == Done && !can_pay(replay.sim, static_cast<BuildingKind>(kind)) ? Waits : needs;
}

Progress deeds::build_if_he_can_pay(ChancePlayer& player, Replay& replay, u32 kind) {
    build_at(player, replay, static_cast<BuildingKind>(kind), std::nullopt);
    return Done;
}

Progress deeds::demolish(ChancePlayer& player, Replay& replay, u32) {
    const Simulation& sim = replay.sim;
    const usize index = draw(player.luck, sim.buildings.size());
    const Building& building = sim.buildings[index];
    const BuildingSpec& price = spec(sim, building.kind);
    const Resources& stock = sim.sides[OWN].resources;
    // Only what he can surely build anew.
    if (building.faction != OWN || !is_operational(building) || stock.metal < 2 * price.metal ||
        stock.regolith < price.regolith || !somebody_comes_to(sim, building.normal))
        return Pointless;
    player.demolished = building;
    give(replay, cmd::RemoveBuilding{OWN, index});
    return Done;
}

Progress deeds::build_anew(ChancePlayer& player, Replay& replay, u32) {
    const Building& old = player.demolished;
    player.spot = old.normal;
    const bool free = !placement_refusal(replay.sim, OWN, old.kind, old.normal);
    return build_at(player, replay, old.kind, free ? std::optional(old.normal) : std::nullopt);
}

// Settings.

Progress deeds::switch_workshops(ChancePlayer& player, Replay& replay, u32 on) {
    for (usize index = 0; index < replay.sim.buildings.size(); ++index)
        if (is_operational(replay.sim.buildings[index], OWN, Fabricator) && (on || draw(player.luck, 2)))
            give(replay, cmd::SetBuildingEnabled{OWN, index, on != 0});
    return Done;
}

Progress deeds::change_crews(ChancePlayer& player, Replay& replay, u32) {
    for (usize index = 0; index < replay.sim.buildings.size(); ++index) {
        const i32 step = draw(player.luck, 2) && replay.sim.buildings[index].carriers > 1 ? -1 : 1;
        give(replay, cmd::AdjustBuildingCarriers{OWN, index, step});
    }
    return Done;
}

// Robots.

Progress deeds::order_robots(ChancePlayer&, Replay& replay, u32 count) {
    if (!has_working(replay.sim, RoboFactory)) return Pointless;
    for (u32 k = 0; k < count; ++k) give(replay, cmd::QueueVantrel{OWN});
    return Done;
}

Progress deeds::have_robots(ChancePlayer& player, Replay& replay, u32 count) {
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
Progress deeds::box(ChancePlayer& player, Replay& replay, u32 count) {
    const Simulation& sim = replay.sim;
    player.squad.clear();
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        if (is_free(sim, unit, OWN, hold::Absent) && is_within(sim.unit_pos[unit], player.home, COLONY_RANGE_M))
            player.squad.push_back(unit);
    if (player.squad.empty()) return Pointless;
    const DVec3 middle = sim.unit_pos[player.squad[draw(player.luck, player.squad.size())]];
    std::ranges::sort(player.squad, {}, [&](RobotIndex unit) { return chord_squared(sim.unit_pos[unit], middle); });
    player.squad.resize(min(player.squad.size(), usize{count}));
    give(replay, cmd::Select{player.squad});
    return Done;
}

Progress deeds::box_one_or_many(ChancePlayer& player, Replay& replay, u32) {
    constexpr usize MANY = 20;
    return box(player, replay, draw(player.luck, 2) ? 1 : 2 + draw(player.luck, MANY));
}

Progress deeds::let_go(ChancePlayer& player, Replay& replay, u32) {
    player.squad.clear();
    if (draw(player.luck, 3) != 0) give(replay, cmd::ClearSelection{}); // he forgets it sometimes
    return Done;
}

Progress deeds::walk(ChancePlayer& player, Replay& replay, u32) {
    if (player.squad.empty()) return Done;
    if (has_yet_to_order(player)) {
        give(replay, cmd::Move{player.spot});
        return Waits;
    }
    const bool on_the_way = std::ranges::any_of(player.squad, [&](RobotIndex unit) {
        return held_by(replay.sim, unit, hold::Order) && held_by(replay.sim, unit, hold::Walking);
    });
    return on_the_way ? Waits : Done;
}

Progress deeds::mine(ChancePlayer& player, Replay& replay, u32 reach_m) {
    const std::vector<Deposit>& deposits = replay.sim.deposits;
    std::vector<DepositIndex> near;
    for (usize index = 0; index < deposits.size(); ++index)
        if (is_within(deposits[index].normal, player.home, reach_m)) near.push_back(index);
    if (near.empty()) return Pointless;
    give(replay, cmd::Gather{OWN, {}, near[draw(player.luck, near.size())]});
    return Done;
}

// Places.

Progress deeds::look_around(ChancePlayer& player, Replay& replay, u32 reach_m) {
    return choose_spot(player, replay.sim, player.home, 0.4 * reach_m, reach_m);
}

// As often near as far.
Progress deeds::look_anywhere(ChancePlayer& player, Replay& replay, u32) {
    constexpr f64 DISTANCES_M[] = {60, 250, 500, 1000, 3000};
    const usize ring = draw(player.luck, std::size(DISTANCES_M) - 1);
    return choose_spot(player, replay.sim, player.home, DISTANCES_M[ring], DISTANCES_M[ring + 1]);
}

// Where nobody is left near a workshop no metal comes in, so he calls back whom he took along. Otherwise they stay.
Progress deeds::look_after_home(ChancePlayer& player, Replay& replay, u32) {
    const Simulation& sim = replay.sim;
    const auto is_site = [](const Building& building) { return building.faction == OWN && !is_operational(building); };
    if (std::ranges::any_of(sim.buildings, is_site)) return Waits;
    auto workshops = own_buildings(sim, Fabricator);
    if (!workshops.empty() && !has_hands(sim)) return choose_spot(player, sim, workshops.front().normal, 30, 100);
    player.squad.clear();
    return Done;
}

// A place for an HQ beside a deposit where none of his stands yet.
Progress deeds::look_for_deposit(ChancePlayer& player, Replay& replay, u32 reach_m) {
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

// In vain where no pad is near, or too few are there to push it.
Progress deeds::wait_for_hopper(ChancePlayer&, Replay& replay, u32) {
    const Hopper* hopper = hopper_of(replay.sim, OWN);
    if (!hopper) return Pointless;
    if (hopper->state == HopperState::Ready) return Done;
    return hopper->state == HopperState::LandedWild && nearest_pad(replay.sim.buildings, *hopper, TOW_REACH_M) &&
                   has_tow_crew(replay.sim, hopper->pos)
               ? Waits
               : Pointless;
}

// In vain where no ice is dug, or a link of the fuel chain is missing.
Progress deeds::wait_for_fuel(ChancePlayer&, Replay& replay, u32 range_m) {
    const Simulation& sim = replay.sim;
    const Hopper& hopper = *hopper_of(replay.sim, OWN);
    if (hopper_range_m(hopper.fuel_kg, HOPPER_SEATS) > range_m) return Done;
    std::vector<HqSite> hqs;
    collect_operational_hqs(sim.buildings, OWN, hqs);
    const bool has_ice = std::ranges::any_of(sim.deposits, [&](const Deposit& deposit) {
        return deposit.kind == DepositKind::Ice && deposit_serves_hq(hqs, deposit.normal, nearest_hq(hqs, hopper.pos));
    });
    const bool has_chain = std::ranges::all_of(std::array{Compressor, Electrolyzer, Sabatier, FuelPlant},
                                               [&](BuildingKind kind) { return has_working(sim, kind); });
    return has_ice && has_chain ? Waits : Pointless;
}

Progress deeds::look_beside_hopper(ChancePlayer& player, Replay& replay, u32 reach_m) {
    return choose_spot(player, replay.sim, hopper_of(replay.sim, OWN)->pos, 0.6 * reach_m, reach_m);
}

Progress deeds::board(ChancePlayer&, Replay& replay, u32) {
    const Hopper& hopper = *hopper_of(replay.sim, OWN);
    if (!hopper.passengers.empty()) return Done;
    give(replay, cmd::HopperBoard{OWN});
    return Waits;
}

// Where it cannot fly to, all get out again.
Progress deeds::fly(ChancePlayer& player, Replay& replay, u32) {
    const Hopper& hopper = *hopper_of(replay.sim, OWN);
    if (hopper.state == HopperState::LandedWild) return Done;
    if (hopper.state != HopperState::Ready || !has_yet_to_order(player)) return Waits;
    const f64 metres = distance_m(hopper.pos, player.spot);
    const bool in_reach =
        metres >= SHORTEST_HOP_M && metres <= hopper_range_m(hopper.fuel_kg, hopper.passengers.size());
    if (in_reach)
        give(replay, cmd::HopperLaunch{OWN, player.spot});
    else
        give(replay, cmd::HopperUnload{OWN});
    return in_reach ? Waits : Pointless;
}

Progress deeds::unload(ChancePlayer&, Replay& replay, u32) {
    if (hopper_of(replay.sim, OWN)->passengers.empty()) return Done;
    give(replay, cmd::HopperUnload{OWN});
    return Waits;
}

// The rest.

Progress deeds::land(ChancePlayer& player, Replay& replay, u32) {
    replay.sim.ai_commanders[1] = {}; // an opponent who grows would take most of the time
    player.home = replay.sim.unit_pos[0];
    return held_by(replay.sim, 0, hold::Absent) ? Waits : Done;
}

Progress deeds::pause(ChancePlayer& player, Replay& replay, u32 minutes) {
    return replay.sim.tick >= *player.began + minutes * TICKS_PER_MINUTE ? Done : Waits;
}

// The robots come back standing and no longer selected, without the dead, after those that a new world begins with.
void deeds::save_and_load(ChancePlayer& player, Replay& replay) {
    const auto living_from = [&](u32 unit) {
        return std::ranges::count_if(std::views::iota(unit, u32(unit_count(replay.sim))),
                                     [&](u32 other) { return is_alive(replay.sim, other); });
    };
    std::erase_if(player.squad, [&](RobotIndex unit) { return !is_alive(replay.sim, unit); });
    for (RobotIndex& unit : player.squad) unit = living_from(unit);
    pass_through_save(replay, player.setup);
    for (RobotIndex& unit : player.squad) unit = unit_count(replay.sim) - unit.value;
    if (!player.squad.empty()) give(replay, cmd::Select{player.squad});
    player.has_ordered = false;
}

bool deeds::somebody_comes_to(const Simulation& sim, DVec3 place) {
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        if (is_free(sim, unit, OWN, hold::Absent) &&
            is_within(sim.unit_pos[unit], place, PLAYERS_REACH_M - BUILD_ZONE_M))
            return true;
    return false;
}

} // namespace vantrel
