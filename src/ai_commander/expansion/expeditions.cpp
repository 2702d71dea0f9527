#include "ai_commander/expansion/expeditions.h"

#include "ai_commander/colony/manager.h"

#include <algorithm>
#include <tuple>

namespace vantrel::ai_commander {
namespace {

constexpr f64 ARRIVAL_M = 45;
constexpr u64 FIRST_VISIT_TICKS = 1'350;
constexpr u64 VISIT_PAUSE_TICKS = 600;
constexpr usize CREW_SIZE = 2;

bool is_in(const RobotList& crew, RobotIndex id) { return std::ranges::find(crew, id) != crew.end(); }

bool is_under_way(const AiCommander& ai, RobotIndex id) {
    return (ai.hopper_trip && is_in(ai.hopper_trip->passengers, id)) ||
           std::ranges::any_of(ai.expeditions,
                               [&](const Expedition& expedition) { return is_in(expedition.crew, id); });
}

const AiVisibleUnit* arrived_robot(const Decision& d, const Expedition& expedition) {
    const auto robot = std::ranges::find_if(d.own, [&](const AiVisibleUnit* unit) {
        return closer_than(unit->normal, expedition.goal, ARRIVAL_M) && is_in(expedition.crew, unit->id);
    });
    return robot == d.own.end() ? nullptr : *robot;
}

void found_colony(Decision& d, const Expedition& expedition, u32 founder) {
    AiCommander& ai = d.ai;
    ai.last_expedition_robot = founder;
    ai.colony_cursor = static_cast<u32>(ai.colonies.size());
    ai.colonies.push_back(
        {.centre = expedition.goal, .deposit_centre = expedition.deposit_centre, .founded_tick = d.view.tick});
    if (!ai.first_arrival_tick) ai.first_arrival_tick = d.view.tick;
    d.note("ИИ: основана колония №{} на тике {}", ai.colonies.size(), d.view.tick);
}

// A quarter of an hour, and a second for each metre of the way.
bool overdue(const Decision& d, const Expedition& expedition) {
    const f64 way_m = distance_m(expedition.goal, nearest_colony(d.ai, expedition.goal).centre);
    const u64 limit = 27'000 + 30 * saturate_cast<u64>(max(way_m, 1'000.0));
    return ticks_since(expedition.started_tick, d.view) > limit;
}

Order look_closely_at(Decision& d, DVec3 goal) {
    return camera_close_over(d.view, goal) ? Order{} : look_at(d, goal, COLONY_ALTITUDE_M);
}

} // namespace

DVec3 expedition_goal(AiCommander& ai, DVec3 deposit_centre) {
    return random_point(ai.rng, deposit_centre, NEAREST_GOAL_M, FARTHEST_GOAL_M);
}

Crew expedition_crew(const Decision& d, DVec3 centre) {
    Crew crew = robots_near(d, centre, roles::SPARE);
    std::erase_if(crew, [&](const AiVisibleUnit* robot) { return is_under_way(d.ai, robot->id); });
    std::ranges::sort(crew, {}, [&](const AiVisibleUnit* robot) {
        return std::tuple(robot->role != UnitRole::Free, chord_squared(robot->normal, centre), robot->id);
    });
    crew.resize(min(crew.size(), CREW_SIZE));
    return crew;
}

void settle_expeditions(Decision& d) {
    auto& expeditions = d.ai.expeditions;
    for (auto expedition = expeditions.begin(); expedition != expeditions.end();) {
        const AiVisibleUnit* founder = arrived_robot(d, *expedition);
        if (founder) found_colony(d, *expedition, founder->id);
        const bool over = founder || overdue(d, *expedition);
        expedition = over ? expeditions.erase(expedition) : expedition + 1;
    }
}

Order visit_oldest_expedition(Decision& d) {
    const auto oldest = std::ranges::min_element(d.ai.expeditions, {}, &Expedition::started_tick);
    if (oldest == d.ai.expeditions.end()) return {};
    if (ticks_since(oldest->started_tick, d.view) < FIRST_VISIT_TICKS) return {};
    if (!take_turn(d.ai.arrival_look_tick, d.view, VISIT_PAUSE_TICKS)) return {};
    return look_closely_at(d, oldest->goal);
}

Order watch_expedition(Decision& d, DVec3 centre) {
    const auto nearest = std::ranges::min_element(
        d.ai.expeditions, {}, [&](const Expedition& other) { return chord_squared(other.goal, centre); });
    return nearest == d.ai.expeditions.end() ? Order{} : look_closely_at(d, nearest->goal);
}

} // namespace vantrel::ai_commander
