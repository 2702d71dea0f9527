#pragma once

#include "scene/ground/stones.h"

// Stones too small for the simulation to know of. They are only there to be seen.
namespace vantrel::scatter {

// On the open ground close to the eye.
void add_pebbles(Stones& stones, u64 seed, const Frame& frame);

// The blocks that have split off a boulder, and the rubble at its foot.
void add_fragments(Stones& stones, const RockInstance& boulder, const Frame& frame);

} // namespace vantrel::scatter
