#pragma once

#include "simulation/world/simulation.h"

// Who runs a side, and what it means that a game is a match. Rules ask here and not the flags, so that each condition
// reads as a sentence.
namespace vantrel::simulation {

// In a match two machines share the world, and each of them has a `PrivateView` of its own.
inline bool is_shared(const Simulation& sim) { return sim.match_mode; }

// A match ends with a verdict.
inline bool is_judged(const Simulation& sim) { return sim.match_mode; }

// In a match no robot looks for work by itself.
inline bool robots_await_orders(const Simulation& sim) { return sim.match_mode; }

enum class RunBy : u8 { Nobody, Player, Commander, Script };

// A side run from outside counts as a player's if it is side 0, and as a commander's if it is side 1.
inline RunBy run_by(const Simulation& sim, Side side) {
    if (sim.match_mode) return RunBy::Player;
    if (side == 0) return sim.ai_commanders[0] ? RunBy::Commander : RunBy::Player;
    if (sim.side1_economy) return RunBy::Commander;
    return sim.scripted_enemy ? RunBy::Script : RunBy::Nobody;
}

// The robots of other sides hunt and rally by themselves, and their buildings need no hands.
inline bool takes_orders(const Simulation& sim, Side side) {
    const RunBy runner = run_by(sim, side);
    return runner == RunBy::Player || runner == RunBy::Commander;
}

// Whether a robot is left alone because the player has selected it.
inline bool is_kept_by_selection(const Simulation& sim, usize unit) {
    return sim.unit_selected[unit] && !is_shared(sim);
}

} // namespace vantrel::simulation
