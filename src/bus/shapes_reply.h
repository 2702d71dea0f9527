#pragma once

#include "bus/query.h"
#include "models/collision_part.h"

namespace vantrel {

// What a developer may call them.
constexpr bool names_the_robot(std::string_view word) { return word == "unit" || word == "robot" || word == "vantrel"; }
constexpr bool names_the_hopper(std::string_view word) {
    return word == "ship" || word == "hopper" || word == "rocket";
}

// The collision parts of the robot, the hopper or a kind of building, posed as the query asks. An open stand poses
// the robot and the hopper in its place.
std::string shapes_reply_json(const query::ViewerShapes& asked, const std::optional<BodyPhases>& on_stand = {});

} // namespace vantrel
