#include "ai_commander/war/survey.h"

#include <cmath>

namespace vantrel::ai_commander {
namespace {

constexpr u32 WAR_ROBOTS_BUILT = 1'000;
constexpr usize WAR_COLONIES = 8;
constexpr u64 ASSESSMENT_PAUSE_TICKS = 900;
constexpr u8 CONFIRMATIONS_FOR_WAR = 2;

// In the order of `BuildingKind`.
constexpr f32 BUILDING_WEIGHTS[] = {3.5f, 1.8f, 1.0f, 1.5f, 3.0f, 1.0f, 1.0f, 1.5f, 1.2f, 1.2f, 1.2f};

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
    return health * freshness(age, PLACE_MEMORY_TICKS, 0.4f) * BUILDING_WEIGHTS[static_cast<usize>(building.kind)] *
           readiness;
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

} // namespace vantrel::ai_commander
