#include "simulation/world/spawn.h"

#include "base/log.h"
#include "models/objects.h"
#include "planet/terrain.h"
#include "simulation/world/buildings.h"
#include "simulation/world/home.h"
#include "simulation/world/simulation.h"
#include "vocabulary/for_each_field.h"

namespace vantrel::simulation {
namespace {

constexpr f64 RALLY_SPACING_M = 3.4;
constexpr u32 RALLY_ROW_LENGTH = 6;
constexpr f64 BIRTH_BEHIND_GATE_M = 3.5;
constexpr f64 EXIT_BEYOND_WALL_M = 6;
constexpr u16 FACTORY_EXIT_TICKS = 45;
constexpr f32 FACTORY_EXIT_RADIUS_M = 0.2f;

constexpr u32 DEBUG_SPAWN_LIMIT = 4096;
constexpr f64 DEBUG_SPIRAL_SPACING_M = 3.2;
constexpr f64 DEBUG_SPIRAL_REACH_M = 260;

// Metres beyond the rally point and across.
DVec2 rally_place(u32 number, bool marked) {
    if (!marked) return DVec2{f64(number / RALLY_ROW_LENGTH), number % RALLY_ROW_LENGTH - 2.5} * RALLY_SPACING_M;
    const auto [sin, cos] = exact::sin_cos(number * GOLDEN_ANGLE);
    return DVec2{cos, sin} * std::sqrt(f64(number)) * RALLY_SPACING_M;
}

DVec3 rally_slot(DVec3 gate, DVec3 rally, DVec2 place) {
    const DVec3 forward = tangent_toward(rally, -gate);
    return normalize(rally + (place.x * forward + place.y * cross(forward, rally)) / PLANET_RADIUS_M);
}

const Building* nearest_factory(const Simulation& sim, Side side, DVec3 place) {
    const Building* nearest = nullptr;
    for (const Building& building : sim.buildings) {
        if (building.faction != side || building.kind != BuildingKind::RoboFactory) continue;
        if (!nearest || chord_squared(building.normal, place) < chord_squared(nearest->normal, place))
            nearest = &building;
    }
    return nearest;
}

DVec3 step_toward(DVec3 from, DVec3 to, f64 metres) {
    return great_circle_step(from, tangent_toward(from, to), angle_of_metres(metres));
}

void begin_factory_exit(Simulation& sim, RobotIndex unit, const Building& factory, DVec3 gate, DVec3 slot) {
    const f64 radius_m = objects::spec(*sim.specs, factory.kind).radius;
    const DVec3 outside = step_toward(factory.normal, gate, radius_m + EXIT_BEYOND_WALL_M);
    sim.exit_factory[unit] = factory.normal;
    sim.exit_radius[unit] = FACTORY_EXIT_RADIUS_M;
    sim.exit_ticks[unit] = FACTORY_EXIT_TICKS;
    sim.exit_point[unit] = outside;
    sim.exit_slot[unit] = slot;
    sim.unit_goal[unit] = outside;
    sim.unit_heading[unit] = tangent_toward(sim.unit_pos[unit], outside);
    if (sim.config.aidbg)
        log::info(LOG_TARGET, "СПАВН: рождение в {:.1f} м от центра фабрики (корпус {:.1f} м), ворота в {:.1f} м",
                  distance_m(sim.unit_pos[unit], factory.normal), radius_m, distance_m(gate, factory.normal));
}

void for_each_robot_array(Simulation& sim, auto visit) {
    for_each_field(sim, [&](std::string_view, auto& field) {
        if constexpr (requires { field.initial; }) visit(field);
    });
}

u32 count_alive_near(const Robots& robots, DVec3 centre, f64 reach_m) {
    u32 count = 0;
    for (u32 unit = 0; unit < unit_count(robots); ++unit)
        count += is_alive(robots, unit) && is_within(robots.unit_pos[unit], centre, reach_m);
    return count;
}

} // namespace

RobotIndex append_robot(Simulation& sim) {
    for_each_robot_array(sim, [](auto& array) { array.push_back(array.initial); });
    return unit_count(sim) - 1;
}

void remove_all_robots(Simulation& sim) {
    for_each_robot_array(sim, [](auto& array) { array.clear(); });
}

RobotIndex spawn_unit(Simulation& sim, DVec3 centre, DVec3 face, Side side, f64 radius_m) {
    const f64 bearing = TAU * next_fraction(sim.rng);
    const f64 metres = std::sqrt(f64(next_fraction(sim.rng))) * radius_m;
    centre = normalize(centre);
    const DVec3 place = point_on_ring(centre, metres, bearing);

    const RobotIndex unit = append_robot(sim);
    sim.unit_pos[unit] = sim.unit_prev_pos[unit] = sim.stuck_anchor[unit] = sim.port_walk_point[unit] = place;
    sim.unit_heading[unit] = tangent_toward(place, face);
    sim.unit_side[unit] = side;
    sim.unit_state[unit] = UnitState::Walking;
    sim.unit_phase[unit] = TAU_F * next_fraction(sim.rng);
    sim.ground_height[unit] = sim.terrain->height_at(place);
    sim.unit_goal[unit] = sim.unit_move_target[unit] = normalize_or(face, place);
    sim.has_move[unit] = true;
    sim.unit_colony[unit] = nearest_colony(sim.buildings, side, centre);
    return unit;
}

RobotIndex spawn_factory_unit(Simulation& sim, DVec3 gate, DVec3 rally, Side side, bool marked) {
    const u32 number = sim.sides[side].vantrel_built++;
    const DVec3 slot = rally_slot(gate, normalize_or(rally, gate), rally_place(number, marked));
    const Building* factory = nearest_factory(sim, side, gate);
    const DVec3 birthplace = factory ? step_toward(gate, factory->normal, BIRTH_BEHIND_GATE_M) : gate;
    const RobotIndex unit = spawn_unit(sim, birthplace, slot, side, 0);
    if (factory) begin_factory_exit(sim, unit, *factory, gate, slot);
    // An army may gather there. In peace its robots would only stand about.
    if (marked && sim.at_war) post_at(sim, unit, normalize_or(rally, gate));
    return unit;
}

void debug_spawn(Simulation& sim, DVec3 centre, u32 count, Side side, std::string_view label) {
    count = min(count, DEBUG_SPAWN_LIMIT);
    centre = normalize(centre);
    const u32 first = count_alive_near(sim, centre, DEBUG_SPIRAL_REACH_M);
    for (u32 k = first; k < first + count; ++k) {
        const DVec3 place = point_on_ring(centre, std::sqrt(f64(k)) * DEBUG_SPIRAL_SPACING_M, k * GOLDEN_ANGLE);
        spawn_unit(sim, place, place, side, 0);
    }
    log::info(LOG_TARGET, "{}: +{} вантрел у центра (спираль с {}), всего {} (тик {})", label, count, first,
              unit_count(sim), sim.tick);
}

void assign_start_site(Simulation& sim, std::span<const RobotIndex> units) {
    FactionState& side = sim.sides[0];
    if (side.build_sites.empty() && unit_count(sim) > 0) side.build_sites = {sim.unit_pos[0]};
    side.site_active.assign(side.build_sites.size(), true);
    for (const RobotIndex unit : units)
        if (unit.in(sim.unit_pos)) sim.unit_build_site[unit] = 0;
}

} // namespace vantrel::simulation
