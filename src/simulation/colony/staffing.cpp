#include "simulation/colony/staffing.h"

#include "simulation/colony/idle_robots.h"
#include "simulation/gathering/cycle.h"
#include "simulation/gathering/gather.h"
#include "simulation/world/simulation.h"

namespace vantrel::simulation {
namespace {

constexpr u64 REBALANCE_PERIOD_TICKS = 300;
constexpr u64 PLAYER_PARKING_PERIOD_TICKS = 150;
constexpr u64 PLAYER_PARKING_FROM_TICK = 300;

void staff_commanded_side(Simulation& sim, Side side) {
    release_idle_units(sim, side);
    auto_gather(sim, side);
    assign_haulers(sim, side);
    park_idle_units(sim, side, true);
    if (sim.tick % REBALANCE_PERIOD_TICKS == 0) rebalance_colonies(sim, side);
}

} // namespace

void staff_colonies(Simulation& sim) {
    assign_haulers(sim, 0);
    auto_gather(sim, 0);
    if (sim.side1_economy) staff_commanded_side(sim, 1);
    if (sim.ai_commanders[0])
        staff_commanded_side(sim, 0);
    else if (sim.tick >= PLAYER_PARKING_FROM_TICK && sim.tick % PLAYER_PARKING_PERIOD_TICKS == 0)
        park_idle_units(sim, 0, false);
    release_pointless_loads(sim);
}

} // namespace vantrel::simulation
