#include "ai_commander/decision.h"

#include <algorithm>
#include <cmath>

namespace vantrel::ai_commander {
namespace {

constexpr u64 LOOK_COOLDOWN_TICKS = 15;

bool works_in(const AiVisibleUnit& robot, DVec3 centre, RoleSet wanted) {
    return wanted.has(robot.role) && no_farther_than(robot.normal, centre, COLONY_RADIUS_M);
}

} // namespace

Crew own_units(const AiWorldView& view) {
    Crew own;
    own.reserve(view.units.size() + view.own_far.size());
    for (const auto* list : {&view.units, &view.own_far}) {
        for (const AiVisibleUnit& unit : *list) {
            if (unit.faction == view.faction) own.push_back(&unit);
        }
    }
    return own;
}

Order look_at(Decision& d, DVec3 point, f64 altitude_m) {
    const DVec3 focus = normalize(point);
    const AiCameraView& camera = d.view.camera;
    const bool on_its_way = closer_than(camera.target, focus, 1) && std::abs(camera.target_altitude_m - altitude_m) < 1;
    if (on_its_way || !take_turn(d.ai.camera_cooldown_tick, d.view, LOOK_COOLDOWN_TICKS)) return {};
    return cmd::AiCameraLook{.faction = d.view.faction, .focus = focus, .altitude_m = altitude_m};
}

WorldCommand march(const Decision& d, RobotList ids, DVec3 target) {
    return cmd::MatchOrder{.faction = d.view.faction, .ids = std::move(ids), .target = target};
}

Crew robots_near(const Decision& d, DVec3 centre, RoleSet wanted) {
    Crew found;
    for (const AiVisibleUnit* robot : d.own) {
        if (works_in(*robot, centre, wanted)) found.push_back(robot);
    }
    return found;
}

u32 count_near(const Decision& d, DVec3 centre, RoleSet wanted) {
    return static_cast<u32>(
        std::ranges::count_if(d.own, [&](const AiVisibleUnit* robot) { return works_in(*robot, centre, wanted); }));
}

RobotList ids_of(const Crew& robots, usize limit) {
    RobotList ids(min(robots.size(), limit));
    for (usize i = 0; i < ids.size(); ++i) ids[i] = robots[i]->id;
    return ids;
}

u32 idle_in_view(const AiWorldView& view) {
    return static_cast<u32>(std::ranges::count_if(view.units, [&](const AiVisibleUnit& unit) {
        return unit.faction == view.faction && unit.role == UnitRole::Free;
    }));
}

std::vector<AiVisibleBuilding> colony_buildings(const AiWorldView& view, DVec3 centre) {
    std::vector<AiVisibleBuilding> found;
    for (const AiVisibleBuilding& building : view.buildings) {
        if (building.faction == view.faction && no_farther_than(building.normal, centre, COLONY_RADIUS_M)) {
            found.push_back(building);
        }
    }
    return found;
}

bool enemy_building_in_view(const AiWorldView& view, DVec3 centre) {
    return std::ranges::any_of(view.buildings, [&](const AiVisibleBuilding& building) {
        return building.faction != view.faction && closer_than(building.normal, centre, COLONY_RADIUS_M);
    });
}

std::vector<DVec3> enemy_sites(const Decision& d) {
    std::vector<DVec3> sites;
    for (const auto& seen : d.ai.memory.buildings) {
        if (seen && seen->thing.faction != d.view.faction) sites.push_back(seen->thing.normal);
    }
    return sites;
}

bool any_closer_than(std::span<const DVec3> points, DVec3 point, f64 metres) {
    return std::ranges::any_of(points, [&](DVec3 other) { return closer_than(other, point, metres); });
}

std::string attention_text(const AiCommander& ai) {
    constexpr std::string_view NAMES[] = {"Start",  "Colony",        "Expansion",   "Prospect",
                                          "Survey", "StrikeCollect", "StrikeTarget"};
    if (ai.phase == AiPhase::Colony) return fmt::format("Colony({})", ai.colony_cursor);
    return std::string(NAMES[static_cast<usize>(ai.phase)]);
}

} // namespace vantrel::ai_commander
