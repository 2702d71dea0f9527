#pragma once

#include "ai_commander/decision.h"

namespace vantrel::ai_commander {

// One attempt, made from the colony around `centre`, to send a founder to a remembered deposit.
// When none is free, the camera goes looking for more.
Order expand(Decision& d, DVec3 centre);

} // namespace vantrel::ai_commander
