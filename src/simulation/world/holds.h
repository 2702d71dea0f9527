#pragma once

#include "base/scalar.h"
#include "simulation/world/sides.h"

// What keeps a robot from being given work. Whoever hands out work is a constant mask over these,
// so that no two of them can take the same robot.
namespace vantrel::simulation {

using Holds = u32;

namespace hold {
inline constexpr Holds Dead = 1 << 0;
inline constexpr Holds Aboard = 1 << 1;
inline constexpr Holds Driven = 1 << 2;
inline constexpr Holds Selected = 1 << 3;
inline constexpr Holds Order = 1 << 4;
inline constexpr Holds Deposit = 1 << 5;
inline constexpr Holds Workshop = 1 << 6;
inline constexpr Holds FuelJob = 1 << 7;
inline constexpr Holds SubstanceJob = 1 << 8;
inline constexpr Holds Site = 1 << 9;
inline constexpr Holds Tow = 1 << 10;
inline constexpr Holds AttackUnit = 1 << 11;
inline constexpr Holds AttackBuilding = 1 << 12;
inline constexpr Holds Guard = 1 << 13;
inline constexpr Holds Load = 1 << 14;
inline constexpr Holds Walking = 1 << 15;
inline constexpr Holds AtPort = 1 << 16;   // in the middle of a hand-over
inline constexpr Holds Leaving = 1 << 17;  // walking out of a port's lane
inline constexpr Holds Resting = 1 << 18;  // gave up a task a short while ago
inline constexpr Holds Boarding = 1 << 19; // was called to a hopper, and is left time to go aboard

inline constexpr Holds Absent = Dead | Aboard | Driven;
inline constexpr Holds FuelChain = FuelJob | SubstanceJob;
inline constexpr Holds Attack = AttackUnit | AttackBuilding;

// "Has this robot work?" Each of these masks leaves out something else.

// Each kind has a step of its own that walks the robot, so a robot holds at most one. Leaves out orders and attacks.
inline constexpr Holds Work = Deposit | Workshop | FuelChain | Site | Tow;
// Work to which a robot finds its own way. A tow crew walks there as if ordered.
inline constexpr Holds WorkButTowing = Work & ~Tow;
// What keeps a colony in metal and buildings. Leaves out towing and the fuel chain.
inline constexpr Holds ColonyWork = WorkButTowing & ~FuelChain;
// Leaves out gatherers, who come to ports as well, builders and tow crews.
inline constexpr Holds Carrier = Workshop | FuelChain;
// Counts orders and attacks, but leaves out towing and the fuel chain.
inline constexpr Holds GivenUpWhenStuck = ColonyWork | Attack | Order;
} // namespace hold

// With a constant mask only the arrays it names are read.
[[gnu::always_inline]] inline bool held_by(const Simulation& sim, usize unit, Holds mask) {
    return (mask & hold::Dead && !is_alive(sim, unit)) || (mask & hold::Deposit && sim.unit_deposit[unit] >= 0) ||
           (mask & hold::Order && sim.unit_group_id[unit] != 0) ||
           (mask & hold::Workshop && sim.unit_workshop_slot[unit] >= 0) ||
           (mask & hold::Walking && sim.has_move[unit]) || (mask & hold::Aboard && sim.unit_aboard[unit]) ||
           (mask & hold::Driven && sim.unit_avatar[unit]) ||
           (mask & hold::Selected && is_kept_by_selection(sim, unit)) ||
           (mask & hold::FuelJob && sim.unit_haul_job[unit] >= 0) ||
           (mask & hold::SubstanceJob && sim.unit_isru_job[unit] != NO_INDEX) ||
           (mask & hold::Site && sim.unit_build_site[unit] >= 0) ||
           (mask & hold::Tow && sim.unit_tow_hopper[unit] >= 0) ||
           (mask & hold::AttackUnit && sim.unit_attack_target[unit] >= 0) ||
           (mask & hold::AttackBuilding && sim.unit_attack_building[unit] >= 0) ||
           (mask & hold::Guard && sim.unit_guard[unit]) || (mask & hold::Load && sim.unit_load[unit] > LOAD_PRESENT) ||
           (mask & hold::AtPort && sim.service[unit] != 0) || (mask & hold::Leaving && sim.exiting[unit]) ||
           (mask & hold::Resting && sim.tick < sim.unit_busy_until[unit]) ||
           (mask & hold::Boarding && sim.recruit_cooldown[unit] != 0);
}

// A robot of the side that nothing in the mask holds.
[[gnu::always_inline]] inline bool is_free(const Simulation& sim, usize unit, Side side, Holds mask) {
    return sim.unit_side[unit] == side && !held_by(sim, unit, mask);
}

// Walks, works or fights.
inline bool is_busy(const Simulation& sim, usize unit) {
    return acts_in_world(sim, unit) &&
           (sim.unit_state[unit] != UnitState::Idle || held_by(sim, unit, hold::Work | hold::Attack | hold::Walking));
}

// A member of a workshop's crew who has nothing to do at the moment.
inline bool is_idle_crew(const Simulation& sim, usize unit) {
    return held_by(sim, unit, hold::Workshop) && sim.unit_dest_kind[unit] == Job::None &&
           !held_by(sim, unit, hold::Load | hold::AtPort | hold::Leaving);
}

// The robot has just been sent to a deposit or a workshop, and is left there for a while.
inline void begin_role(Simulation& sim, usize unit) {
    constexpr u64 HOLD_TICKS = 150;
    sim.gather_hold[unit] = sim.tick + HOLD_TICKS;
    sim.unit_role_changes[unit] = saturating_add(sim.unit_role_changes[unit], 1);
    sim.unit_group_id[unit] = 0;
    sim.recruit_cooldown[unit] = 0;
}

// What each recruiter leaves alone, in the order of the tick, with who asks and where.
namespace recruiter {
using namespace hold;

// Hoppers that are pushed to a pad (hoppers/towing.cpp). Whoever carries or digs may be called, too.
inline constexpr Holds tow_crew = Absent | Site | Tow | Attack;

// Extractors (gathering/haulers.cpp).
inline constexpr Holds hauler = Absent | Work | Order | Attack | Selected | Leaving | Load | Resting | Boarding;
// Has done the walk it was ordered to.
inline constexpr Holds arrived_hauler = (hauler & ~Order) | Walking;
// A workshop's crew with nothing to do also mines and hauls. Being selected does not take it off the shift, so it does
// not keep it from this either: a player's only robot would wait for regolith for as long as it is selected.
inline constexpr Holds crew_hauler = hauler & ~(hold::Workshop | Selected);

// Deposits (gathering/auto_gather.cpp). Side 1 comes to them before its Extractors.
inline constexpr Holds gatherer = Absent | Work | Order | Attack | Selected | Leaving | Walking | Resting;
inline constexpr Holds crew_gatherer = gatherer & ~(hold::Workshop | Selected);

// HQs, beside which the idle stand (colony/staffing.cpp).
inline constexpr Holds parking = Absent | Work | Order | Attack | Selected | Leaving | Walking | Load;
// A commander's colonies that are short of hands (colony/staffing.cpp).
inline constexpr Holds settler = Absent | Work | Order | Attack | Selected | Guard | Leaving | Load;

// The fuel chain (logistics/carriers.cpp and, to count them, logistics/substance_carriers.cpp).
inline constexpr Holds available = Absent | Work | Order | Attack | Selected | Guard | Leaving | Load | Resting;
// The workshop shift (logistics/shift.cpp). Each of its passes adds conditions of its own.
inline constexpr Holds workshop_crew = Absent | hold::Workshop | FuelChain | Site | Tow | Attack | Resting | Boarding;
// A player's empty workshop that calls somebody from afar (logistics/workshop_calls.cpp).
inline constexpr Holds called_to_workshop = Absent | Site | Tow | Attack | AtPort | Leaving | Resting | Boarding;

// Building sites (colony/construction.cpp). A carrier may be made a builder: resetting its task ends its carrying job.
inline constexpr Holds builder = Absent | Site | Tow | Attack | Resting;
} // namespace recruiter

} // namespace vantrel::simulation
