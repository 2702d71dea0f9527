#include "colony/base.h"
#include "simulation/colony/economy.h"
#include "simulation/world/war.h"

namespace vantrel::test {
namespace {

using namespace simulation;

class Economy : public ColonyTest {
protected:
    // The ticks during which a robot was added.
    std::vector<u64> births_until(u64 tick) {
        std::vector<u64> births;
        while (sim.tick < tick) {
            const u32 before = unit_count(sim);
            run_ticks(sim, 1);
            births.insert(births.end(), unit_count(sim) - before, sim.tick - 1);
        }
        return births;
    }
};

TEST_F(Economy, SpareEnergySpeedsProductionUpByAHalfAtMost) {
    const f32 cases[][3] = {{300, 0, 1}, {300, 100, 1.5f}, {150, 100, 1.25f}, {50, 100, 1}};
    for (const auto& [produced, consumed, multiplier] : cases)
        EXPECT_EQ(production_multiplier({.e_produce = produced, .e_consume = consumed}), multiplier);
}

TEST_F(Economy, StoresShareAGainByRoomAndALossByContent) {
    add(MainBase, 0, 0);
    add(Warehouse, 50, 0);
    const struct {
        f32 base, warehouse, stock, base_after, warehouse_after, stock_after;
    } cases[] = {{130, 700, 1030, 180, 850, 1030}, {200, 0, 100, 100, 0, 100}, {100, 0, 2000, 230, 1000, 1230}};
    for (const auto& c : cases) {
        sim.buildings[0].stores[STORED_REGOLITH] = c.base;
        sim.buildings[1].stores[STORED_REGOLITH] = c.warehouse;
        player.resources.regolith = c.stock;
        sync_stores(sim);
        EXPECT_NEAR(sim.buildings[0].stores[STORED_REGOLITH], c.base_after, 0.01);
        EXPECT_NEAR(sim.buildings[1].stores[STORED_REGOLITH], c.warehouse_after, 0.01);
        EXPECT_NEAR(player.resources.regolith, c.stock_after, 0.01);
    }
}

TEST_F(Economy, TheSidesOwnQueueMakesARobotAMinuteWhileItsMetalLasts) {
    apply(cmd::QueueVantrel{0, {}, {}});
    EXPECT_TRUE(lines.contains("у стороны 0 нет готовой фабрики — отказ"));
    for (int order = 0; order < 3; ++order) apply(cmd::QueueVantrel{0, at(0, 0), at(20, 0)});
    player.factory_metal = 50;

    const std::vector<u64> births = births_until(6000);
    ASSERT_EQ(births.size(), 2u);
    EXPECT_NEAR(f64(births[0]), 1800, 1);
    EXPECT_NEAR(f64(births[1]), 3600, 1);
    EXPECT_EQ(player.factory_metal, 10);
    EXPECT_EQ(player.queue_count, 1u);
}

TEST_F(Economy, FactoriesShareOrdersAndFinishOneRobotATick) {
    add(Reactor, 0, 0);
    add(Reactor, 0, 50);
    const BuildingIndex west = add(RoboFactory, -60, 0), east = add(RoboFactory, 60, 0);
    for (int order = 0; order < 3; ++order) apply(cmd::QueueVantrel{0, {}, {}});
    apply(cmd::QueueVantrel{0, at(-40, 0), {}});
    EXPECT_EQ(sim.buildings[west].queued, 3u);
    apply(cmd::UnqueueVantrel{0, {}});
    apply(cmd::UnqueueVantrel{0, at(-40, 0)});
    EXPECT_EQ(sim.buildings[east].queued, 1u);
    player.factory_metal = 100;

    const std::vector<u64> births = births_until(3000);
    ASSERT_EQ(births.size(), 2u);
    EXPECT_NEAR(f64(births[0]), 1200, 1);
    EXPECT_EQ(births[1], births[0] + 1);
    EXPECT_EQ(player.factory_metal, 60);
}

TEST_F(Economy, AFactoryRestsWithoutPowerOrWhenSwitchedOffAndKeepsItsOrders) {
    add(Reactor, 0, 0);
    const BuildingIndex west = add(RoboFactory, -60, 0), east = add(RoboFactory, 60, 0);
    player.factory_metal = 100;
    apply(cmd::QueueVantrel{0, {}, {}});
    run_ticks(sim, 300);
    for (bool Building::*flag : {&Building::powered, &Building::enabled}) {
        const f32 progress = sim.buildings[west].production;
        sim.buildings[west].*flag = false;
        apply(cmd::QueueVantrel{0, {}, {}});
        run_ticks(sim, 100);
        EXPECT_EQ(sim.buildings[west].production, progress);
        sim.buildings[west].*flag = true;
    }
    EXPECT_EQ(sim.buildings[east].queued, 2u);
    EXPECT_TRUE(run_until(sim, 1500, [&] { return sim.buildings[west].queued == 0; }));
}

TEST_F(Economy, WavesComeQuicklyAtFirstAndStopAtTheirCeiling) {
    apply(cmd::SetEnemyAi{at(500, 0), at(480, 0), at(520, 0), true});
    EXPECT_EQ(births_until(3600), (std::vector<u64>{90, 150, 210, 270, 420, 570}));
    EXPECT_EQ(births_until(4500), (std::vector<u64>{3600, 3750, 3900, 4050}));

    EXPECT_EQ(sim.side_home[1], sim.enemy_base);
    add_robot(sim, at(-2000, 0));
    run_ticks(sim, 1);
    EXPECT_TRUE(lines.contains("ВРАГ: ВОЛНА АТАКИ на игрока (живых 10, потолок 10, тик 4500)"));
    EXPECT_LT(distance_m(sim.side_home[1], at(-2000, 0)), 0.01);
}

TEST_F(Economy, TheScriptedEnemyBuildsByTheClockAndGoesToWarWithItsFactory) {
    sim.scripted_enemy = true;
    sim.enemy_base = at(500, 0);
    run_ticks(sim, 5400);
    EXPECT_TRUE(sim.buildings.empty());
    run_ticks(sim, 5400);
    ASSERT_EQ(sim.buildings.size(), 1u);
    EXPECT_TRUE(is_operational(sim.buildings[0]) && sim.buildings[0].powered);

    ASSERT_TRUE(run_until(sim, 500, [&] { return sim.at_war; }));
    EXPECT_NEAR(f64(sim.tick), 10800 + 14 * 30, 3);
    const u64 first_wave = sim.tick - 1 + 90;
    EXPECT_EQ(births_until(first_wave + 1), std::vector{first_wave});
    EXPECT_LT(distance_m(sim.unit_pos[0], at(530, 20 + 9 + 2)), 2.6);
}

} // namespace
} // namespace vantrel::test
