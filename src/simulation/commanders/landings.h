#pragma once

#include "base/vec.h"
#include "vocabulary/indices.h"

namespace vantrel {
struct Simulation;
} // namespace vantrel

// Where the sides begin, and who commands them.
namespace vantrel::simulation {

// A point on one of three rings around the centre with a good deposit nearby; the centre when there is none.
DVec3 find_start_site(const Simulation& sim, DVec3 centre, f64 first_ring_m);

// Gives side 1 one robot some kilometres from `start`, and a commander. Returns where.
DVec3 place_fair_ai_start(Simulation& sim, DVec3 start);

// The same for a side 1 that is commanded from outside the world: nearer, and without a commander.
DVec3 place_side_start(Simulation& sim, DVec3 start);

// Gives the side a commander who goes on from what it has: whoever led it so far is gone.
void replace_commander(Simulation& sim, Side side);

// Moves both sides to a pair of sites near `start` and gives side 0 a commander too.
void pick_aivsai_landings(Simulation& sim, DVec3 start);

} // namespace vantrel::simulation
