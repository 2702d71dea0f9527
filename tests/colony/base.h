#pragma once

#include "base/log.h"
#include "simulation/world/holds.h"
#include "support/world.h"

#include <gtest/gtest.h>

namespace vantrel::test {

// An empty flat world whose log is kept for the test to read.
class ColonyTest : public testing::Test {
protected:
    using enum BuildingKind;

    void apply(const WorldCommand& command) { simulation::apply_command(sim, command); }

    // Facing east.
    void place(BuildingKind kind, DVec3 site, Side side = 0) {
        apply(cmd::PlaceBuilding{side, kind, site, tangent_basis(site).first});
    }

    BuildingIndex add(BuildingKind kind, f64 east_m, f64 north_m, Side side = 0) {
        return add_building(sim, kind, at(east_m, north_m), side);
    }

    // A MainBase with a colony of its own.
    BuildingIndex add_colony(f64 east_m, f64 north_m, Side side = 0) {
        const BuildingIndex base = add(MainBase, east_m, north_m, side);
        sim.buildings[base].colony = ++sim.colony_counter;
        return base;
    }

    u32 count_held(simulation::Holds mask) const {
        u32 count = 0;
        for (u32 unit = 0; unit < simulation::unit_count(sim); ++unit) count += simulation::held_by(sim, unit, mask);
        return count;
    }

    log::Capture lines;
    Simulation sim = empty_world();
    FactionState& player = sim.sides[0];
};

} // namespace vantrel::test
