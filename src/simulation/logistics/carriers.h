#pragma once

#include "simulation/world/holds.h"
#include "simulation/world/simulation.h"

// Nothing moves along the fuel chain by itself: robots carry every substance and the fuel.
namespace vantrel::simulation {

// A player's robots are neither called nor sent with a load over a longer way. Those he has flown out would walk home.
inline constexpr f64 PLAYERS_REACH_M = 3000;

inline bool is_out_of_reach(const Simulation& sim, Side side, DVec3 from, DVec3 to) {
    return run_by(sim, side) == RunBy::Player && !is_within(from, to, PLAYERS_REACH_M);
}

inline bool unit_available(const Simulation& sim, usize unit) { return !held_by(sim, unit, recruiter::available); }

RobotIndex nearest_available_unit(const Simulation& sim, Side side, DVec3 point);

// From the FuelPlants to the pads.
void dispatch_fuel_carriers(Simulation& sim, Side side);

// Between the buildings that lead up to the fuel.
void dispatch_substance_carriers(Simulation& sim, Side side);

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
