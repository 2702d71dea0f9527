#include "chance_player.h"

#include "base/log.h"
#include "chance_deeds.h"
#include "simulation/world/buildings.h"

#include <algorithm>
#include <fmt/core.h>

namespace vantrel {
namespace {

using namespace deeds;
using namespace simulation;
using enum BuildingKind;
using enum Progress;

void shuffle(Pcg& luck, std::vector<Deed>& things) {
    for (usize left = things.size(); left > 1; --left) std::swap(things[left - 1], things[draw(luck, left)]);
}

Deed builds(BuildingKind kind) { return {name_of(kind), build, static_cast<u32>(index_of(kind))}; }

Deed saves_for(BuildingKind kind) { return {"save up", save_up, static_cast<u32>(index_of(kind))}; }

struct Idea {
    u32 weight; // how often he has it
    bool in_any_order;
    std::vector<Deed> deeds;
};

const Idea BEGINNING[] = {
    {0, false, {{"land", land}, {"look for a deposit", look_for_deposit, 400}, builds(MainBase)}},
    {0, true, {builds(Reactor), builds(Extractor), builds(Fabricator), builds(RoboFactory), {"wait", pause, 10}}},
};

const Idea IDEAS[] = {
    {9, false, {{"order robots", order_robots, 3}}},
    {3, false, {builds(Warehouse)}},
    {3, false, {builds(Fabricator)}},
    {1, false, {builds(Reactor)}},
    {2, false, {builds(Extractor)}},
    {1, false, {builds(RoboFactory)}},
    {1, false, {{"change crews", change_crews}}},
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
    // Another HQ, somewhere
    {3,
     false,
     {saves_for(MainBase),
      {"look anywhere", look_anywhere},
      {"box one or many", box_one_or_many},
      {"send them", walk},
      {"HQ", build_if_he_can_pay, static_cast<u32>(index_of(MainBase))},
      {"look after home", look_after_home},
      {"call them back", walk},
      {"let go", let_go}}},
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
     {{"have robots", have_robots, 9},
      builds(LandingPad),
      {"wait for the hopper", wait_for_hopper},
      {"wait for fuel", wait_for_fuel, 15'000}}},
    // A colony by hopper
    {3,
     false,
     {{"have robots", have_robots, 9},
      builds(LandingPad),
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
    const bool has_hq = std::ranges::any_of(
        sim.buildings, [](const Building& building) { return building.faction == OWN && building.kind == MainBase; });
    if (!has_hq) player.ideas = 0;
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
    player.squad.clear();
    player.plan.assign(idea.deeds.rbegin(), idea.deeds.rend());
    if (idea.in_any_order) shuffle(player.luck, player.plan);
    std::vector<HqSite> hqs;
    collect_operational_hqs(sim.buildings, OWN, hqs);
    std::erase_if(hqs, [&](const HqSite& hq) { return !somebody_comes_to(sim, hq.position); });
    if (hqs.empty()) return;
    const bool at_first_colony = draw(player.luck, 2) == 0;
    player.home = hqs[at_first_colony ? 0 : draw(player.luck, hqs.size())].position;
}

u64 time_to_next_load(Pcg& luck) { return static_cast<u64>(between(luck, 1, 90) * TICKS_PER_MINUTE); }

// Mostly seconds, now and then some minutes.
u64 time_to_think(Pcg& luck) {
    const f64 seconds = draw(luck, 6) ? between(luck, 2, 40) : between(luck, 60, 400);
    return static_cast<u64>(seconds) * TICKS_PER_SECOND;
}

} // namespace

ChancePlayer::ChancePlayer(const WorldSetup& its_setup)
    : setup(its_setup), luck(world_rng(its_setup.params.seed)), next_load(time_to_next_load(luck)) {}

void play(ChancePlayer& player, Replay& replay) {
    const u64 tick = replay.sim.tick;
    if (tick >= player.next_load) {
        log::info("simulate", "tick {}: saves and loads", tick);
        save_and_load(player, replay);
        player.next_load = tick + time_to_next_load(player.luck);
    }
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
    player.has_ordered = false;
    player.next_look = tick + time_to_think(player.luck);
    // Robots that were called to a hopper do not wait there for long.
    const bool is_awaited = !player.plan.empty() && player.plan.back().attempt == board;
    if (is_awaited) player.next_look = min(player.next_look, tick + TICKS_PER_MINUTE);
}

} // namespace vantrel
