#pragma once

#include "simulation/logistics/stores.h"

#include <span>

// A workshop is an operational Fabricator. The workshops of a colony share one crew; in a match, all of a side do.
namespace vantrel::simulation {

struct Workshop {
    DVec3 position;
    bool working = false;
    u32 crew = 0; // how many it asks for
    BuildingIndex building;
};

// Replaces the side's workshops. One that stays in place keeps its goods and its crew.
void set_workshops(Simulation& sim, Side side, std::span<const Workshop> workshops);

// Brings the crew to the wanted size, spreads it over the workshops and gives everyone a job.
void workshop_shifts(Simulation& sim, Side side);

// Reviews what each member of the crew is about, and sends those without an errand on the next one.
void give_errands(Simulation& sim, Side side, std::span<const RobotIndex> crew);

// The stock at which a workshop gets regolith again after the side had run out of it.
f32 gate_opens_at(const Simulation& sim, Side side);

// How much of its stock the side lets the workshops have.
f32 regolith_for_workshops(const Simulation& sim, Side side);

// Not while it is full, nor while a load of metal waits in it for which the side has no room. The regolith then stays
// in the stores, where it can be spent.
bool takes_regolith(const FactionState& faction, WorkshopIndex workshop);

// A factory with power and an order has less metal than a robot costs.
bool factory_lacks_metal(const Simulation& sim, Side side);

// A member of the crew has no errand, and there is no regolith to bring or no workshop to bring it to. Until then
// it digs and hauls like anybody.
bool waits_for_regolith(const Simulation& sim, RobotIndex unit, std::vector<ColonyStock>& known);

// The same, while none lies in the stores of its colony, however full all others are. What it digs then goes straight
// to its workshop.
bool lacks_regolith(const Simulation& sim, RobotIndex unit, std::vector<ColonyStock>& known);

void release_staff(Simulation& sim, RobotIndex unit);

// Lets those go who were told to leave after their delivery and have made it.
void release_reserve_staff(Simulation& sim, Side side);

} // namespace vantrel::simulation
