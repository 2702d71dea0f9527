#pragma once

#include "ai_commander/decision.h"

namespace vantrel::ai_commander {

// What the served colony does now, decided with the camera settled over it.
Order develop_colony(Decision& d);

} // namespace vantrel::ai_commander
