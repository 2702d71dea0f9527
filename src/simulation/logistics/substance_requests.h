#pragma once

#include "simulation/world/simulation.h"

namespace vantrel::simulation {

struct SubstanceRequest {
    BuildingIndex target;
    BuildingIndex source; // or WATER_STOCK
    Substance substance = Substance::None;
    f32 fill = 0; // of the target's buffer, 0 to 1
};

// What the source of a request or of a carrier holds of the substance.
f32 substance_at(const Simulation& sim, Side side, BuildingIndex source, Substance substance);

// What the side's buildings lack and another can spare.
void list_substance_requests(const Simulation& sim, Side side, std::vector<SubstanceRequest>& requests);

} // namespace vantrel::simulation
