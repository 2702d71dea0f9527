#pragma once

#include "simulation/world/holds.h"
#include "simulation/world/simulation.h"

// Nothing moves along the fuel chain by itself: robots carry every substance and the fuel.
namespace vantrel::simulation {

// A player's robots are neither called nor sent with a load over a longer way. Those he has flown out would walk home.
inline constexpr f64 PLAYERS_REACH_M = 3000;

inline bool keeps_within_reach(const Simulation& sim, Side side) { return run_by(sim, side) == RunBy::Player; }

inline bool is_out_of_reach(const Simulation& sim, Side side, DVec3 from, DVec3 to) {
    return keeps_within_reach(sim, side) && !is_within(from, to, PLAYERS_REACH_M);
}

// Of several sources a carrier goes to the one that is worth most: to a player what a trip brings for each metre of it,
// for a computer's side simply what lies there.
f64 worth_of_trip(const Simulation& sim, Side side, f32 amount, f32 load, DVec3 source, DVec3 target);

// The robots of a side that a dispatcher can send. They are listed when it first asks in a tick, since most often it
// needs nobody.
class IdleRobots {
public:
    void forget() { listed_ = false; }

    // The nearest to the source of the goods, among those within reach of the place that needs them.
    RobotIndex take_nearest(const Simulation& sim, Side side, DVec3 source, DVec3 place);

private:
    std::vector<RobotIndex> robots_;
    bool listed_ = false;
};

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

// What the side's buildings lack and another within their reach can spare.
void list_substance_requests(const Simulation& sim, Side side, std::vector<SubstanceRequest>& requests);

} // namespace vantrel::simulation
