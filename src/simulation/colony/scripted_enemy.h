#pragma once

#include "base/types.h"
#include "vocabulary/world_commands.h"

// The opponent that needs no economy: its base grows by the clock, and its robots come in waves.
namespace vantrel {
struct Simulation;
}

namespace vantrel::simulation {

// Of every cycle the robots gather at their base for the first part and attack for the rest.
inline constexpr u64 WAVE_CYCLE_TICKS = 7200;
inline constexpr u64 WAVE_ATTACK_FROM_TICK = 4500;

// How many robots the enemy keeps alive: four more every two minutes.
constexpr u32 wave_ceiling(u64 tick) {
    const u64 grown = 6 + 4 * (tick / 3600);
    return grown < 40 ? static_cast<u32>(grown) : 40;
}

// Founds its sites when their time has come, and starts the war once its factory works.
void grow_enemy_base(Simulation& sim);

void run_enemy_waves(Simulation& sim);

void execute(Simulation& sim, const cmd::SetEnemyAi& command);

} // namespace vantrel::simulation
