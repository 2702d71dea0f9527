#include "ai_commander/war/strike.h"

#include <algorithm>

#include "ai_commander/war/survey.h"

namespace vantrel::ai_commander {
namespace {

constexpr f64 CAMERA_MARGIN_M = 80;
constexpr u32 LARGE_STRIKES_FROM_BUILT = 1'000;
constexpr u64 PAUSE_WITHOUT_GROUP_TICKS = 900;
constexpr u64 PAUSE_WITHOUT_TARGET_TICKS = 3'600;

constexpr u64 GUARD_PAUSE_TICKS = 300;
constexpr usize SMALLEST_GUARD = 4;
constexpr usize LARGEST_GUARD = 24;
constexpr f64 GUARD_RING_M = 120;
constexpr f64 ADVANCE_FRACTION = 0.6;

usize strike_size(Decision& d, const Crew& candidates) {
    if (d.ai.strike_all) return candidates.size();
    const u32 draw = next_u32(d.ai.rng);
    if (d.view.vantrel_built < LARGE_STRIKES_FROM_BUILT) return 3 + draw % 6;
    const auto idle = static_cast<u32>(std::ranges::count(candidates, UnitRole::Free, &AiVisibleUnit::role));
    return max(10 + draw % 10, min(idle / 2, 40u));
}

RobotList pick_group(Decision& d) {
    Crew candidates = d.own;
    std::erase_if(candidates, [](const AiVisibleUnit* robot) {
        return robot->role == UnitRole::Building || robot->role == UnitRole::Avatar;
    });
    std::ranges::sort(candidates, {},
                      [](const AiVisibleUnit* robot) { return std::pair(robot->role != UnitRole::Free, robot->id); });
    return ids_of(candidates, strike_size(d, candidates));
}

Order attack_first_in_sight(const AiWorldView& view, RobotList group) {
    const auto hostile = [&](const auto& thing) { return thing.faction != view.faction; };
    if (const auto robot = std::ranges::find_if(view.units, hostile); robot != view.units.end()) {
        return cmd::MatchAttack{.faction = view.faction, .ids = std::move(group), .enemy = robot->id};
    }
    const auto building = std::ranges::find_if(view.buildings, hostile);
    if (building == view.buildings.end()) return {};
    return cmd::MatchAttackBuilding{.faction = view.faction, .ids = std::move(group), .building = building->index};
}

Order aim(Decision& d) {
    AiCommander& ai = d.ai;
    ai.phase = AiPhase::StrikeTarget;
    const auto target = scout_target(ai.memory, d.view.faction);
    if (!target) {
        ai.strike_group.clear();
        ai.strike_tick = d.view.tick + PAUSE_WITHOUT_TARGET_TICKS;
        return {};
    }
    if (!camera_over(d.view, *target, CAMERA_MARGIN_M)) return look_at(d, *target, SURVEY_ALTITUDE_M);
    if (!camera_settled(d.view)) return {};
    ai.strike_tick = d.view.tick + 3'900 + next_u32(ai.rng) % 60 * 30;
    return attack_first_in_sight(d.view, std::exchange(ai.strike_group, {}));
}

Order collect(Decision& d) {
    AiCommander& ai = d.ai;
    ai.phase = AiPhase::StrikeCollect;
    if (!ai.strike_rally) {
        ai.strike_colony = (ai.strike_colony + 1) % ai.colonies.size();
        ai.strike_rally = ai.colonies[ai.strike_colony].centre;
    }
    if (!camera_over(d.view, *ai.strike_rally, CAMERA_MARGIN_M) || !camera_high(d.view)) {
        return look_at(d, *ai.strike_rally, SEARCH_ALTITUDE_M);
    }
    if (!camera_settled(d.view)) return {};

    ai.strike_rally.reset();
    RobotList group = pick_group(d);
    if (group.size() < 2) {
        ai.strike_tick = d.view.tick + PAUSE_WITHOUT_GROUP_TICKS;
        return {};
    }
    ai.strike_group = std::move(group);
    return aim(d);
}

std::optional<DVec3> nearest_enemy(const Decision& d, DVec3 centre) {
    std::optional<DVec3> nearest;
    const auto search = [&](const auto& entries) {
        for (const auto& seen : entries) {
            if (seen && seen->thing.faction != d.view.faction) keep_nearer(nearest, seen->thing.normal, centre);
        }
    };
    search(d.ai.memory.buildings);
    search(d.ai.memory.units);
    return nearest;
}

WorldCommand advance(const Decision& d, const RobotList& crew, DVec3 centre, DVec3 enemy) {
    RobotList group;
    for (usize i = 1; i < crew.size(); i += 2) group.push_back(crew[i]);
    const f64 way_m = ADVANCE_FRACTION * distance_m(centre, enemy);
    d.note("ИИ: {} вантрел к границе с противником (сбор в {:.0f} м)", group.size(), way_m);
    return march(d, std::move(group), normalize(centre + tangent_toward(centre, enemy) * (way_m / PLANET_RADIUS_M)));
}

} // namespace

bool strike_due(const Decision& d) {
    return d.view.war_mode && d.view.tick >= d.ai.strike_tick && !d.ai.colonies.empty();
}

Order strike(Decision& d) { return d.ai.strike_group.empty() ? collect(d) : aim(d); }

Order strike_or_guard(Decision& d, DVec3 centre) {
    if (!d.view.war_mode || d.view.tick < d.ai.guard_tick) return {};
    const RobotList crew = ids_of(robots_near(d, centre, roles::FREE), LARGEST_GUARD);
    if (crew.size() < SMALLEST_GUARD) return {};

    d.ai.guard_tick = d.view.tick + GUARD_PAUSE_TICKS;
    if (const auto enemy = nearest_enemy(d, centre)) return advance(d, crew, centre, *enemy);
    d.note("ИИ: {} вантрел в охрану колонии", crew.size());
    return march(d, crew, spiral_point(centre, GUARD_RING_M, crew.front().value));
}

} // namespace vantrel::ai_commander
