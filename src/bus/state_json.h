#pragma once

#include "vocabulary/indices.h"

#include <string>

namespace vantrel {

struct SimSnapshot;

// One line: the counts, and the side's stock, buildings and hoppers.
std::string state_json(const SimSnapshot& snapshot, Side side);

} // namespace vantrel
