#include "simulation/logistics/port_queues.h"
#include "simulation/logistics/port_walks.h"
#include "simulation/world/port_geometry.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

// Phases 1 to 3 lead from behind the building past its side to its front corner. A robot joins at
// the first waypoint that is not behind it.
struct Waypoint {
    f64 along;
    f64 across;
    f64 joins_up_to_cosine; // between the port's facing and the direction to the robot
};
constexpr Waypoint WAYPOINTS[] = {{-0.7071, 0.7071, -0.7}, {0, 1, 0}, {0.7071, 0.7071, 0.72}};
constexpr u8 LAST_PHASE = std::size(WAYPOINTS);

constexpr f64 WAYPOINT_REACHED_SQ = 2.82e-13; // 1.8 m
constexpr u64 WAYPOINT_TIMEOUT_TICKS = 451;
constexpr f64 TIMEOUT_RANGE_M = 30; // beyond the building; the long way there does not count

DVec3 point_on_ring(const Port& port, f64 along, f64 across) {
    const f64 ring = angle_of_metres(port.radius + PORT_FIRST_SPOT_M);
    return offset_on_sphere(port.normal, port_facing(port), port_side_axis(port), along * ring, across * ring);
}

int choose_side(const Simulation& sim, RobotIndex unit, const Port& port, DVec3 direction) {
    const f64 aside = dot(direction, port_side_axis(port));
    const bool negative = std::abs(aside) > 0.05 ? aside < 0 : unit.value % 2 == 1;
    const int side = negative ? -1 : 1;
    const auto is_open = [&](int way) { return queue_spot_clear(sim, point_on_ring(port, 0, way), port.normal); };
    return !is_open(side) && is_open(-side) ? -side : side;
}

void plan_detour(Simulation& sim, RobotIndex unit, const Port& port) {
    const DVec3 direction = tangent_toward(port.normal, sim.unit_pos[unit]);
    const f64 cosine = dot(direction, port_facing(port));
    u8 first = 0;
    while (first < LAST_PHASE && cosine > WAYPOINTS[first].joins_up_to_cosine) ++first;
    sim.phase[unit] = first < LAST_PHASE ? static_cast<u8>(first + 1) : u8{0};
    sim.detour_port[unit] = sim.endpoint[unit];
    sim.detour_side[unit] = static_cast<i8>(choose_side(sim, unit, port, direction));
    sim.detour_stamp[unit] = sim.tick;
}

bool lies_in_obstacle(const Simulation& sim, RobotIndex unit, DVec3 point) {
    return std::ranges::any_of(sim.unit_obstacles[unit], [&](const Obstacle& obstacle) {
        const f64 apart_sq = chord_squared(point, obstacle.centre);
        return apart_sq < square(obstacle.outer_radius()) && apart_sq < square(obstacle.radius_toward(point));
    });
}

std::optional<DVec3> pending_waypoint(Simulation& sim, RobotIndex unit, const Port& port) {
    u8& phase = sim.phase[unit];
    u64& stamp = sim.detour_stamp[unit];
    if (phase == 0) return std::nullopt;
    // Being brought to a stop does not renew the time-out: in a crowd that would happen for ever.
    const bool is_near = is_within(sim.unit_pos[unit], port.normal, TIMEOUT_RANGE_M + port.radius);
    if (!is_near) stamp = sim.tick;
    for (; phase <= LAST_PHASE && saturating_sub(sim.tick, stamp) < WAYPOINT_TIMEOUT_TICKS; ++phase) {
        const Waypoint& next = WAYPOINTS[phase - 1];
        const DVec3 point = point_on_ring(port, next.along, next.across * sim.detour_side[unit]);
        const bool reached = chord_squared(sim.unit_pos[unit], point) <= WAYPOINT_REACHED_SQ;
        if (!reached && !(is_near && lies_in_obstacle(sim, unit, point))) return point;
        stamp = sim.tick;
    }
    phase = 0;
    return std::nullopt;
}

} // namespace

void end_port_detour(Simulation& sim, RobotIndex unit) {
    sim.detour_port[unit] = NO_INDEX;
    sim.phase[unit] = 0;
}

DVec3 port_detour_point(Simulation& sim, RobotIndex unit, DVec3 goal) {
    const PortIndex index = sim.endpoint[unit];
    if (sim.service[unit] != 0 || sim.exiting[unit] || !index.in(sim.ports) || !has_ramp(sim.ports[index])) {
        end_port_detour(sim, unit);
        return goal;
    }
    if (sim.detour_port[unit] != index) plan_detour(sim, unit, sim.ports[index]);
    return pending_waypoint(sim, unit, sim.ports[index]).value_or(goal);
}

} // namespace vantrel::simulation
