#pragma once

#include "ai_commander/decision.h"

namespace vantrel::ai_commander {

inline constexpr f64 NEAREST_GOAL_M = 48;
inline constexpr f64 FARTHEST_GOAL_M = 62;

// Where the centre of a colony on that deposit will be. Takes two draws.
DVec3 expedition_goal(AiCommander& ai, DVec3 deposit_centre);

// Up to two robots that the colony around `centre` can spare, the better first.
Crew expedition_crew(const Decision& d, DVec3 centre);

// Founds a colony for each expedition that has arrived and drops those that never will.
void settle_expeditions(Decision& d);

// Now and then looks at the goal of the oldest expedition, so that its arrival is seen.
Order visit_oldest_expedition(Decision& d);

// Looks at the expedition's goal that is nearest to `centre`.
Order watch_expedition(Decision& d, DVec3 centre);

} // namespace vantrel::ai_commander
