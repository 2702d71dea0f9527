#pragma once

#include "models/collision.h"
#include "models/mesh/port_stubs.h"
#include "models/solids/robot_parts.h"

#include <string_view>

// The lane before a door, as the watches measure robots against it. `scale` is the building's radial one.
namespace vantrel::scenario {

// In metres from the middle of a door's threshold.
struct LanePoint {
    f64 out = 0, across = 0;
};

inline LanePoint lane_point(const BodyFrame& pose, f64 scale, const PortStub& door, DVec3 ground_point) {
    const DVec3 offset = ground_point - pose.origin;
    return {(dot(offset, pose.forward) - door.z * scale) * mesh::facing(door),
            dot(offset, pose.right) - door.x * scale};
}

inline bool is_on_lane(LanePoint point, f64 half_width_m) {
    return point.out >= -1 && point.out < 8 && std::abs(point.across) <= half_width_m;
}

// How far from the axis of a Warehouse's lane a robot meets the curb.
struct Curb {
    explicit Curb(f64 scale)
        : stands_on_m(1.05 * scale - mesh::robot_scale_and_reach().scale),
          brushes_m(1.05 * scale - mesh::robot_scale_and_reach().reach) {}

    std::string_view contact(f64 across_m) const {
        if (across_m > stands_on_m) return "лапа ВСТАЁТ НА БОРДЮР (корпус приподнимается)";
        return across_m > brushes_m ? "край лапы задевает бордюр, точка опоры — нет" : "до бордюра не достаёт";
    }

    f64 stands_on_m, brushes_m;
};

} // namespace vantrel::scenario
