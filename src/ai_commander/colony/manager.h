#pragma once

#include "ai_commander/decision.h"

namespace vantrel::ai_commander {

// The branch that runs the colonies: founds them, serves one at a time and decides when to expand.
Order develop(Decision& d);

// These need a colony to exist.
AiColony& served_colony(AiCommander& ai);
void serve(AiCommander& ai, usize colony);
void serve_next(AiCommander& ai);
const AiColony& nearest_colony(const AiCommander& ai, DVec3 point);

// Old enough to have been built up.
bool is_settled(const AiColony& colony, const AiWorldView& view);
bool has_all(const AiColony& colony, std::initializer_list<BuildingKind> kinds);

// A robot stands near enough to lay the MainBase.
bool is_manned(const Decision& d, DVec3 centre);

// A colony of its own, yet near enough for robots to walk over.
bool are_neighbours(DVec3 centre, DVec3 other_centre);

usize expedition_limit(const AiCommander& ai);

} // namespace vantrel::ai_commander
