#include "ai_commander/expansion/olympus.h"

#include "ai_commander/expansion/expeditions.h"
#include "ai_commander/expansion/hopper_trip.h"
#include "vocabulary/hopper.h"

#include <algorithm>

namespace vantrel::ai_commander {
namespace {

constexpr DVec3 SUMMIT = {-0.6557985313895298, 0.31978627170745155, -0.6838603853527295};
constexpr DVec3 SUMMIT_TANGENT = {-0.7217602280983619, 0, 0.692143173870407};
constexpr f64 SIDE_OFFSET_M = 10'000;
constexpr f64 SETTLED_WITHIN_M = 40'000;
constexpr f64 SEARCH_RADIUS_M = 25'000;
constexpr f32 LEAST_AMOUNT = 400;
constexpr f64 TRAVEL_BEYOND_M = 60'000;
constexpr f64 TRAVEL_ALTITUDE_M = 250'000;
constexpr u64 SCAN_TICKS = 1'200;
constexpr u64 SCAN_PERIOD_TICKS = 5'400;
constexpr u64 LOG_TICKS = 150;
constexpr u64 PAD_LOOK_TICKS = 750;
constexpr u32 CREW_SIZE = 10;
constexpr f64 CREW_RADIUS_M = 900;

bool log_due(Decision& d) { return take_turn(d.ai.olympus_log_tick, d.view, LOG_TICKS); }

// Without this the camera would keep leaving the colonies for a mountain that no tank can reach.
bool in_range(const AiCommander& ai, DVec3 target) {
    const f64 reach_m = simulation::hopper_range_m(HOPPER_TANK_KG, CREW_SIZE) + SEARCH_RADIUS_M;
    return std::ranges::any_of(ai.colonies,
                               [&](const AiColony& colony) { return no_farther_than(colony.centre, target, reach_m); });
}

struct Findings {
    u32 deposits = 0;
    const AiVisibleDeposit* site = nullptr;
};

Findings recall_mountain(const AiMemory& memory, DVec3 target) {
    Findings found;
    for (const auto& [cell, seen] : memory.deposits) {
        const AiVisibleDeposit& deposit = seen.thing;
        if (!no_farther_than(deposit.normal, target, SEARCH_RADIUS_M)) continue;
        ++found.deposits;
        if (!deposit.buildable || deposit.amount <= LEAST_AMOUNT) continue;
        if (!found.site || chord_squared(deposit.normal, target) < chord_squared(found.site->normal, target)) {
            found.site = &deposit;
        }
    }
    return found;
}

Order travel_to_mountain(Decision& d, DVec3 target) {
    if (log_due(d)) {
        d.note("ИИ-{}: Олимп — перелёт камеры, до горы {:.0f} км, высота {:.1f} км", d.view.faction,
               distance_m(d.view.camera.focus, target) / 1'000, d.view.camera.altitude_m / 1'000);
    }
    const f64 bearing = static_cast<f64>(d.view.tick / 15 % 8) * (PI / 4);
    return look_at(d, point_on_ring(target, 300, bearing), TRAVEL_ALTITUDE_M);
}

Order scan_mountain(Decision& d, DVec3 target, u32 deposits) {
    AiCommander& ai = d.ai;
    if (d.view.tick >= ai.olympus_scan_until) {
        if (!take_turn(ai.olympus_scan_resume, d.view, SCAN_PERIOD_TICKS)) return {};
        ai.olympus_scan_until = d.view.tick + SCAN_TICKS;
    }
    if (d.view.tick < ai.camera_cooldown_tick) return {};
    if (!no_farther_than(d.view.camera.focus, target, TRAVEL_BEYOND_M)) return travel_to_mountain(d, target);

    if (log_due(d)) {
        d.note("ИИ-{}: Олимп — кольцевой скан {} (высота {:.1f} км), память: залежей рядом {}, пригодных 0",
               d.view.faction, ai.olympus_ring, d.view.camera.altitude_m / 1'000, deposits);
    }
    const u32 n = ai.olympus_ring;
    Order look = look_at(d, spiral_point(target, n % 10 * 2'400 + 800, n), SEARCH_ALTITUDE_M);
    if (look) count_up(ai.olympus_ring);
    return look;
}

Order look_for_hopper(Decision& d) {
    if (log_due(d)) {
        d.note("ИИ-{}: Олимп — залежь у горы выбрана, но готовой ракеты в кадре нет", d.view.faction);
    }
    if (!take_turn(d.ai.olympus_pad_look_tick, d.view, PAD_LOOK_TICKS)) return {};
    for (const auto& seen : d.ai.memory.buildings) {
        if (seen && seen->thing.kind == BuildingKind::LandingPad && seen->thing.faction == d.view.faction &&
            seen->thing.operational()) {
            return look_at(d, seen->thing.normal, COLONY_ALTITUDE_M);
        }
    }
    return {};
}

RobotList nearest_crew(const Decision& d, DVec3 hopper) {
    Crew crew = d.own;
    std::erase_if(crew, [&](const AiVisibleUnit* robot) {
        return !roles::SPARE.has(robot->role) || !no_farther_than(robot->normal, hopper, CREW_RADIUS_M);
    });
    std::ranges::sort(crew, {}, [&](const AiVisibleUnit* robot) {
        return std::pair(chord_squared(robot->normal, hopper), robot->id);
    });
    return ids_of(crew, CREW_SIZE);
}

Order start_mission(Decision& d, const AiVisibleHopper& hopper, DVec3 site) {
    const Side side = d.view.faction;
    const f64 flight_m = distance_m(hopper.normal, site) + FARTHEST_GOAL_M;
    const f32 needed_kg = fuel_needed_kg(flight_m, CREW_SIZE);
    if (!can_reach(hopper, flight_m, CREW_SIZE)) {
        if (log_due(d)) {
            d.note("ИИ-{}: Олимп — ракета на паде, но топлива {:.0f}/{:.0f} кг, жду заправку", side, hopper.fuel_kg,
                   needed_kg);
        }
        return {};
    }
    RobotList crew = nearest_crew(d, hopper.normal);
    if (crew.size() < CREW_SIZE) {
        if (log_due(d)) {
            d.note("ИИ-{}: Олимп — ракета заправлена, экипаж {}/{} у пада, жду свободных", side, crew.size(),
                   CREW_SIZE);
        }
        return {};
    }
    d.ai.olympus = HopperTripState::InFlight;
    log::print("OLYMPUS_MISSION сторона {}: тик {} — экипаж {} собирается к ракете, до Олимпа {:.0f} км "
               "(топливо {:.0f}/{:.0f} кг)",
               side, d.view.tick, crew.size(), flight_m / 1'000, hopper.fuel_kg, needed_kg);
    const DVec3 goal = expedition_goal(d.ai, site);
    return begin_trip(d, hopper,
                      {.passengers = std::move(crew), .destination = goal, .deposit = site, .olympus = true});
}

} // namespace

DVec3 olympus_target(Side side) {
    const f64 offset_m = side == 0 ? SIDE_OFFSET_M : -SIDE_OFFSET_M;
    return normalize(SUMMIT + SUMMIT_TANGENT * (offset_m / PLANET_RADIUS_M));
}

Order step_olympus(Decision& d) {
    AiCommander& ai = d.ai;
    if (ai.olympus != HopperTripState::Idle || ai.hopper_trip) return {};
    if (ai.colonies.size() < d.config.olympus_at) return {};
    if (d.view.vantrel_alive < d.config.olympus_units) return {};

    const DVec3 target = olympus_target(d.view.faction);
    const auto on_mountain = [&](const AiColony& c) { return no_farther_than(c.centre, target, SETTLED_WITHIN_M); };
    if (std::ranges::any_of(ai.colonies, on_mountain)) {
        ai.olympus = HopperTripState::Done;
        return {};
    }
    if (!in_range(ai, target)) return {};

    const auto [deposits, site] = recall_mountain(ai.memory, target);
    if (!site) return scan_mountain(d, target, deposits);
    const AiVisibleHopper* hopper = ready_hopper(d.view);
    if (!hopper) return look_for_hopper(d);
    return hopper->pad_idx ? start_mission(d, *hopper, site->normal) : Order{};
}

} // namespace vantrel::ai_commander
