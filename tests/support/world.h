#pragma once

#include "simulation/commands/apply.h"
#include "simulation/world/simulation.h"

#include <functional>

// Small worlds for tests and benchmarks. Places are metres east and north of the default start point.
namespace vantrel::test {

DVec3 at(f64 east_m, f64 north_m);

// Flat ground without robots, rocks, deposits or an opponent.
Simulation empty_world();

// It stands still.
RobotIndex add_robot(Simulation& sim, DVec3 place, Side side = 0);

// On a spiral, 3.2 m apart.
std::vector<RobotIndex> add_robots(Simulation& sim, u32 count, DVec3 centre, Side side = 0);

// Operational, free of charge and facing east, wherever it is put.
BuildingIndex add_building(Simulation& sim, BuildingKind kind, DVec3 place, Side side = 0);

DepositIndex add_deposit(Simulation& sim, DVec3 place, DepositKind kind = DepositKind::Regolith, f32 amount = 500);

void run_ticks(Simulation& sim, u64 ticks);

// Steps until the condition holds; false when `most_ticks` were not enough.
[[nodiscard]] bool run_until(Simulation& sim, u64 most_ticks, const std::function<bool()>& done);

} // namespace vantrel::test
