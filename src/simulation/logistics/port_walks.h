#pragma once

#include "simulation/world/simulation.h"

// How carriers and gatherers alike come to a port, stay there and leave it.
namespace vantrel::simulation {

inline void stand_still(Simulation& sim, RobotIndex unit) {
    sim.has_move[unit] = false;
    sim.unit_goal[unit] = sim.unit_pos[unit];
}

inline void walk_to(Simulation& sim, RobotIndex unit, DVec3 goal) {
    sim.has_move[unit] = true;
    sim.unit_goal[unit] = goal;
    sim.unit_attack_target[unit] = NO_INDEX;
}

inline bool stands_at(const Simulation& sim, RobotIndex unit, DVec3 point) {
    return chord_squared(sim.unit_pos[unit], point) <= ARRIVE_DIST_SQ;
}

// The robot's place in the queue of its port.
std::optional<DVec3> queue_place_point(const Simulation& sim, RobotIndex unit);

// Between a wall and a boulder steering can keep a robot just off the head of the queue. Once stopped, it is there.
bool stands_in_place(const Simulation& sim, RobotIndex unit, DVec3 place);

// Its place among those who wait behind the port of a full store.
std::optional<DVec3> wait_place_point(const Simulation& sim, RobotIndex unit);

// The next waypoint around the building to the robot's port; the goal itself once it is in front.
DVec3 port_detour_point(Simulation& sim, RobotIndex unit, DVec3 goal);

void end_port_detour(Simulation& sim, RobotIndex unit);

// One tick of a robot with `port_hold` set.
void wait_for_store_room(Simulation& sim, RobotIndex unit, ServiceEnd reason);

// False while the robot served before is still in the port's lane.
bool port_spot_free(const Simulation& sim, PortIndex port, RobotIndex unit);

// One tick of the stay at the robot's port, the walk up its ramp included; true when the goods
// change hands.
bool dwell_at_port(Simulation& sim, RobotIndex unit);

void clear_port_timer(Simulation& sim, RobotIndex unit, ServiceEnd reason);

// Starts the walk out of the port's lane.
void leave_port(Simulation& sim, RobotIndex unit);

// The same after a visit in vain: the robot then stands beside the port for a while and shows why.
void leave_port_and_wait(Simulation& sim, RobotIndex unit, KeptBy why);

// One tick of that walk; false when the robot is not on it.
bool leave_port_step(Simulation& sim, RobotIndex unit, Activity walking);

} // namespace vantrel::simulation
