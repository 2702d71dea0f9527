#include "ai_commander/colony/upkeep.h"

#include "ai_commander/colony/manager.h"

#include <algorithm>

namespace vantrel::ai_commander {
namespace {

using enum BuildingKind;

constexpr u32 ROBOTS_PER_COLONY = 6;
constexpr u64 CARRIER_PAUSE_TICKS = 600;
constexpr u64 RESCUE_PAUSE_TICKS = 3'600;
constexpr f32 REGOLITH_FOR_MORE_CARRIERS = 150;
constexpr f32 STARVING_BELOW = 10;
constexpr f32 OUT_OF_METAL_BELOW = 40;

bool is_own(const AiVisibleBuilding& building, BuildingKind kind, const AiWorldView& view) {
    return building.kind == kind && building.faction == view.faction && building.operational();
}

// The memory already holds everything in the current view, so it alone is searched.
bool knows_a_factory(const Decision& d) {
    return std::ranges::any_of(d.ai.memory.buildings,
                               [&](const auto& seen) { return seen && is_own(seen->thing, RoboFactory, d.view); });
}

bool too_many_idle(const Decision& d) {
    const u32 alive = d.view.vantrel_alive;
    if (idle_in_view(d.view) > max(12u, alive / 10)) return true;
    const auto remembered = std::ranges::count_if(d.ai.memory.units, [&](const auto& seen) {
        return seen && seen->thing.faction == d.view.faction && seen->thing.role == UnitRole::Free;
    });
    return static_cast<u32>(remembered) > max(40u, alive / 6);
}

Order order_robot(Decision& d) {
    const AiWorldView& view = d.view;
    const auto bases =
        std::ranges::count_if(view.buildings, [&](const AiVisibleBuilding& b) { return is_own(b, MainBase, view); });
    const u32 colonies = max(static_cast<u32>(bases), static_cast<u32>(d.ai.colonies.size()));
    const u32 goal = queue_goal(view.vantrel_alive, ROBOTS_PER_COLONY * max(colonies, 1u), view.resources.metal);
    if (view.spawn_queue >= goal || !knows_a_factory(d) || too_many_idle(d)) return {};
    d.note("ИИ-{}: дозаказ вантрелы (очередь {} < цель {}, металл {:.0f})", view.faction, view.spawn_queue, goal,
           view.resources.metal);
    return cmd::QueueVantrel{.faction = view.faction};
}

Order feed_starving_workshop(Decision& d) {
    const AiWorldView& view = d.view;
    if (view.tick < d.ai.carrier_tick || view.resources.regolith <= REGOLITH_FOR_MORE_CARRIERS) return {};
    const u32 most_carriers = min(view.vantrel_alive / 8, 6u) + 2;
    const auto workshop = std::ranges::find_if(view.buildings, [&](const AiVisibleBuilding& b) {
        return is_own(b, Fabricator, view) && b.powered && b.enabled && b.ws_regolith >= 0 &&
               b.ws_regolith < STARVING_BELOW && b.carriers < most_carriers;
    });
    if (workshop == view.buildings.end()) return {};

    d.ai.carrier_tick = view.tick + CARRIER_PAUSE_TICKS;
    d.note("ИИ-{}: смена цеха #{} → {} носильщиков (склад Р {:.0f})", view.faction, workshop->index,
           workshop->carriers + 1, view.resources.regolith);
    return cmd::SetBuildingCarriers{
        .faction = view.faction, .idx = workshop->index, .carriers = workshop->carriers + 1};
}

bool makes_metal(const AiColony& colony) { return has_all(colony, {Fabricator}); }

std::vector<DVec3> dead_offshoots_near(std::span<const AiColony> colonies, DVec3 centre) {
    std::vector<DVec3> centres;
    for (const AiColony& colony : colonies) {
        if (!makes_metal(colony) && are_neighbours(colony.centre, centre)) centres.push_back(colony.centre);
    }
    return centres;
}

RobotList robots_near_points(const Crew& robots, std::span<const DVec3> points) {
    RobotList ids;
    for (const AiVisibleUnit* robot : robots) {
        const auto houses_it = [&](DVec3 point) { return no_farther_than(robot->normal, point, COLONY_RADIUS_M); };
        if (std::ranges::any_of(points, houses_it)) ids.push_back(robot->id);
    }
    return ids;
}

Order rescue(Decision& d) {
    const AiWorldView& view = d.view;
    const bool stuck =
        view.resources.regolith > 0.9f * view.regolith_capacity && view.resources.metal < OUT_OF_METAL_BELOW;
    if (!stuck || view.tick < d.ai.rescue_tick) return {};
    const auto living = std::ranges::find_if(d.ai.colonies, makes_metal);
    if (living == d.ai.colonies.end()) return {};
    const std::vector<DVec3> offshoots = dead_offshoots_near(d.ai.colonies, living->centre);
    RobotList stranded = robots_near_points(d.own, offshoots);
    if (stranded.empty()) return {};

    d.ai.rescue_tick = view.tick + RESCUE_PAUSE_TICKS;
    d.note("ИИ-{}: СПАСЕНИЕ ИЗ ЯМЫ — {} рук из {} мёртвых отростков собираются в живую колонию", view.faction,
           stranded.size(), offshoots.size());
    return march(d, std::move(stranded), living->centre);
}

} // namespace

u32 queue_goal(u32 alive, u32 wanted, f32 metal) {
    const bool short_of_hands = alive < wanted;
    const f32 reserve = alive < 4 ? 0.0f : short_of_hands ? 120.0f : 240.0f;
    const f32 spare = metal - reserve;
    if (spare < 20) return 0;
    if (short_of_hands) return spare >= 400 ? 10 : spare >= 200 ? 4 : 1;
    if (spare < 200) return spare >= 80 ? 4 : 1;
    return clamp(saturate_cast<u32>((spare - 400) / 100), 10u, alive / 16 + 10);
}

std::vector<WorldCommand> upkeep(Decision& d) {
    std::vector<WorldCommand> commands;
    for (const auto reflex : {order_robot, feed_starving_workshop, rescue}) {
        if (Order order = reflex(d)) commands.push_back(std::move(*order));
    }
    return commands;
}

} // namespace vantrel::ai_commander
