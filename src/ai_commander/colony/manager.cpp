#include "ai_commander/colony/manager.h"

#include "ai_commander/colony/build_order.h"
#include "ai_commander/expansion/expand.h"
#include "ai_commander/expansion/expeditions.h"

#include <algorithm>

namespace vantrel::ai_commander {
namespace {

using enum BuildingKind;

constexpr u64 ROTATION_TICKS = 1'350;
constexpr u64 FORGIVING_TICKS = 18'000;
constexpr u64 DEVELOPMENT_LOG_TICKS = 900;
constexpr u64 SETTLING_TICKS = 5'400;
constexpr u64 REINFORCEMENT_TICKS = 900;
constexpr f64 MANNED_WITHIN_M = 55;
constexpr f64 NEIGHBOURHOOD_M = 3'000;
constexpr usize LEAST_FREE_OF_DONOR = 3;
constexpr usize ROBOTS_PER_OUTPOST = 3;
constexpr usize EXPANSIONS_PER_DECISION = 3;

void note_development(Decision& d) {
    AiCommander& ai = d.ai;
    if (!take_turn(ai.dev_log_tick, d.view, DEVELOPMENT_LOG_TICKS)) return;
    d.note("ИИ-{}: цикл развития — колония {}/{} (attention {}), kit={}, team={}, металл {:.0f}, "
           "экспедиций {}, камера {:.0f}м",
           d.view.faction, ai.colony_cursor, ai.colonies.size(), attention_text(ai),
           kit_affordable(d.specs, d.view.resources), expedition_crew(d, served_colony(ai).centre).size(),
           d.view.resources.metal, ai.expeditions.size(), d.view.camera.target_altitude_m);
}

void run_timers(Decision& d) {
    if (take_turn(d.ai.reset_tick, d.view, FORGIVING_TICKS)) {
        for (AiColony& colony : d.ai.colonies) colony.failures = colony.given_up = 0;
    }
    if (take_turn(d.ai.rotate_tick, d.view, ROTATION_TICKS)) {
        d.ai.rotation_hurried = false;
        if (d.ai.colonies.size() >= 2) serve_next(d.ai);
    }
}

Order reinforce_lonely_colony(Decision& d) {
    AiCommander& ai = d.ai;
    if (d.view.tick < ai.reinforce_tick) return {};
    const DVec3 donor = served_colony(ai).centre;
    const auto lonely = std::ranges::find_if(ai.colonies, [&](const AiColony& colony) {
        return is_settled(colony, d.view) && has_all(colony, {MainBase}) && !has_all(colony, {Fabricator, Warehouse}) &&
               are_neighbours(colony.centre, donor) && count_near(d, colony.centre, roles::ANY) < 2;
    });
    if (lonely == ai.colonies.end()) return {};
    const Crew idle = robots_near(d, donor, roles::FREE);
    if (idle.size() < LEAST_FREE_OF_DONOR) return {};

    ai.reinforce_tick = d.view.tick + REINFORCEMENT_TICKS;
    ai.branch_label = "подкрепление";
    d.note("ИИ-{}: подкрепление одинокой колонии (донор отдаёт 1 из {} свободных)", d.view.faction, idle.size());
    return march(d, ids_of(idle, 1), lonely->centre);
}

bool has_robots_to_spare(const Decision& d) {
    return d.view.vantrel_alive >= ROBOTS_PER_OUTPOST * (d.ai.colonies.size() + d.ai.expeditions.size());
}

bool too_many_stunted(const Decision& d) {
    const auto stunted = std::ranges::count_if(d.ai.colonies, [&](const AiColony& colony) {
        return is_settled(colony, d.view) && !has_all(colony, {MainBase, Reactor, Fabricator, Warehouse});
    });
    return static_cast<usize>(stunted) >= max<usize>(d.ai.colonies.size() / 10, 2);
}

bool should_expand(const Decision& d) {
    return has_robots_to_spare(d) && !too_many_stunted(d) && kit_affordable(d.specs, d.view.resources) &&
           d.ai.expeditions.size() < expedition_limit(d.ai);
}

// Several founders may leave in one decision, so the orders go to the queue. False when there are none.
bool start_expansion(Decision& d) {
    AiCommander& ai = d.ai;
    const auto source = std::ranges::find_if(
        ai.colonies, [&](const AiColony& colony) { return expedition_crew(d, colony.centre).size() > 1; });
    if (source == ai.colonies.end()) return false;
    const u32 previous = std::exchange(ai.colony_cursor, static_cast<u32>(source - ai.colonies.begin()));

    std::vector<WorldCommand>& orders = d.queued_commands;
    while (orders.size() < EXPANSIONS_PER_DECISION) {
        Order order = expand(d, source->centre);
        if (!order) break;
        orders.push_back(std::move(*order));
        if (!std::holds_alternative<cmd::MatchOrder>(orders.back())) break;
    }
    if (orders.empty()) serve(ai, previous);
    return !orders.empty();
}

bool knows_buildings_at(const Decision& d, DVec3 centre) {
    return std::ranges::any_of(d.ai.memory.buildings, [&](const auto& seen) {
        return seen && seen->thing.faction == d.view.faction &&
               no_farther_than(seen->thing.normal, centre, COLONY_RADIUS_M);
    });
}

// A founder without work soon walks back to the nearest MainBase, so its colony cannot wait for its turn.
bool serve_waiting_founder(Decision& d) {
    const BuildingSpec& base = objects::spec(d.specs, MainBase);
    if (!affordable(d.view.resources, {base.metal, base.regolith})) return false;
    const auto waiting = std::ranges::find_if(d.ai.colonies, [&](const AiColony& colony) {
        return colony.kinds_present == 0 && is_manned(d, colony.centre) && !knows_buildings_at(d, colony.centre);
    });
    if (waiting == d.ai.colonies.end()) return false;
    serve(d.ai, waiting - d.ai.colonies.begin());
    return true;
}

Order tend_served_colony(Decision& d) {
    const DVec3 centre = served_colony(d.ai).centre;
    if (!camera_close_over(d.view, centre)) return look_at(d, centre, COLONY_ALTITUDE_M);
    return camera_settled(d.view) ? develop_colony(d) : Order{};
}

} // namespace

Order develop(Decision& d) {
    AiCommander& ai = d.ai;
    if (ai.colonies.empty()) return found_first_colony(d);
    settle_expeditions(d);
    ai.colony_cursor = min(ai.colony_cursor, static_cast<u32>(ai.colonies.size() - 1));
    note_development(d);
    run_timers(d);

    if (serve_waiting_founder(d)) return tend_served_colony(d);
    if (ai.phase == AiPhase::Expansion && has_robots_to_spare(d)) {
        return expand(d, served_colony(ai).centre);
    }
    ai.phase = AiPhase::Colony;
    if (Order order = reinforce_lonely_colony(d)) return order;
    if (should_expand(d) && start_expansion(d)) return {};
    return tend_served_colony(d);
}

AiColony& served_colony(AiCommander& ai) { return ai.colonies[min<usize>(ai.colony_cursor, ai.colonies.size() - 1)]; }

void serve(AiCommander& ai, usize colony) {
    ai.colony_cursor = static_cast<u32>(colony);
    ai.phase = AiPhase::Colony;
}

void serve_next(AiCommander& ai) { serve(ai, (ai.colony_cursor + 1) % ai.colonies.size()); }

const AiColony& nearest_colony(const AiCommander& ai, DVec3 point) {
    return *std::ranges::min_element(ai.colonies, {},
                                     [&](const AiColony& colony) { return chord_squared(colony.centre, point); });
}

bool is_settled(const AiColony& colony, const AiWorldView& view) {
    return ticks_since(colony.founded_tick, view) > SETTLING_TICKS;
}

bool has_all(const AiColony& colony, std::initializer_list<BuildingKind> kinds) {
    return std::ranges::all_of(kinds, [&](BuildingKind kind) { return (colony.kinds_present & kind_bit(kind)) != 0; });
}

bool is_manned(const Decision& d, DVec3 centre) {
    return std::ranges::any_of(
        d.own, [&](const AiVisibleUnit* robot) { return closer_than(robot->normal, centre, MANNED_WITHIN_M); });
}

bool are_neighbours(DVec3 centre, DVec3 other_centre) {
    return !no_farther_than(centre, other_centre, COLONY_RADIUS_M) &&
           closer_than(centre, other_centre, NEIGHBOURHOOD_M);
}

usize expedition_limit(const AiCommander& ai) { return max<usize>(6 * ai.colonies.size(), 24); }

} // namespace vantrel::ai_commander
