#pragma once

#include "scenarios/shot/stage.h"

namespace vantrel::shot {

// Plays what these switches ask for, steps the world QORV_PRESTEPS ticks and points the camera:
//   QORV_ROBODEMO=[cliff-]top|front|rear|high|stand|walk   one robot from close by
//   QORV_LEGS, QORV_TEST                                   the player's robots on the march
//   QORV_LASERDEMO                                         an attack, up to its first beam
void play_robot_scenes(Stage& stage);

} // namespace vantrel::shot
