#include "colony/base.h"
#include "simulation/colony/registry.h"

namespace vantrel::test {
namespace {

using namespace simulation;

class Colonies : public ColonyTest {
protected:
    // With work for its robots, and a workshop that waits for regolith.
    Colonies() {
        add(Reactor, 0, 60);
        apply(cmd::SetBuildingCarriers{0, add(Fabricator, 60, 0), 3});
        add_deposit(sim, at(-70, 0), DepositKind::Regolith, 5000);
    }

    // Built by the robots, as a player has it done.
    BuildingIndex found(DVec3 site) {
        player.resources = {.metal = 100, .regolith = 100};
        place(MainBase, site);
        const BuildingIndex base = sim.buildings.size() - 1;
        EXPECT_TRUE(run_until(sim, 6000, [&] { return is_operational(sim.buildings[base]); }));
        return base;
    }

    [[nodiscard]] bool makes_metal() {
        player.resources = {};
        return run_until(sim, 20'000, [&] { return player.resources.metal >= 200; });
    }
};

TEST_F(Colonies, AMainBaseInTheBuildingZoneOfAnotherWidensItsColony) {
    const std::pair<f64, bool> cases[] = {{150, true}, {249, true}, {251, false}};
    const Simulation start = sim;
    for (const auto& [metres, same] : cases) {
        sim = start;
        add_robots(sim, 6, at(30, 30));
        const BuildingIndex first = found(at(0, 0)), second = found(at(0, -metres));
        EXPECT_EQ(sim.buildings[first].colony == sim.buildings[second].colony, same) << metres;
        EXPECT_EQ(std::ranges::count(sim.unit_colony, sim.buildings[first].colony) == 6, same) << metres;
        EXPECT_TRUE(makes_metal()) << metres;
    }
}

TEST_F(Colonies, GoOnWhenTheirMainBaseIsLostAndBuiltAnew) {
    const std::vector<RobotIndex> robots = add_robots(sim, 6, at(30, 30));
    const BuildingIndex lost = found(at(0, 0));
    ASSERT_TRUE(run_until(sim, 3000, [&] { return count_held(hold::Deposit) != 0; }));
    const RobotIndex distant = add_robot(sim, at(0, 210));
    sim.unit_colony[distant] = sim.buildings[lost].colony;
    apply(cmd::RemoveBuilding{0, lost});
    EXPECT_EQ(std::ranges::count(sim.unit_colony, 0u), 7);
    found(at(0, 0));
    EXPECT_TRUE(makes_metal());
}

TEST_F(Colonies, WhoBelongsToNoneJoinsTheOneWhoseWorkshopTakesHimOn) {
    const BuildingIndex home = add_colony(0, 0), abroad = add_colony(5000, 0);
    player.resources = {.regolith = 230};
    sim.buildings[home].stores = {};
    sim.buildings[abroad].stores[STORED_REGOLITH] = 230;
    rebuild_buildings(sim);
    const RobotIndex unit = add_robot(sim, at(60, 40));
    sim.unit_colony[unit] = 0;
    EXPECT_FALSE(run_until(sim, 6000, [&] { return !is_within(sim.unit_pos[unit], at(0, 0), 500); }));
    EXPECT_EQ(sim.unit_colony[unit], sim.buildings[home].colony);
}

// Robots from home had served the place while it had none.
TEST_F(Colonies, ANewMainBaseSendsHomeWhoWorksBesideItForAnother) {
    player.resources = {};
    const ColonyId home = sim.buildings[add_colony(0, 0)].colony;
    apply(cmd::SetBuildingCarriers{0, 1, 0}); // the workshop there
    add(Reactor, 1700, 60);
    const DepositIndex deposit = add_deposit(sim, at(1630, 0), DepositKind::Regolith, 5000);
    apply(cmd::SetBuildingCarriers{0, add(Extractor, 1630, 0), 2});
    apply(cmd::SetBuildingCarriers{0, add(Fabricator, 1760, 0), 1});
    const std::vector<RobotIndex> robots = add_robots(sim, 3, at(1700, -60));
    for (const RobotIndex unit : robots) sim.unit_colony[unit] = home;
    const auto at_work = [&] {
        return std::ranges::count_if(robots, [&](RobotIndex unit) {
            return sim.unit_deposit[unit] == deposit || sim.unit_workshop_slot[unit] == 1;
        });
    };
    ASSERT_TRUE(run_until(sim, 900, [&] { return at_work() == 3; }));
    add_colony(1700, 0);
    rebuild_buildings(sim);
    EXPECT_TRUE(run_until(sim, 9000, [&] { return at_work() == 0; }));
}

TEST_F(Colonies, NobodyIsCalledToAnExtractorFromWhereAPlayerTookHim) {
    player.resources = {};
    add_colony(0, 0);
    const DepositIndex deposit = add_deposit(sim, at(-90, 60));
    apply(cmd::SetBuildingCarriers{0, add(Extractor, -90, 60), 2});
    const RobotIndex near = add_robot(sim, at(800, 0)), flown_out = add_robot(sim, at(2800, 0));
    run_ticks(sim, 60);
    EXPECT_EQ(sim.unit_deposit[near], deposit);
    EXPECT_FALSE(sim.unit_deposit[flown_out]);
}

} // namespace
} // namespace vantrel::test
