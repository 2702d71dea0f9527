#include "models/objects.h"
#include "simulation/snapshot/snapshot.h"
#include "support/world.h"

#include <gtest/gtest.h>

namespace vantrel::simulation {
namespace {

using test::at;

TEST(Snapshot, APassengerIsCountedButNotShown) {
    Simulation sim = test::empty_world();
    test::add_robots(sim, 2, at(0, 0));
    sim.unit_aboard[1] = sim.unit_in_hopper_zone[1] = true;
    const SnapshotPtr view = snapshot(sim);
    EXPECT_EQ(view->unit_state, (std::vector{UnitState::Idle, UnitState::Dead}));
    EXPECT_FALSE(view->unit_in_hopper_zone[1]);
    EXPECT_EQ(view->alive[0], 2u);
}

TEST(Snapshot, MarkersLeadFromTheRobotsToWhereTheyWereSent) {
    Simulation sim = test::empty_world();
    sim.match_mode = true;
    test::add_robot(sim, at(0, 0));
    test::add_robot(sim, at(0, 50), 1);
    test::add_robot(sim, at(0, -50));
    apply_command(sim, cmd::Gather{0, {2}, test::add_deposit(sim, at(-100, -50))});
    apply_command(sim, cmd::MatchOrder{0, {0}, at(990, 0)});
    apply_command(sim, cmd::MatchOrder{1, {1}, at(2000, 50)});
    test::run_ticks(sim, 300);

    SimSnapshot view;
    write_snapshot(sim, view);
    write_snapshot(sim, view);
    ASSERT_EQ(view.markers.size(), 3u);
    const DVec3 ends[] = {at(990, 0), at(2000, 50), at(-85, -50)};
    for (u32 k = 0; k < 3; ++k) {
        const auto points = points_of(view, view.markers[k]);
        EXPECT_LT(distance_m(points.front(), sim.unit_pos[k]), 10) << k;
        EXPECT_LT(distance_m(points.back(), ends[k]), 1) << k;
        EXPECT_EQ(view.markers[k].side, sim.unit_side[k]);
    }
    EXPECT_FALSE(view.markers[0].eta_s);
    EXPECT_NEAR(view.markers[1].eta_s.value_or(0), 390, 3);
}

TEST(Snapshot, ShowsTheFirst1500LasersThatReach) {
    Simulation sim = test::empty_world();
    for (u32 unit = 0; unit < 2000; ++unit) {
        test::add_robot(sim, at(unit == 0 ? 14.5 : 14.3, 0));
        sim.unit_state[unit] = UnitState::Fighting;
        sim.unit_auto_target[unit] = 2000;
    }
    test::add_robot(sim, at(0, 0), 1);
    const SnapshotPtr view = snapshot(sim);
    ASSERT_EQ(view->laser_pairs.size(), 1500u);
    EXPECT_EQ(view->laser_pairs.front().shooter, 1);
    EXPECT_EQ(view->laser_pairs.back().shooter, 1500);
}

TEST(Snapshot, BarsShowOnlyOnBuildingsAtWork) {
    Simulation sim = test::empty_world();
    test::add_building(sim, BuildingKind::Reactor, at(0, 0));
    const BuildingIndex workshop = test::add_building(sim, BuildingKind::Fabricator, at(50, 0));
    const BuildingIndex factory = test::add_building(sim, BuildingKind::RoboFactory, at(100, 0));
    sim.sides[0].workshop_regolith[0] = 30;
    sim.sides[0].workshop_progress[0] = 0.25f;
    sim.sides[0].factory_metal = 20;
    sim.buildings[factory].queued = 2;
    sim.buildings[factory].production = 0.5f;

    SnapshotPtr view = snapshot(sim);
    EXPECT_EQ(view->buildings[workshop].fill, 0.25f);
    EXPECT_EQ(view->buildings[factory].fill, 0.5f);
    EXPECT_EQ(view->spawn_queue[0], 2u);

    for (Building& building : sim.buildings) building.enabled = false;
    view = snapshot(sim);
    for (const BuildingView& building : view->buildings) EXPECT_EQ(building.fill, NO_FILL);
    EXPECT_EQ(view->buildings[workshop].stores[FIRST_INPUT], 30);
}

TEST(Snapshot, NoStockIsNegativeAfterAPurchase) {
    Simulation sim = test::empty_world();
    const BuildingSpec& price = objects::spec(*sim.specs, BuildingKind::MainBase);
    sim.sides[0].resources = {.metal = price.metal - 0.0003f, .regolith = price.regolith};
    test::add_robot(sim, at(60, 0));
    apply_command(sim, cmd::PlaceBuilding{0, BuildingKind::MainBase, at(0, 0), tangent_basis(at(0, 0)).first});
    ASSERT_EQ(sim.buildings.size(), 1u);
    EXPECT_EQ(snapshot(sim)->resources[0].metal, 0);
}

TEST(Snapshot, AnnouncesTheNextWave) {
    Simulation sim = test::empty_world();
    EXPECT_EQ(snapshot(sim)->wave_countdown, -1);
    sim.enemy_waves = true;
    const std::tuple<u64, u32, f32> cases[] = {{0, 6, 150}, {4500, 10, 0}, {7200, 14, 150}, {36'030, 40, 149}};
    for (const auto& [tick, size, countdown] : cases) {
        sim.tick = tick;
        EXPECT_EQ(snapshot(sim)->next_wave_size, size) << tick;
        EXPECT_EQ(snapshot(sim)->wave_countdown, countdown) << tick;
    }
}

} // namespace
} // namespace vantrel::simulation
