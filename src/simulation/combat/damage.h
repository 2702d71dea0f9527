#pragma once

namespace vantrel {

struct Simulation;

namespace simulation {

// Applies the hits of this tick all at once, so that who fired first does not matter.
void resolve_damage(Simulation& sim);

} // namespace simulation
} // namespace vantrel
