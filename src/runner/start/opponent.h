#pragma once

#include "runner/start/world_start.h"

namespace vantrel::simulation {

inline constexpr std::string_view START_LOG = "qorv";

// The last step of a start with one robot: gives side 1 its beginning.
void place_opponent(StartedWorld& world, const WorldSetup& setup);

} // namespace vantrel::simulation
