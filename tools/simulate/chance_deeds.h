#pragma once

#include "chance_player.h"

// All that the player by chance can do. What the number means, each says by its name.
namespace vantrel::deeds {

Progress build(ChancePlayer& player, Replay& replay, u32 kind);
Progress build_if_he_can_pay(ChancePlayer& player, Replay& replay, u32 kind);
Progress save_up(ChancePlayer& player, Replay& replay, u32 kind);
Progress demolish(ChancePlayer& player, Replay& replay, u32);
Progress build_anew(ChancePlayer& player, Replay& replay, u32);

Progress switch_workshops(ChancePlayer& player, Replay& replay, u32 on);
Progress change_crews(ChancePlayer& player, Replay& replay, u32);

Progress order_robots(ChancePlayer& player, Replay& replay, u32 count);
Progress have_robots(ChancePlayer& player, Replay& replay, u32 count);
Progress box(ChancePlayer& player, Replay& replay, u32 count);
Progress box_one_or_many(ChancePlayer& player, Replay& replay, u32);
Progress let_go(ChancePlayer& player, Replay& replay, u32);
Progress walk(ChancePlayer& player, Replay& replay, u32);
Progress mine(ChancePlayer& player, Replay& replay, u32 reach_m);

// These choose his spot.
Progress look_around(ChancePlayer& player, Replay& replay, u32 reach_m);
Progress look_anywhere(ChancePlayer& player, Replay& replay, u32);
Progress look_after_home(ChancePlayer& player, Replay& replay, u32);
Progress look_for_deposit(ChancePlayer& player, Replay& replay, u32 reach_m);
Progress look_beside_hopper(ChancePlayer& player, Replay& replay, u32 reach_m);

Progress wait_for_hopper(ChancePlayer& player, Replay& replay, u32);
Progress wait_for_fuel(ChancePlayer& player, Replay& replay, u32 range_m);
Progress board(ChancePlayer& player, Replay& replay, u32);
Progress fly(ChancePlayer& player, Replay& replay, u32);
Progress unload(ChancePlayer& player, Replay& replay, u32);

Progress land(ChancePlayer& player, Replay& replay, u32);
Progress pause(ChancePlayer& player, Replay& replay, u32 minutes);

// No deed, for it comes in between.
void save_and_load(ChancePlayer& player, Replay& replay);

// Whether his robots are near enough to build in the zone of an HQ there.
bool somebody_comes_to(const Simulation& sim, DVec3 place);

} // namespace vantrel::deeds
