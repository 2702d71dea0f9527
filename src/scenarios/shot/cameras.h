#pragma once

#include "scenarios/shot/stage.h"

namespace vantrel::shot {

// QORV_ALT=metres, QORV_FOCUS=longitude,latitude and QORV_PAN=east,north.
void place_camera(Stage& stage);

// QORV_DEPDBG: over the nearest deposit, or the nearest of QORV_DEPKIND=ore|ice|regolith.
void look_at_deposit(Stage& stage);

// QORV_SKYCAM=bearing,pitch: standing on the ground at the focus.
void look_at_sky(Stage& stage);

} // namespace vantrel::shot
