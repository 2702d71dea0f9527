#pragma once

#include "vocabulary/indices.h"

#include <nlohmann/json_fwd.hpp>
#include <string>

namespace vantrel {

struct SimSnapshot;

// One line: the counts, and the side's stock, buildings and hoppers.
std::string state_json(const SimSnapshot& snapshot, Side side);

// Of a state's "own_buildings": "MainBase+ Reactor-", with a plus for each that is operational.
std::string state_building_summary(const nlohmann::json& buildings);

} // namespace vantrel
