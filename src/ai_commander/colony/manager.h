#pragma once

#include "ai_commander/decision.h"

namespace vantrel::ai_commander {

// The branch that runs the colonies: founds them, serves one at a time and decides when to expand.
Order develop(Decision& d);

// Call these only while the commander has at least one colony.
AiColony& served_colony(AiCommander& ai);
void serve(AiCommander& ai, usize colony);
void serve_next(AiCommander& ai);
const AiColony& nearest_colony(const AiCommander& ai, DVec3 point);

// Old enough to have been built up.
bool is_settled(const AiColony& colony, const AiWorldView& view);
bool has_all(const AiColony& colony, std::initializer_list<BuildingKind> kinds);

// A robot stands near enough to lay the MainBase.
bool is_manned(const Decision& d, DVec3 centre);

// Far enough away to be a separate colony, yet near enough for robots to walk over.
bool are_neighbours(DVec3 centre, DVec3 other_centre);

usize expedition_limit(const AiCommander& ai);

// For a commander without a colony: searches around its home from high up, and walks the nearest
// robot to the best deposit it sees.
Order found_first_colony(Decision& d);

// What the served colony does now, decided with the camera settled over it.
Order develop_colony(Decision& d);

} // namespace vantrel::ai_commander
