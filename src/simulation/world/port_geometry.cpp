#include "simulation/world/port_geometry.h"

namespace vantrel::simulation {

DVec3 port_point(const Port& port, f64 along_m, f64 across_m) {
    return offset_on_sphere(port.normal, port_facing(port), port_side_axis(port), angle_of_metres(along_m),
                            angle_of_metres(port.offset + across_m));
}

DVec3 port_entrance_point(const Port& port) { return port_point(port, port.radius + PORT_ENTRANCE_M, 0); }

DVec3 port_approach_point(const Port& port) {
    return port_point(port, port.radius + PORT_ENTRANCE_M - port.ramp_length, 0);
}

f64 ramp_length_of(const BuildingFrame& frame) {
    const f64 least_inset = frame.radius > 12 ? min(0.45 * frame.radius, 3.6) : 2.2;
    return max(0.0, frame.radius + PORT_ENTRANCE_M - max(frame.clearance, least_inset));
}

bool in_port_lane(const Port& port, DVec3 position, f64 margin_m) {
    const f64 reach_m = margin_m + port.radius;
    // The chord is never longer than the arc, and settles the many robots that are far away.
    if (!has_ramp(port) || chord_squared(port.normal, position) > square(angle_of_metres(reach_m))) return false;

    const DVec3 facing = port_facing(port);
    const DVec3 side = normalize_or_zero(cross(port.normal, facing));
    const f64 distance = distance_m(port.normal, position);
    if (length_squared(side) < 1e-18 || distance > reach_m) return false;

    const DVec3 direction = tangent_toward(port.normal, position);
    const f64 half_width = is_narrow_slot(port) ? 1.8 : port.radius + 2;
    return std::abs(dot(direction, side) * distance - port.offset) < half_width &&
           dot(direction, facing) * distance > -0.5;
}

} // namespace vantrel::simulation
