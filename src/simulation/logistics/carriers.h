#pragma once

#include "simulation/world/holds.h"

// Nothing moves along the fuel chain by itself: robots carry every substance and the fuel.
namespace vantrel::simulation {

inline bool unit_available(const Simulation& sim, usize unit) { return !held_by(sim, unit, recruiter::available); }

RobotIndex nearest_available_unit(const Simulation& sim, Side side, DVec3 point);

// From the FuelPlants to the pads.
void dispatch_fuel_carriers(Simulation& sim, Side side);

// Between the buildings that lead up to the fuel.
void dispatch_substance_carriers(Simulation& sim, Side side);

} // namespace vantrel::simulation
