#pragma once

#include "bus/query.h"

namespace vantrel {

// The collision parts of the robot, the hopper or a kind of building, posed as the query asks.
std::string shapes_reply_json(const query::ViewerShapes& asked);

} // namespace vantrel
