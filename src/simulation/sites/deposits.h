#pragma once

#include "planet/deposit.h"
#include "vocabulary/codes.h"
#include "vocabulary/indices.h"

#include <optional>
#include <span>
#include <vector>

// The world's list of deposits: those around the area of play, and any that is still worked.
namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

// The full deposits of this world's planet around a point, whether or not they are in its list.
std::vector<Deposit> generate_deposits(const Simulation& sim, DVec3 centre, f64 radius_m);

// Replaces the list. Deposits in use stay in it, and every index is corrected.
void set_deposits(Simulation& sim, std::vector<Deposit> deposits);
void regen_deposits_near(Simulation& sim, DVec3 focus, f64 radius_m);

// The list follows a player's camera, but his colonies dig also where he does not look.
void list_deposits_at_home(Simulation& sim);

// What is left of any deposit of the planet, in the list or not.
f32 amount_now(const Simulation& sim, const Deposit& deposit);

// Lets worked deposits refill.
inline constexpr f32 REFILL_PER_S = 0.8f;
void sync_deposit_amounts(Simulation& sim);

// Of the deposits whose disc holds the point, the one with the nearest centre.
DepositIndex nearest_deposit_under(std::span<const Deposit> deposits, DVec3 point, bool skip_empty);

// The deposit under a point; one that the list lacks is appended.
DepositIndex deposit_at(Simulation& sim, DVec3 point, std::optional<DepositCell> cell);

// Takes as much of the wanted amount as there is, and returns it; nothing from a stale index.
f32 take_from_deposit(Simulation& sim, DepositIndex deposit, f32 wanted);

// An Extractor of either side stands on it, finished or not: nobody digs there by hand.
bool is_under_extractor(const Simulation& sim, const Deposit& deposit);

// The side's working Extractor on a deposit; none when there is none.
BuildingIndex linked_extractor(const Simulation& sim, Side side, DepositIndex deposit);

inline bool is_exhausted(const Deposit& deposit) { return deposit.amount < 1; }

inline LoadKind load_kind_of(const Deposit& deposit) {
    return deposit.kind == DepositKind::Ice ? LoadKind::Water : LoadKind::Regolith;
}

} // namespace vantrel::simulation
