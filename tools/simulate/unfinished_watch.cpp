#include "unfinished_watch.h"

#include "simulation/logistics/stores.h"
#include "simulation/world/buildings.h"
#include "simulation/world/holds.h"
#include "simulation/world/hopper_stance.h"
#include "simulation/world/sides.h"
#include "simulation/world/war.h"

#include <algorithm>
#include <fmt/core.h>

namespace vantrel {
namespace {

using namespace simulation;

constexpr Side OWN = 0;

// He could pay for more if he had more, and has room for it.
bool saves_up(const Simulation& sim) {
    const FactionState& faction = sim.sides[OWN];
    const auto is_short_of = [&](Good good, f32 BuildingSpec::*price) {
        return std::ranges::any_of(sim.specs->specs, [&](const BuildingSpec& spec) {
            return spec.*price > stock_of(faction.resources, good) && spec.*price <= side_capacity(faction, good);
        });
    };
    return is_short_of(Good::Metal, &BuildingSpec::metal) || is_short_of(Good::Regolith, &BuildingSpec::regolith);
}

std::vector<Aim> list_aims(const Simulation& sim, f64 income) {
    std::vector<Aim> aims;
    bool has_hq = false;
    for (const Building& building : sim.buildings) {
        if (building.faction != OWN) continue;
        has_hq |= is_operational(building, OWN, BuildingKind::MainBase);
        if (!is_operational(building))
            aims.push_back({Aim::Site, building.normal, 0, building.progress});
        else if (building.queued != 0 && building.powered)
            aims.push_back({Aim::Robot, building.normal, building.queued, building.production});
    }
    for (const Hopper& hopper : sim.hoppers) {
        if (hopper.side != OWN || hopper.state != HopperState::LandedWild || !has_tow_crew(sim, hopper.pos)) continue;
        if (const Building* pad = nearest_pad(sim.buildings, hopper, TOW_REACH_M))
            aims.push_back({Aim::Tow, pad->normal, 0, -distance_m(pad->normal, hopper.pos)});
    }
    if (has_hq && saves_up(sim)) aims.push_back({Aim::Savings, {}, 0, income});
    return aims;
}

bool is_same(const Aim& a, const Aim& b) { return a.kind == b.kind && a.place == b.place && a.begun == b.begun; }

void report(const Simulation& sim, const Aim& aim) {
    constexpr std::string_view NAMES[] = {"site", "robot", "tow", "savings"};
    const FactionState& faction = sim.sides[OWN];
    const auto building = std::ranges::find(sim.buildings, aim.place, &Building::normal);
    fmt::print("unfinished tick={} {}={} progress={:.2f} metal={:.0f}/{:.0f} regolith={:.0f}/{:.0f}\n", sim.tick,
               NAMES[aim.kind], building == sim.buildings.end() ? "" : name_of(building->kind), aim.progress,
               faction.resources.metal, side_capacity(faction, Good::Metal), faction.resources.regolith,
               side_capacity(faction, Good::Regolith));
}

} // namespace

bool has_tow_crew(const Simulation& sim, DVec3 hopper) {
    constexpr u32 CREW = 5;
    constexpr f64 REACH_M = 900;
    u32 hands = 0;
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        hands += is_free(sim, unit, OWN, hold::Absent | hold::Selected | hold::Order) &&
                 is_within(sim.unit_pos[unit], hopper, REACH_M);
    return hands >= CREW;
}

void UnfinishedWatch::watch(const Simulation& sim) {
    constexpr f64 NOTICEABLE = 0.01;
    if (sim.tick % TICKS_PER_SECOND != 0 || run_by(sim, OWN) != RunBy::Player) return;
    const Resources& resources = sim.sides[OWN].resources;
    const f64 stock = resources.metal + resources.regolith;
    income_ += max(stock - std::exchange(stock_, stock), 0.0);
    std::vector<Seen> now;
    for (const Aim& aim : list_aims(sim, income_)) {
        const auto known = std::ranges::find_if(seen_, [&](const Seen& seen) { return is_same(seen.aim, aim); });
        Seen& seen = now.emplace_back(known == seen_.end() ? Seen{aim, sim.tick} : *known);
        if (aim.progress > seen.aim.progress + NOTICEABLE) seen = {aim, sim.tick};
        if (seen.reported || sim.tick - seen.moved_at < patience_ticks_) continue;
        report(sim, aim);
        seen.reported = true;
        ++count_;
    }
    seen_ = std::move(now);
}

} // namespace vantrel
