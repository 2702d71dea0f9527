#include "simulation/sites/footprints.h"

#include "simulation/movement/obstacle_list.h"
#include "simulation/world/buildings.h"
#include "simulation/world/hopper_stance.h"
#include "simulation/world/simulation.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr f64 WRECK_RADIUS_M = 7;
constexpr f64 CACHE_REFILL_RANGE_M = 280;

Obstacle footprint_of(const Simulation& sim, const Building& building) {
    const BuildingFrame frame = building_frame(*sim.specs, building);
    Obstacle obstacle{.centre = frame.normal, .radius = angle_of_metres(frame.radius)};
    const std::optional<Footprint>& extents = mesh::part_footprint(*sim.specs, building.kind);
    if (!extents || sim.config.roundnav) return obstacle;
    obstacle.half_a = angle_of_metres(extents->half_x);
    obstacle.half_b = angle_of_metres(extents->half_z);
    obstacle.axis = frame.forward;
    return obstacle;
}

void add_hopper(Simulation& sim, const Hopper& hopper, i16 owner) {
    const auto add_hull = [&](f64 radius_m) {
        sim.building_obstacles.push_back({.centre = hopper.pos, .radius = angle_of_metres(radius_m), .owner = owner});
    };
    if (hopper.state == HopperState::Crashed) add_hull(WRECK_RADIUS_M);
    if (!is_landed(hopper)) return;
    if (sim.config.ship_solid) add_hull(outline_m(hopper, ramp_is_open(hopper)));

    const HopperAxes axes = hopper_axes(hopper);
    for (usize leg = 0; leg < hopper.leg_lengths.size(); ++leg) {
        const f64 reach = angle_of_metres(foot_distance_m(hopper.leg_lengths[leg]));
        sim.building_part_obstacles.push_back({.centre = great_circle_step(hopper.pos, axes.leg_direction(leg), reach),
                                               .radius = angle_of_metres(FOOT_RADIUS_M),
                                               .owner = owner,
                                               .is_leg = true});
    }
}

} // namespace

void rebuild_footprints(Simulation& sim, std::span<const DVec3> changed) {
    sim.building_obstacles.clear();
    sim.building_part_obstacles.clear();
    for (const Building& building : sim.buildings)
        if (is_operational(building)) sim.building_obstacles.push_back(footprint_of(sim, building));
    for (usize index = 0; index < sim.hoppers.size(); ++index)
        if (touches_ground(sim.hoppers[index])) add_hopper(sim, sim.hoppers[index], static_cast<i16>(index));

    join_obstacles(sim);
    for (usize unit = 0; unit < unit_count(sim); ++unit) {
        const auto in_range = [&](DVec3 place) { return is_within(sim.unit_pos[unit], place, CACHE_REFILL_RANGE_M); };
        if (changed.empty() || std::ranges::any_of(changed, in_range)) sim.unit_obstacles_ready[unit] = false;
    }
}

} // namespace vantrel::simulation
