#include "models/objects.h"
#include "models/port_zones.h"
#include "simulation/colony/registry.h"
#include "simulation/logistics/port_activity.h"
#include "simulation/logistics/port_queues.h"
#include "simulation/logistics/port_walks.h"
#include "simulation/logistics/ports.h"
#include "support/world.h"

#include <gtest/gtest.h>

namespace vantrel::test {
namespace {

using namespace simulation;
using enum BuildingKind;

// Metres east and north of a centre.
DVec2 seen_from(DVec3 centre, DVec3 point) {
    const auto [east, north] = tangent_basis(centre);
    return DVec2{dot(point - centre, east), dot(point - centre, north)} * PLANET_RADIUS_M;
}

struct WarehouseYard : testing::Test {
    Simulation sim = empty_world();
    BuildingIndex base = add_building(sim, MainBase, at(0, 100));
    BuildingIndex warehouse = add_building(sim, Warehouse, at(0, 0));
    static constexpr u32 FIRST = 2; // of the Warehouse's ports

    RobotIndex visitor(DVec3 place, PortIndex port) {
        const RobotIndex unit = add_robot(sim, place);
        sim.endpoint[unit] = port;
        return unit;
    }
    BuildingPortFlags doors() {
        std::vector<BuildingPortFlags> flags;
        port_activity(sim, flags);
        return flags[warehouse];
    }
};

TEST_F(WarehouseYard, HasFourSlotsOnEitherFaceAndEachLiesAtADoor) {
    ASSERT_EQ(sim.port_ranges[0].stores_end, FIRST + 8);
    const f64 offsets[] = {-6.3, -2.1, 2.1, 6.3};
    const f64 scale = objects::model_scale(*sim.specs, Warehouse).radial;
    for (u32 slot = 0; slot < 8; ++slot) {
        const Port& port = sim.ports[FIRST + slot];
        const f64 sign = slot < 4 ? 1 : -1;
        const DVec3 sill = port_approach_point(port);
        EXPECT_EQ(port.unload, slot >= 4);
        EXPECT_EQ(port.building, warehouse);
        EXPECT_EQ(store_of_port(sim, 0, FIRST + slot), 1);
        EXPECT_NEAR(seen_from(port.normal, sill).x, sign * 3.9 * scale, 1e-3);
        EXPECT_NEAR(seen_from(port.normal, sill).y, sign * offsets[slot % 4], 1e-3);
        EXPECT_EQ(mesh::port_zone_mask(Warehouse, port.normal, port.forward, scale, {&sill, 1}),
                  1u << (slot < 4 ? slot : 11 - slot));
    }
    EXPECT_FALSE(store_of_port(sim, 0, FIRST + 8));
    EXPECT_FALSE(store_of_port(sim, 0, NO_INDEX));
}

TEST_F(WarehouseYard, LanesAreNarrowAndEndAtTheCentreLine) {
    const Port& port = sim.ports[FIRST + 2];
    const struct {
        f64 along, across;
        bool inside;
    } cases[] = {{8, 0, true}, {8, 1.7, true}, {8, -1.9, false}, {-0.4, 0, true}, {-0.6, 0, false}, {11.6, 0, false}};
    for (const auto [along, across, inside] : cases)
        EXPECT_EQ(in_port_lane(port, port_point(port, along, across), 0.5), inside) << along << " " << across;
}

TEST_F(WarehouseYard, DoorsFollowTheirOwnVisitor) {
    const Port& port = sim.ports[FIRST + 2];
    const RobotIndex unit = visitor(port_point(port, -13, 0), FIRST + 2);
    EXPECT_EQ(doors(), BuildingPortFlags{});

    sim.unit_pos[unit] = port_entrance_point(port);
    sim.service[unit] = 15;
    EXPECT_EQ(doors(), (BuildingPortFlags{.port_load_active = true, .load_stub_mask = 0b100}));
    sim.service[unit] = 16;
    EXPECT_TRUE(doors().port_load_transfer_active);

    visitor(port_entrance_point(sim.ports[FIRST + 4]), FIRST + 4);
    EXPECT_EQ(doors().unload_stub_mask, 0b1000);
    sim.buildings[warehouse].powered = false;
    EXPECT_EQ(doors(), BuildingPortFlags{});
}

TEST_F(WarehouseYard, RobotsKeepTheirPortWhenTheListShifts) {
    const RobotIndex stays = visitor(at(20, 0), FIRST + 5);
    const RobotIndex loses = visitor(at(20, 100), 1);
    sim.service[stays] = sim.service[loses] = 7;
    add_building(sim, Reactor, at(100, 0));
    remove_building(sim, base);
    rebuild_buildings(sim);

    EXPECT_EQ(sim.endpoint[stays], 5);
    EXPECT_EQ(sim.service[stays], 7);
    EXPECT_FALSE(sim.endpoint[loses]);
    EXPECT_EQ(sim.service[loses], 0);
}

TEST_F(WarehouseYard, QueueBendsAroundANeighbourAndKeepsItsSpots) {
    const BuildingIndex reactor = add_building(sim, Reactor, at(35, 100));
    sim.port_waiting[0] = 3;
    lay_out_queues(sim);
    const std::vector<DVec3> first_three = sim.port_queues[0].spots;
    EXPECT_LT(distance_m(first_three[0], at(14, 100)), 0.01);

    sim.port_waiting[0] = 12;
    lay_out_queues(sim);
    const std::vector<DVec3>& spots = sim.port_queues[0].spots;
    ASSERT_EQ(spots.size(), 12u);
    EXPECT_TRUE(std::equal(first_three.begin(), first_three.end(), spots.begin()));
    for (usize i = 1; i < spots.size(); ++i) {
        EXPECT_NEAR(distance_m(spots[i - 1], spots[i]), 3, 0.01);
        EXPECT_GE(distance_m(spots[i], sim.buildings[reactor].normal), 9.5);
    }
}

TEST_F(WarehouseYard, AQueueMakesWayForAHopperAndComesBackToItsDoor) {
    sim.hoppers.push_back({.pos = at(60, 100), .state = HopperState::LandedWild});
    sim.port_waiting[0] = 1;
    for (const auto& [east_m, is_in_the_way] : {std::pair{60, false}, {16, true}, {60, false}}) {
        sim.hoppers[0].pos = at(east_m, 100);
        refresh_surroundings(sim, sim.hoppers[0].pos);
        lay_out_queues(sim);
        EXPECT_EQ(distance_m(sim.port_queues[0].spots.front(), at(14, 100)) > 1, is_in_the_way) << east_m;
    }
}

TEST_F(WarehouseYard, WayRoundTheBuildingDependsOnWhereTheRobotComesFrom) {
    const DVec3 goal = at(14, 100);
    const std::pair<DVec3, int> cases[] = {{at(-40, 101), 3}, {at(-5, 130), 2}, {at(10, 70), 1}, {at(50, 110), 0}};
    for (const auto& [start, expected] : cases) {
        const RobotIndex unit = visitor(start, 0);
        int waypoints = 0;
        for (DVec3 next; (next = port_detour_point(sim, unit, goal)) != goal && waypoints < 9; ++waypoints) {
            EXPECT_NEAR(distance_m(next, at(0, 100)), 14, 0.01);
            EXPECT_GT(seen_from(at(0, 100), next).y * seen_from(at(0, 100), start).y, 0);
            sim.unit_pos[unit] = next;
        }
        EXPECT_EQ(waypoints, expected);
    }
}

TEST_F(WarehouseYard, WayRoundTheBuildingSkipsAWaypointUnderARockAndTimesOutForARobotThatIsStopped) {
    const DVec3 goal = at(14, 100);
    const RobotIndex unit = visitor(at(-30, 101), 0);
    const DVec3 first = port_detour_point(sim, unit, goal);
    sim.unit_obstacles[unit].push_back({.centre = first, .radius = angle_of_metres(3)});
    const DVec3 second = port_detour_point(sim, unit, goal);
    EXPECT_NE(second, first);
    EXPECT_NE(second, goal);
    sim.tick += 451;
    EXPECT_EQ(port_detour_point(sim, unit, goal), goal);
}

TEST_F(WarehouseYard, RobotThatLosesItsJobFreesThePort) {
    const RobotIndex unit = visitor(port_approach_point(sim.ports[1]), 1);
    const RobotIndex next = visitor(at(-14, 100), 1);
    leave_port(sim, unit);
    EXPECT_FALSE(port_spot_free(sim, 1, next));
    run_ticks(sim, 1);
    EXPECT_TRUE(port_spot_free(sim, 1, next));
    EXPECT_FALSE(sim.endpoint[next]);
}

TEST(Ports, SideWithoutBuildingsHasAStoreAtItsHome) {
    const Simulation sim = empty_world();
    ASSERT_EQ(sim.ports.size(), 4u);
    EXPECT_EQ(store_of_port(sim, 1, 3), 0);
    EXPECT_FALSE(store_of_port(sim, 1, 1));
    EXPECT_LT(distance_m(sim.ports[3].normal, sim.side_home[1]), 1e-3);
    EXPECT_FALSE(has_ramp(sim.ports[3]));
}

} // namespace
} // namespace vantrel::test
