#include "ai_commander/war.h"

#include <algorithm>
#include <cmath>

namespace vantrel::ai_commander {
namespace {

constexpr u32 WAR_ROBOTS_BUILT = 1'000;
constexpr usize WAR_COLONIES = 8;
constexpr u64 ASSESSMENT_PAUSE_TICKS = 900;
constexpr u8 CONFIRMATIONS_FOR_WAR = 2;

constexpr auto BUILDING_WEIGHTS = row_per_kind<f32>({3.5f, 1.8f, 1.0f, 1.5f, 3.0f, 1.0f, 1.0f, 1.5f, 1.2f, 1.2f, 1.2f});

template <class Thing>
std::optional<DVec3> latest_enemy(const std::vector<std::optional<Seen<Thing>>>& entries, Side side) {
    const Seen<Thing>* latest = nullptr;
    for (const auto& seen : entries) {
        if (seen && seen->thing.faction != side && (!latest || seen->tick >= latest->tick)) latest = &*seen;
    }
    return latest ? std::optional(latest->thing.normal) : std::nullopt;
}

f32 freshness(u64 age, u64 lifetime, f32 least) {
    return clamp(1 - static_cast<f32>(age) / static_cast<f32>(lifetime), least, 1.0f);
}

f32 strength(const AiVisibleUnit& robot, u64 age) {
    return (max(robot.health, 0.0f) / 100 + 0.4f) * freshness(age, UNIT_MEMORY_TICKS, 0.15f);
}

f32 strength(const AiVisibleBuilding& building, u64 age) {
    const f32 health = building.max_health > 0 ? clamp(building.health / building.max_health, 0.1f, 1.0f) : 1;
    const f32 readiness = !building.operational() ? 0.35f : building.powered ? 1.0f : 0.7f;
    return health * freshness(age, PLACE_MEMORY_TICKS, 0.4f) * BUILDING_WEIGHTS[index_of(building.kind)] * readiness;
}

Order assess(Decision& d) {
    AiCommander& ai = d.ai;
    if (!ready_for_war(d) || !take_turn(ai.assess_tick, d.view, ASSESSMENT_PAUSE_TICKS)) return {};
    const auto [own, enemy] = war_strengths(ai.memory, d.view);
    const f32 uncertainty = 1 + 1.8f / std::sqrt(static_cast<f32>(ai.scout_rounds));
    if (own >= max(enemy, 1.0f) * ai.war_threshold * uncertainty) {
        count_up(ai.war_confirmations);
    } else if (ai.war_confirmations > 0) {
        --ai.war_confirmations;
    }
    d.note("ИИ: оценка войны {:.1f} против {:.1f}, неизвестность x{:.2f}, порог {:.2f}, подтверждений {}", own, enemy,
           uncertainty, ai.war_threshold, ai.war_confirmations);
    if (ai.war_confirmations < CONFIRMATIONS_FOR_WAR) return {};
    ai.strike_tick = d.view.tick;
    return cmd::DeclareWar{.faction = d.view.faction};
}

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

bool ready_for_war(const Decision& d) {
    return !d.view.war_mode && d.view.vantrel_built >= WAR_ROBOTS_BUILT && d.ai.colonies.size() >= WAR_COLONIES;
}

std::optional<DVec3> scout_target(const AiMemory& memory, Side side) {
    const auto building = latest_enemy(memory.buildings, side);
    return building ? building : latest_enemy(memory.units, side);
}

bool scouting_due(const Decision& d) {
    return !d.view.war_mode && !d.ai.survey_target && d.view.tick >= d.ai.scout_tick &&
           scout_target(d.ai.memory, d.view.faction);
}

Order start_survey(Decision& d) {
    AiCommander& ai = d.ai;
    ai.survey_target = random_point(ai.rng, *scout_target(ai.memory, d.view.faction), 120, 540);
    ai.phase = AiPhase::Survey;
    return look_at(d, *ai.survey_target, SURVEY_ALTITUDE_M);
}

Order survey(Decision& d) {
    AiCommander& ai = d.ai;
    ai.phase = AiPhase::Survey;
    if (!camera_surveys(d.view, *ai.survey_target, SURVEY_ALTITUDE_M)) {
        return look_at(d, *ai.survey_target, SURVEY_ALTITUDE_M);
    }
    if (!camera_settled(d.view)) return {};
    count_up(ai.scout_rounds);
    ai.survey_target.reset();
    ai.scout_tick = d.view.tick + 750 + next_u32(ai.rng) % 25 * 30;
    return assess(d);
}

WarStrengths war_strengths(const AiMemory& memory, const AiWorldView& view) {
    WarStrengths strengths;
    const auto add = [&](const auto& entries) {
        for (const auto& seen : entries) {
            if (!seen) continue;
            f32& side = seen->thing.faction == view.faction ? strengths.own : strengths.enemy;
            side += strength(seen->thing, ticks_since(seen->tick, view));
        }
    };
    add(memory.units);
    add(memory.buildings);
    return strengths;
}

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
