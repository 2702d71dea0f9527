#pragma once

#include "scenarios/shot/stage.h"

namespace vantrel::shot {

// QORV_ROBODEMO: the only robot of the world, on a slope or at a cliff.
struct RobotDemo {
    std::string value; // of the switch
    RobotIndex robot;
    f64 foot_span_m = 0;
};

std::optional<RobotDemo> begin_robot_demo(Stage& stage);
void look_at_robot(Stage& stage, const RobotDemo& demo);

} // namespace vantrel::shot
