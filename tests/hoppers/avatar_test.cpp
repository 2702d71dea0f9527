#include "models/mesh/port_stubs.h"
#include "models/solids/placed_body.h"
#include "simulation/world/hopper_stance.h"
#include "support/world.h"

#include <gtest/gtest.h>

namespace vantrel::simulation {
namespace {

using namespace test;

// Buildings and hoppers here face east, so their x axis points north.
DVec3 plan(f64 x, f64 z) { return at(z, x); }

DVec2 on_plan(DVec3 place) {
    const auto [east, north] = tangent_basis(at(0, 0));
    return DVec2{dot(place - at(0, 0), north), dot(place - at(0, 0), east)} * PLANET_RADIUS_M;
}

void drive_toward(Simulation& sim, RobotIndex unit, DVec3 target) {
    apply_command(sim, cmd::AvatarCtl{.id = unit, .fwd = 100});
    sim.unit_heading[unit] = tangent_toward(sim.unit_pos[unit], target);
}

TEST(Avatar, WalksAndTurnsByItsInputsUntilReleased) {
    Simulation sim = empty_world();
    const RobotIndex unit = add_robot(sim, at(0, 0));
    drive_toward(sim, unit, at(100, 0));
    run_ticks(sim, 30);
    EXPECT_LT(distance_m(sim.unit_pos[unit], at(5, 0)), 0.01);

    apply_command(sim,
                  cmd::AvatarCtl{.id = unit, .strafe = 1, .turn = PI_F / 2, .pitch = 2}); // faces north, steps right
    run_ticks(sim, 30);
    EXPECT_LT(distance_m(sim.unit_pos[unit], at(10, 0)), 0.01);
    EXPECT_EQ(sim.unit_avatar_pitch[unit], 1.4f);

    apply_command(sim, cmd::AvatarRelease{unit});
    apply_command(sim, cmd::AvatarCtl{.id = 7, .fwd = 1});
    run_ticks(sim, 30);
    EXPECT_LT(distance_m(sim.unit_pos[unit], at(10, 0)), 0.01);
}

TEST(Avatar, HitsOnlyWhatIsInItsSights) {
    const struct {
        DVec3 place;
        Side side;
        bool hit;
    } cases[] = {{at(11, 0), 1, true}, {at(13, 0), 1, false}, {at(10, 2.7), 1, false}, {at(11, 0), 0, false}};
    for (const auto& [place, side, hit] : cases) {
        Simulation sim = empty_world();
        sim.stance_aggressive = {false, false};
        const RobotIndex unit = add_robot(sim, at(0, 0));
        const RobotIndex target = add_robot(sim, place, side);
        drive_toward(sim, unit, at(100, 0));
        apply_command(sim, cmd::AvatarCtl{.id = unit});
        for (int shot = 0; shot < 2; ++shot) { // the second comes before the reload is over
            apply_command(sim, cmd::AvatarFire{unit});
            run_ticks(sim, 1);
        }
        EXPECT_EQ(sim.unit_health[target], hit ? 66 : 100);
        EXPECT_EQ(sim.unit_state[unit], hit ? UnitState::Fighting : UnitState::Idle);
        EXPECT_TRUE(sim.at_war);
    }
}

TEST(Avatar, EntersAndLeavesEveryHallByEachOfItsDoors) {
    for (const BuildingKind kind : BUILDING_KINDS) {
        const auto& hall = mesh::interior_box(*objects::built_in_specs(), kind);
        if (!hall) continue;
        for (const PortStub& door : mesh::port_stubs_for_kind(kind)) {
            SCOPED_TRACE(testing::Message() << name_of(kind) << " door at " << door.x << ", " << door.z);
            Simulation sim = empty_world();
            add_building(sim, kind, at(0, 0));
            const PlacedBody body =
                mesh::building_body(*sim.specs, {kind, at(0, 0), sim.buildings[0].heading}, *sim.terrain);
            const f64 x = door.x * hall->radial_scale;
            const DVec3 outside = plan(x, 25 * mesh::facing(door));
            const RobotIndex unit = add_robot(sim, outside);

            drive_toward(sim, unit, plan(x, 0));
            const f64 hall_end = hall->half_depth * hall->radial_scale;
            EXPECT_TRUE(run_until(sim, 200, [&] { return std::abs(on_plan(sim.unit_pos[unit]).y) < hall_end; }));
            run_ticks(sim, 5); // no fitting throws it out again
            EXPECT_LT(std::abs(on_plan(sim.unit_pos[unit]).y), hall_end);
            EXPECT_NEAR(mesh::deck_height_all({&body, 1}, sim.unit_pos[unit]).value_or(0),
                        hall->floor * hall->vertical_scale + 0.05, 0.1);

            drive_toward(sim, unit, outside);
            EXPECT_TRUE(run_until(sim, 200, [&] { return distance_m(sim.unit_pos[unit], outside) < 2; }));
        }
    }
}

TEST(Avatar, MeetsWallsFromBothSides) {
    for (const BuildingKind kind : BUILDING_KINDS) {
        SCOPED_TRACE(name_of(kind));
        Simulation sim = empty_world();
        add_building(sim, kind, at(0, 0));
        const RobotIndex unit = add_robot(sim, plan(25, 0));
        drive_toward(sim, unit, at(0, 0));
        const Footprint footprint = mesh::part_footprint(*sim.specs, kind).value();
        EXPECT_FALSE(run_until(sim, 300, [&] {
            return distance_m(sim.unit_pos[unit], at(0, 0)) < min(footprint.half_x, footprint.half_z);
        }));

        const auto& hall = mesh::interior_box(*sim.specs, kind);
        if (!hall) continue;
        const f64 z = hall->half_depth * hall->radial_scale - 1;
        sim.unit_pos[unit] = plan(0, z);
        drive_toward(sim, unit, plan(100, z));
        EXPECT_FALSE(run_until(
            sim, 150, [&] { return std::abs(on_plan(sim.unit_pos[unit]).x) > hall->half_width * hall->radial_scale; }));
    }
}

TEST(Avatar, ClimbsIntoAHopperAndIsKeptInItsCabin) {
    for (const bool on_pad : {false, true}) {
        SCOPED_TRACE(on_pad);
        Simulation sim = empty_world();
        if (on_pad)
            add_building(sim, BuildingKind::LandingPad, at(0, 0));
        else
            sim.hoppers.push_back(
                {.pos = at(0, 0), .heading = tangent_basis(at(0, 0)).first, .state = HopperState::LandedWild});
        const RobotIndex unit = add_robot(sim, plan(0, 30));
        apply_command(sim, cmd::AvatarCtl{.id = unit});
        ASSERT_TRUE(run_until(sim, 300, [&] { return sim.hoppers[0].ramp_opened; }));

        drive_toward(sim, unit, plan(0, -100));
        run_ticks(sim, 300);
        EXPECT_TRUE(sim.unit_in_hopper_zone[unit]);
        EXPECT_LT(distance_m(sim.unit_pos[unit], at(0, 0)), 3.5);

        drive_toward(sim, unit, plan(0, 30));
        EXPECT_TRUE(run_until(sim, 300, [&] { return distance_m(sim.unit_pos[unit], plan(0, 30)) < 1; }));
    }
}

} // namespace
} // namespace vantrel::simulation
