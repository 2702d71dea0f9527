#pragma once

#include "ai_commander/decision.h"

namespace vantrel::ai_commander {

// Still at peace, and grown enough to think of ending it.
bool ready_for_war(const Decision& d);

// Where an enemy building, or failing that an enemy robot, was seen last.
std::optional<DVec3> scout_target(const AiMemory& memory, Side side);

bool scouting_due(const Decision& d);

// Sends the camera to look at the enemy. Only when scouting is due.
Order start_survey(Decision& d);

// Once the camera has settled there, weighs the two sides; two good assessments mean war.
Order survey(Decision& d);

struct WarStrengths {
    f32 own = 0;
    f32 enemy = 0;
};

// What is remembered of each side, counting for less the longer ago it was seen.
WarStrengths war_strengths(const AiMemory& memory, const AiWorldView& view);

// No strike is due while the commander has no colony.
bool strike_due(const Decision& d);

// Only when it is due: collects a group, flies the camera over the enemy and attacks the first thing in sight.
Order strike(Decision& d);

// At war: half of a colony's free robots advance toward the nearest enemy it remembers; when it
// remembers none, all of them stand guard.
Order strike_or_guard(Decision& d, DVec3 centre);

} // namespace vantrel::ai_commander
