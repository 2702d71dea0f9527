#pragma once

namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

// One tick of all carrier work: who carries what, which port each robot goes to, and the hand-overs.
void update_logistics(Simulation& sim);

} // namespace vantrel::simulation
