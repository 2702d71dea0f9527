#pragma once

#include "ai_commander/decision.h"

namespace vantrel::ai_commander {

// For a commander without a colony: searches around its home from high up, and walks the nearest
// robot to the best deposit it sees.
Order found_first_colony(Decision& d);

} // namespace vantrel::ai_commander
