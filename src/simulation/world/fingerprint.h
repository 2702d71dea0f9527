#pragma once

#include "base/types.h"

#include <string>

namespace vantrel {
struct Simulation;
}

// Both cover every field on which two machines must agree.
namespace vantrel::simulation {

u64 world_hash(const Simulation& sim);

// One line per value, such as "buildings[2].normal = 0.3 0.2 0.9": compare two of them to see where worlds part.
std::string dump_world(const Simulation& sim);

} // namespace vantrel::simulation
