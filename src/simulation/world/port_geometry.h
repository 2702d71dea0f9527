#pragma once

#include "simulation/world/building.h"
#include "simulation/world/port.h"

namespace vantrel::simulation {

// Metres beyond the building's radius.
inline constexpr f64 PORT_ENTRANCE_M = 2.2;
inline constexpr f64 PORT_FIRST_SPOT_M = 5.0;

// Out of the building: forward at a load port, backward at an unload port.
inline DVec3 port_facing(const Port& port) { return port.unload ? -port.forward : port.forward; }

inline DVec3 port_side_axis(const Port& port) {
    const DVec3 facing = port_facing(port);
    return normalize_or(cross(port.normal, facing), facing);
}

// One of a Warehouse's slots, which lie side by side in narrow lanes.
inline bool is_narrow_slot(const Port& port) { return std::abs(port.offset) > 0.1; }

inline bool has_ramp(const Port& port) { return port.ramp_length > 0; }

// Metres along the facing from the building's centre, and across from the middle of the slot.
DVec3 port_point(const Port& port, f64 along_m, f64 across_m);

DVec3 port_entrance_point(const Port& port);

// Where the goods change hands.
DVec3 port_approach_point(const Port& port);

f64 ramp_length_of(const BuildingFrame& frame);

bool in_port_lane(const Port& port, DVec3 position, f64 margin_m);

} // namespace vantrel::simulation
