#pragma once

#include "ai_commander/decision.h"

namespace vantrel::ai_commander {

// One attempt, made from the colony around `centre`, to send a founder to a remembered deposit.
// When none is free, the camera goes looking for more.
Order expand(Decision& d, DVec3 centre);

// An attempt to expand has lately found no site.
bool prospecting_due(const Decision& d);

// Sends the camera beyond the edge of the colony network.
Order start_probe(Decision& d);

// Once the camera has settled there, turns back to expansion if any deposit is now free.
Order probe(Decision& d);

} // namespace vantrel::ai_commander
