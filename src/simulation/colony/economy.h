#pragma once

#include "vocabulary/indices.h"

// What buildings do by themselves in every tick.
namespace vantrel {
struct SideDerived;
struct Simulation;
} // namespace vantrel

namespace vantrel::simulation {

// 1 without spare energy, rising to 1.5 when as much is spare as is used.
f32 production_multiplier(const SideDerived& rates);

// Spreads what was spent or granted over the MainBases and Warehouses, and cuts a stock down to
// what they can hold.
void sync_stores(Simulation& sim);

// Energy, income, the caps on the stocks, and the workshops' smelting.
void run_side_economies(Simulation& sim, f32 dt);

void run_extractors(Simulation& sim, f32 dt);

// None into a full container, and from a deposit that is used up only what grows back.
f32 mined_per_s(const Simulation& sim, BuildingIndex extractor);

} // namespace vantrel::simulation
