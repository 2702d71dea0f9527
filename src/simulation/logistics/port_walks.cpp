#include "simulation/logistics/port_walks.h"

#include "simulation/logistics/port_queues.h"
#include "simulation/world/activity.h"
#include "simulation/world/port_geometry.h"
#include "simulation/world/unit_task.h"

namespace vantrel::simulation {
namespace {

constexpr u16 RAMP_WALK_TICK = 15; // the stay is held here while the robot walks up the ramp
constexpr u16 RAMP_STAY_TICKS = 60;
constexpr u16 LEVEL_STAY_TICKS = 45;
constexpr u16 RETRY_WAIT_TICKS = 150;
constexpr u64 RAMP_TIMEOUT_TICKS = 240;
constexpr u64 LEAVE_TIMEOUT_TICKS = 600;

constexpr f64 EXIT_ASIDE_M = 6;
constexpr int WAIT_COLUMNS = 8;
constexpr f64 WAIT_SPACING_M = 3.4;

f64 lane_end_m(const Port& port) { return port.radius + PORT_ENTRANCE_M + 1.5; }

// Beside the lane, on the other side where something stands on the usual one.
DVec3 exit_point(const Simulation& sim, const Port& port) {
    const auto beside = [&](f64 across_m) {
        const DVec2 place_m = beyond_hoppers(sim, port, {lane_end_m(port), across_m});
        return port_point(port, place_m.x, place_m.y);
    };
    const f64 usual_m = port.unload ? -EXIT_ASIDE_M : EXIT_ASIDE_M;
    for (const f64 across_m : {usual_m, -usual_m})
        if (queue_spot_clear(sim, beside(across_m), port.normal)) return beside(across_m);
    return beside(usual_m);
}

// A robot still between the walls first backs straight out.
DVec3 leave_target(const Simulation& sim, RobotIndex unit) {
    if (sim.exit_port[unit].in(sim.ports)) {
        const Port& port = sim.ports[sim.exit_port[unit]];
        if (is_within(sim.unit_pos[unit], port.normal, 2 * UNIT_CLEARANCE * PLANET_RADIUS_M + port.radius))
            return port_point(port, lane_end_m(port), 0);
    }
    return sim.port_walk_point[unit];
}

// All who leave a port share one exit point. Were they to insist on it, they would shove each other for good.
bool is_crowded_off_exit(const Simulation& sim, RobotIndex unit) {
    constexpr u32 PATIENCE_TICKS = 45;
    constexpr f64 NEAR_ENOUGH_M = 3;
    const u16 wait = sim.unit_retry_ticks[unit];
    if (wait != 0 && wait < RETRY_WAIT_TICKS) return true; // it has been there
    return sim.stuck_ticks[unit] >= PATIENCE_TICKS &&
           is_within(sim.unit_pos[unit], sim.port_walk_point[unit], NEAR_ENOUGH_M);
}

void end_leaving(Simulation& sim, RobotIndex unit) {
    sim.exiting[unit] = false;
    sim.exit_port[unit] = NO_INDEX;
    sim.unit_retry_ticks[unit] = 0;
    sim.unit_retry_reason[unit] = KeptBy::Nothing;
}

} // namespace

std::optional<DVec3> queue_place_point(const Simulation& sim, RobotIndex unit) {
    if (!sim.endpoint[unit].in(sim.port_queues)) return std::nullopt;
    const std::vector<DVec3>& spots = sim.port_queues[sim.endpoint[unit]].spots;
    if (sim.unit_port_slot[unit] >= spots.size()) return std::nullopt;
    return spots[sim.unit_port_slot[unit]];
}

bool stands_in_place(const Simulation& sim, RobotIndex unit, DVec3 place) {
    constexpr f64 JUST_OFF_M = 1.5;
    return stands_at(sim, unit, place) ||
           (sim.unit_port_slot[unit] == 0 && !sim.has_move[unit] && is_within(sim.unit_pos[unit], place, JUST_OFF_M));
}

std::optional<DVec3> wait_place_point(const Simulation& sim, RobotIndex unit) {
    if (!sim.endpoint[unit].in(sim.ports)) return std::nullopt;
    const Port& port = sim.ports[sim.endpoint[unit]];
    const int row = sim.wait_place[unit] / WAIT_COLUMNS;
    const int column = sim.wait_place[unit] % WAIT_COLUMNS;
    return port_point(port, row * WAIT_SPACING_M + port.radius + 8, (column - 3.5) * WAIT_SPACING_M);
}

void wait_for_store_room(Simulation& sim, RobotIndex unit, ServiceEnd reason) {
    clear_port_timer(sim, unit, reason);
    keep(sim, unit, KeptBy::FullStore);
    const std::optional<DVec3> place = wait_place_point(sim, unit);
    if (!place || stands_at(sim, unit, *place))
        stand_still(sim, unit);
    else
        walk_to(sim, unit, port_detour_point(sim, unit, *place));
}

bool port_spot_free(const Simulation& sim, PortIndex port, RobotIndex unit) {
    if (!port.in(sim.ports)) return true;
    const f64 lane_m = sim.ports[port].radius + PORT_FIRST_SPOT_M + 2.5;
    for (u32 other = 0, count = unit_count(sim); other < count; ++other)
        if (sim.exit_port[other] == port && unit != other && sim.exiting[other] && acts_in_world(sim, other) &&
            is_within(sim.unit_pos[other], sim.ports[port].normal, lane_m))
            return false;
    return true;
}

bool dwell_at_port(Simulation& sim, RobotIndex unit) {
    const Port& port = sim.ports[sim.endpoint[unit]];
    u16& ticks = sim.service[unit];
    if (ticks < RAMP_WALK_TICK) sim.unit_trip_tick[unit] = sim.tick;
    // Buildings are set down on small rocks, and one may lie on the ramp.
    const bool gave_up = saturating_sub(sim.tick, sim.unit_trip_tick[unit]) > RAMP_TIMEOUT_TICKS;
    if (has_ramp(port) && ticks >= RAMP_WALK_TICK && !gave_up) {
        const DVec3 sill = port_approach_point(port);
        if (!stands_at(sim, unit, sill)) {
            ticks = RAMP_WALK_TICK;
            walk_to(sim, unit, sill);
            return false;
        }
    }
    stand_still(sim, unit);
    ticks = saturating_add(ticks, 1);
    return ticks >= (has_ramp(port) ? RAMP_STAY_TICKS : LEVEL_STAY_TICKS);
}

void clear_port_timer(Simulation& sim, RobotIndex unit, ServiceEnd reason) {
    if (sim.service[unit] != 0) sim.service_end[unit] = reason;
    sim.service[unit] = 0;
}

void leave_port(Simulation& sim, RobotIndex unit) {
    const PortIndex index = sim.endpoint[unit];
    if (!index.in(sim.ports)) return;
    const Port& port = sim.ports[index];
    sim.port_round_robin[index] = static_cast<u32>((usize{unit} + 1) % unit_count(sim));
    clear_port_timer(sim, unit, ServiceEnd::LeftPort);
    end_port_visit(sim, unit);
    sim.exiting[unit] = true;
    sim.unit_trip_tick[unit] = sim.tick;
    sim.port_walk_point[unit] = exit_point(sim, port);
    if (has_ramp(port) && is_within(sim.unit_pos[unit], port.normal, port.radius)) sim.exit_port[unit] = index;
}

void leave_port_and_wait(Simulation& sim, RobotIndex unit, KeptBy why) {
    leave_port(sim, unit);
    sim.unit_retry_ticks[unit] = RETRY_WAIT_TICKS;
    sim.unit_retry_reason[unit] = why;
}

bool leave_port_step(Simulation& sim, RobotIndex unit, Activity walking) {
    if (!sim.exiting[unit]) return false;
    u16& wait = sim.unit_retry_ticks[unit];
    // The wait runs only at the exit point, which a rock or a crowd can make unreachable.
    const u64 allowed = LEAVE_TIMEOUT_TICKS + (wait != 0 ? RETRY_WAIT_TICKS : 0);
    if (saturating_sub(sim.tick, sim.unit_trip_tick[unit]) > allowed) {
        end_leaving(sim, unit);
        stand_still(sim, unit);
        return true; // its errand is given in the next tick, and without one it would lose its load
    }

    keep(sim, unit, sim.unit_retry_reason[unit], walking);
    const DVec3 target = leave_target(sim, unit);
    if (!stands_at(sim, unit, target) && !is_crowded_off_exit(sim, unit)) {
        walk_to(sim, unit, target);
        return true;
    }
    wait = saturating_sub(wait, 1);
    if (wait == 0) end_leaving(sim, unit);
    stand_still(sim, unit);
    return true;
}

} // namespace vantrel::simulation
