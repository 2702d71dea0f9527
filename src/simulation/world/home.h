#pragma once

#include "simulation/world/buildings.h"

namespace vantrel {
struct Simulation;
}

// Where a player's robots may be given work. A computer's roam, and in a match they wait for orders. Only when nobody
// serves any workshop does an empty one call somebody from afar (`logistics/workshop_calls.h`).
namespace vantrel::simulation {

// HQs of a player that stand this near to one another are one colony, and his robots are at home this near to them.
inline constexpr f64 HOME_RANGE_M = 1000;

// Who stands this near to an HQ belongs there.
inline constexpr f64 BESIDE_HQ_M = 300;

bool keeps_home(const Simulation& sim, Side side);

inline constexpr f64 PARKED_WITHIN_M = 12;

// Where a player's robot that has nothing to do waits beside its HQ.
DVec3 parking_spot_at_home(const Simulation& sim, DVec3 hq, u32 unit);

// Whether it stands near an HQ of its colony or, as a workshop's hand, near that. Who belongs to no colony is at home
// wherever it stands.
bool is_at_home(const Simulation& sim, std::span<const HqSite> hqs, RobotIndex unit);

// Whether the robot is near enough to be given work at the place: one who is at home if that lies within HOME_RANGE_M,
// one whom the player has sent somewhere only if it is close by. For sides that keep no home the given range decides.
bool is_at_hand(const Simulation& sim, std::span<const HqSite> hqs, RobotIndex unit, DVec3 place, f64 otherwise_m);

// Whether a player has sent the robot to another place, where it is to stay while anybody else can come.
bool is_sent_elsewhere(const Simulation& sim, RobotIndex unit, DVec3 place);

// The player's robot is to stay at the place, as if he had sent it there. Beside an HQ it goes to work instead.
void post_at(Simulation& sim, RobotIndex unit, DVec3 place);

// For a player's robot whose attack or walk has ended: it stays where it is.
void hold_ground(Simulation& sim, RobotIndex unit);

// Of the order that the robot shares with others; 0 for none, and for who only keeps his post.
GroupId order_number(const Simulation& sim, RobotIndex unit);

} // namespace vantrel::simulation
