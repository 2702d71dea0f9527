#include "chronicle.h"

#include "simulation/snapshot/snapshot.h"
#include "simulation/world/war.h"

#include <algorithm>
#include <fmt/format.h>

namespace vantrel {
namespace {

using enum BuildingKind;

std::string minute_text(std::optional<u64> tick) {
    return tick ? fmt::format("{:.1f}", static_cast<f64>(*tick) / TICKS_PER_MINUTE) : "-";
}

void note_first(std::optional<u64>& first, bool happened, u64 tick) {
    if (happened && !first) first = tick;
}

} // namespace

void Chronicle::watch(const Simulation& sim) {
    const PerSide<u32> alive = simulation::live_counts(sim);
    referee_.watch(sim.tick, alive);
    if (referee_.result() && !verdict_) verdict_ = {sim.tick, alive};
    if (smoke_.is_due(sim.tick)) smoke_.watch(*simulation::snapshot(sim));
    if (sim.tick % TICKS_PER_SECOND == 0) note_firsts(sim);
    if (sim.tick % (10 * TICKS_PER_MINUTE) == 0) take_census(sim);
}

void Chronicle::note_firsts(const Simulation& sim) {
    note_first(war_, sim.at_war, sim.tick);
    for (const Building& building : sim.buildings)
        note_first(stories_[building.faction].first_working[index_of(building.kind)],
                   is_operational(building) && building.powered, sim.tick);
    for (u32 unit = 0; unit < simulation::unit_count(sim); ++unit)
        note_first(stories_[sim.unit_side[unit]].first_strike,
                   sim.unit_attack_target[unit] || sim.unit_attack_building[unit], sim.tick);
}

void Chronicle::take_census(const Simulation& sim) {
    for (const Side side : BOTH_SIDES) {
        const auto colonies = std::ranges::count_if(sim.buildings, [&](const Building& building) {
            return building.faction == side && building.kind == MainBase && is_operational(building);
        });
        stories_[side].robots.push_back(simulation::live_counts(sim)[side]);
        stories_[side].colonies.push_back(static_cast<u32>(colonies));
    }
}

std::string Chronicle::text() const {
    std::string text;
    for (const Side side : BOTH_SIDES) {
        const Story& story = stories_[side];
        text += fmt::format("side={}", side);
        for (const BuildingKind kind : {MainBase, Reactor, Extractor, Fabricator, RoboFactory})
            text += fmt::format(" {}={}", name_of(kind), minute_text(story.first_working[index_of(kind)]));
        text += fmt::format(" robots={} colonies={} war={} strike={}\n", fmt::join(story.robots, ","),
                            fmt::join(story.colonies, ","), minute_text(war_), minute_text(story.first_strike));
    }
    return text;
}

} // namespace vantrel
