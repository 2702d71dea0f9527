#include "simulation/commanders/statistics.h"

#include "ai_commander/commander.h"
#include "base/log.h"
#include "simulation/world/holds.h"
#include "simulation/world/simulation.h"
#include "simulation/world/war.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr u64 STATISTICS_TICKS = 1'800;

auto building_count(const Simulation& sim, Side side) {
    return std::ranges::count(sim.buildings, side, &Building::faction);
}

std::string standing(const Simulation& sim, Side side, u32 robots) {
    const FactionState& faction = sim.sides[side];
    const usize colonies = sim.ai_commanders[side] ? sim.ai_commanders[side]->colonies.size() : 0;
    return fmt::format("ИИ-{} юнитов {} зданий {} колоний {} М {:.0f} Р {:.0f} [{}] стр {}/{}", side, robots,
                       building_count(sim, side), colonies, faction.resources.metal, faction.resources.regolith,
                       side_tally(sim, side), std::ranges::count(faction.site_active, 1), faction.build_sites.size());
}

struct Roles {
    u32 gathering = 0;
    u32 carrying = 0;
    u32 building = 0;
    u32 guarding = 0;
    u32 idle = 0;
};

u32& counter_of(Roles& roles, const Simulation& sim, u32 unit) {
    if (held_by(sim, unit, hold::Deposit)) return roles.gathering;
    if (held_by(sim, unit, hold::Carrier)) return roles.carrying;
    if (held_by(sim, unit, hold::Site)) return roles.building;
    if (sim.unit_guard[unit]) return roles.guarding;
    return sim.unit_group_id[unit] != 0 && sim.has_move[unit] ? roles.building : roles.idle;
}

} // namespace

std::string side_tally(const Simulation& sim, Side side) {
    std::array<u32, ACTIVITY_COUNT> counts{};
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        if (sim.unit_side[unit] == side && is_alive(sim, unit)) ++counts[static_cast<usize>(sim.unit_activity[unit])];
    std::string text;
    for (usize code = 0; code < counts.size(); ++code)
        if (counts[code] > 0) text += fmt::format("{}{}x{}", text.empty() ? "" : ",", code, counts[code]);
    return text;
}

void print_aivsai_statistics(const Simulation& sim) {
    if (sim.tick % STATISTICS_TICKS != 0 || !sim.ai_commanders[0]) return;
    const PerSide<u32> robots = live_counts(sim);
    log::print("AIVSAI тик {}: {} | {} | война {}", sim.tick, standing(sim, 0, robots[0]), standing(sim, 1, robots[1]),
               sim.at_war);
    for (const Side side : BOTH_SIDES)
        if (robots[side] == 0 && building_count(sim, side) == 0) {
            log::print("AIVSAI_RESULT: сторона {} уничтожена на тике {}", side, sim.tick);
            return;
        }
}

void print_role_statistics(const Simulation& sim) {
    PerSide<Roles> sides;
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        if (is_alive(sim, unit)) ++counter_of(sides[sim.unit_side[unit]], sim, unit);

    for (const Side side : BOTH_SIDES) {
        const auto [gathering, carrying, building, guarding, idle] = sides[side];
        const u32 working = gathering + carrying + building;
        log::print(
            "ROLES t{} f{}: живых {} | РАБОТА {} (добыча {}, возит {}, строит {}) | охрана {} | без дела {} | война {}",
            sim.tick, side, working + guarding + idle, working, gathering, carrying, building, guarding, idle,
            sim.at_war);
    }
}

} // namespace vantrel::simulation
