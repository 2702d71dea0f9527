#pragma once

#include "ai_commander/decision.h"

namespace vantrel::ai_commander {

// A commander without a colony has first to find one.
bool strike_due(const Decision& d);

// Only when it is due: collects a group, flies the camera over the enemy and attacks the first thing in sight.
Order strike(Decision& d);

// At war: half of a colony's free robots advance toward the nearest enemy it remembers; when it
// remembers none, all of them stand guard.
Order strike_or_guard(Decision& d, DVec3 centre);

} // namespace vantrel::ai_commander
