#pragma once

#include "simulation/navigation/flow_field.h"

#include <optional>
#include <vector>

namespace vantrel {

// What the robots of one move order share while any of them walks.
struct MoveGroup {
    u32 id = 0;
    std::vector<DVec3> path; // from the group's centroid to its target
    f64 length = 0;          // of the path, as an angle
    f64 progress = 0;        // of the hindmost walker along the path; never decreases
    std::optional<FlowField> flow;

    VANTREL_FIELDS(id, path, length, progress, flow)
};

} // namespace vantrel
