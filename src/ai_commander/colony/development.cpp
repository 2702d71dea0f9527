#include "ai_commander/colony/build_order.h"
#include "ai_commander/colony/manager.h"
#include "ai_commander/colony/placement.h"
#include "ai_commander/colony/work_orders.h"
#include "ai_commander/decision.h"
#include "ai_commander/expansion/expand.h"
#include "ai_commander/expansion/expeditions.h"
#include "ai_commander/war.h"
#include "vocabulary/names.h"

#include <algorithm>
#include <limits>

namespace vantrel::ai_commander {
namespace {

using enum BuildingKind;

constexpr u64 STAFFING_PAUSE_TICKS = 150;
constexpr u64 STALLED_SITE_TICKS = 1'800;
constexpr u64 RECALL_PAUSE_TICKS = 600;
constexpr u64 HURRIED_ROTATION_TICKS = 300;
constexpr u32 FAILURES_BEFORE_DISBANDING = 6;
constexpr u32 FAILURES_BEFORE_GIVING_UP = 24;
constexpr u32 MOST_SITES = 3;
constexpr f32 METAL_KEPT_FOR_ROBOTS = 40;

Order restaff(Decision& d, DVec3 centre, Buildings buildings) {
    if (d.view.tick < d.ai.staffing_tick) return {};
    Order order = staff_workshops(d, centre, buildings);
    if (order) d.ai.staffing_tick = d.view.tick + STAFFING_PAUSE_TICKS;
    return order;
}

Order cancel_stalled_site(Decision& d, AiColony& colony) {
    auto& pending = d.ai.pending_build;
    if (!pending || ticks_since(pending->tick, d.view) <= STALLED_SITE_TICKS) return {};
    const u32 index = pending->index;
    pending.reset();
    count_up(colony.failures);
    return cmd::RemoveBuilding{.faction = d.view.faction, .idx = index};
}

void drop_served_colony(AiCommander& ai) {
    ai.colonies.erase(ai.colonies.begin() + ai.colony_cursor);
    serve(ai, 0);
    if (ai.colonies.empty()) ai.phase = AiPhase::Start;
}

Order disband(Decision& d, DVec3 centre) {
    drop_served_colony(d.ai);
    const Crew settlers = robots_near(d, centre, roles::ANY);
    d.note("ИИ: колония на непригодном месте распущена, {} вантрел отозвано", settlers.size());
    if (settlers.empty()) return {};
    return march(d, ids_of(settlers), nearest_colony(d.ai, centre).centre);
}

void take_stock(AiColony& colony, Buildings buildings, u64 tick) {
    colony.kinds_seen_tick = tick;
    colony.kinds_present = 0;
    for (const AiVisibleBuilding& building : buildings) {
        if (building.operational()) colony.kinds_present |= kind_bit(building.kind);
    }
}

// Optional buildings wait until the side can pay for them and still has metal for robots.
bool postponed(const Decision& d, BuildingKind kind, Buildings buildings) {
    const bool another = (kind == Fabricator || kind == RoboFactory) && count_of(buildings, kind) > 0;
    const f32 metal = d.view.resources.metal;
    const f32 price = objects::spec(d.specs, kind).metal;
    if (!(another || !is_basic(kind)) || metal - price >= METAL_KEPT_FOR_ROBOTS) return false;
    d.note("ИИ-{}: откладываю {} (металл {:.0f}, цена {:.0f}, резерв на вантрел {:.0f})", d.view.faction, name_of(kind),
           metal, price, METAL_KEPT_FOR_ROBOTS);
    return true;
}

std::optional<BuildingKind> next_kind(const Decision& d, const AiColony& colony, Buildings buildings, u32 robots) {
    std::optional<BuildingKind> kind;
    if (has_all(colony, {MainBase})) {
        kind = build_order_rules(d.view, buildings, robots, colony.given_up, colony.centre);
    }
    if (!kind) kind = build_order_sequence(buildings, robots, colony.given_up);
    return kind && !postponed(d, *kind, buildings) ? kind : std::nullopt;
}

void give_up(const Decision& d, AiColony& colony, BuildingKind kind) {
    colony.given_up |= given_up_bit(kind);
    colony.failures = 0;
    d.note("ИИ: вид {} непосилен на этой местности — пропускаю", name_of(kind));
}

f64 nearest_robot_m(const Decision& d, DVec3 centre) {
    const auto nearest = std::ranges::min_element(
        d.own, {}, [&](const AiVisibleUnit* robot) { return chord_squared(robot->normal, centre); });
    return nearest == d.own.end() ? std::numeric_limits<f64>::max() : distance_m((*nearest)->normal, centre);
}

Order recall_founder(Decision& d, DVec3 centre) {
    if (!take_turn(d.ai.recall_tick, d.view, RECALL_PAUSE_TICKS)) return {};
    const AiVisibleUnit* founder = nullptr;
    for (const auto& seen : d.ai.memory.units) {
        if (!seen || seen->thing.faction != d.view.faction) continue;
        const AiVisibleUnit& robot = seen->thing;
        if (robot.role != UnitRole::Free && robot.role != UnitRole::Moving) continue;
        if (!founder || chord_squared(robot.normal, centre) < chord_squared(founder->normal, centre)) founder = &robot;
    }
    if (!founder) return {};
    d.note("ИИ: основатель потерян — перезываю вантрелу #{} к колонии{:34}(ближайший свой в {:.0f} м от "
           "центра, роль {}, видно своих {})",
           founder->id, "", nearest_robot_m(d, centre), name_of(founder->role), d.own.size());
    d.ai.last_expedition_robot = founder->id;
    return march(d, {founder->id}, centre);
}

Order gather_or_help(Decision& d, DVec3 centre) {
    if (Order order = gather_order(d, centre)) return order;
    return help_unfinished_colony(d, centre);
}

Order use_spare_crew(Decision& d, DVec3 centre) {
    AiCommander& ai = d.ai;
    if (!std::exchange(ai.rotation_hurried, true)) {
        ai.rotate_tick = min(ai.rotate_tick, d.view.tick + HURRIED_ROTATION_TICKS);
    }
    if (ai.expeditions.size() < expedition_limit(ai)) {
        if (Order order = gather_order(d, centre)) return order;
        return expand(d, centre);
    }
    if (Order order = watch_expedition(d, centre)) return order;
    serve_next(ai);
    if (Order order = gather_or_help(d, centre)) return order;
    return strike_or_guard(d, centre);
}

Order with_nothing_to_build(Decision& d, DVec3 centre, u32 sites) {
    const usize crew = expedition_crew(d, centre).size();
    if (sites > 0 && crew <= 1) return gather_or_help(d, centre);
    if (kit_affordable(d.specs, d.view.resources)) {
        if (crew > 0) return use_spare_crew(d, centre);
        if (d.ai.colonies.size() >= 2) {
            serve_next(d.ai);
            return {};
        }
    }
    if (Order order = watch_expedition(d, centre)) return order;
    if (Order order = gather_order(d, centre)) return order;
    return strike_or_guard(d, centre);
}

} // namespace

Order develop_colony(Decision& d) {
    AiColony& colony = served_colony(d.ai);
    const DVec3 centre = colony.centre;
    const std::vector<AiVisibleBuilding> buildings = colony_buildings(d.view, centre);
    if (Order order = restaff(d, centre, buildings)) return order;
    if (Order order = cancel_stalled_site(d, colony)) return order;
    if (buildings.empty() && colony.failures > FAILURES_BEFORE_DISBANDING && d.ai.colonies.size() >= 2) {
        return disband(d, centre);
    }
    take_stock(colony, buildings, d.view.tick);

    const u32 robots = count_near(d, centre, roles::WORKFORCE);
    const auto sites = static_cast<u32>(std::ranges::count(buildings, false, &AiVisibleBuilding::operational));
    const auto kind = next_kind(d, colony, buildings, robots);
    if (!kind) return with_nothing_to_build(d, centre, sites);

    if (colony.failures > FAILURES_BEFORE_GIVING_UP) {
        give_up(d, colony, *kind);
        return {};
    }
    if (kind == MainBase && enemy_building_in_view(d.view, centre)) {
        d.note("ИИ: площадка занята противником — ищу другую залежь");
        drop_served_colony(d.ai);
        return {};
    }
    if (kind == MainBase && !is_manned(d, centre)) return recall_founder(d, centre);
    if (sites >= clamp(robots, 1u, MOST_SITES)) return gather_or_help(d, centre);
    return place_building(d, colony, *kind, buildings);
}

} // namespace vantrel::ai_commander
