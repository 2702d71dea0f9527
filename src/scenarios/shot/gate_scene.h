#pragma once

#include "scenarios/shot/stage.h"

namespace vantrel::shot {

// QORV_GATEFP=slot looks at the player's robot that is nearest to a building of that save.
//   QORV_GATEKIND=hq|factory|workshop  in place of the Warehouse
//   QORV_GATEINSIDE, QORV_GATEONRAMP   puts the robot so many metres behind the first door, or before it
//   QORV_GATEEYE, QORV_GATESIDE        the camera's height, and how far aside it stands outdoors
void look_at_gate(Stage& stage);

} // namespace vantrel::shot
