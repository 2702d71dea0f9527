#include "base/log.h"
#include "planet/site_relief.h"
#include "planet/terrain.h"
#include "runner/replay/replay.h"
#include "runner/start/world_start.h"
#include "support/world.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace vantrel::simulation {
namespace {

// Hills of noise on a planet whose north pole stands this much higher than its south pole.
std::shared_ptr<const Terrain> hills(f32 tilt_m = 0) {
    const TerrainGrid grid{{tilt_m, tilt_m, 0, 0}, 2, 2};
    return std::make_shared<const Terrain>(Terrain{.levels = one_level(grid), .flat = false});
}

bool is_buildable(const Terrain& terrain, DVec3 place) {
    const SiteRelief site = terrain::site_relief(place, 30, terrain);
    return site.relief_m <= 1.5 * site.tolerance_m && site.slope <= 0.7;
}

TEST(WorldStart, MovesTheRobotOffASlopeWhenFlatGroundIsNear) {
    const log::Capture quiet;
    const DVec3 focus = WorldParams{}.focus;
    int moved = 0;
    for (f32 tilt_m = 0; tilt_m < 1e7f; tilt_m += 2e5f) {
        const StartedWorld world = start_world({.opponent = Opponent::None}, hills(tilt_m));
        const Terrain& terrain = *world.sim.terrain;
        EXPECT_LT(distance_m(world.sim.unit_pos[0], world.start_point), 1);
        EXPECT_EQ(world.sim.ground_height[0], terrain.height_at(world.sim.unit_pos[0]));
        if (world.start_point == focus) continue;
        ++moved;
        EXPECT_FALSE(is_buildable(terrain, focus)) << tilt_m;
        EXPECT_TRUE(is_buildable(terrain, world.start_point)) << tilt_m;
    }
    EXPECT_GT(moved, 0);
}

TEST(WorldStart, ANetworkMatchHasOneRobotASideFarFromTheOtherAndNoWall) {
    const Simulation sim = start_world(network_setup(12'717'132'646'144'430'991u), hills()).sim;
    EXPECT_EQ(sim.unit_side, (std::vector<Side>{0, 1}));
    EXPECT_NEAR(distance_m(sim.unit_pos[0], sim.unit_pos[1]), 180, 1);
    EXPECT_TRUE(sim.match_mode);
    EXPECT_TRUE(sim.obstacles.empty());
    EXPECT_FALSE(sim.ai_commanders[1]);
}

TEST(WorldStart, SwitchesChooseTheOpponentAndTheIntro) {
    const std::tuple<std::vector<std::string_view>, Opponent, bool> cases[] = {
        {{}, Opponent::ByGameMode, true},
        {{"QORV_NOENEMY"}, Opponent::None, true},
        {{"QORV_MATCH", "QORV_NOENEMY"}, Opponent::ColonyMatch, true},
        {{"QORV_NOINTRO", "QORV_INTRO"}, Opponent::ByGameMode, false},
    };
    for (const auto& entry : cases) {
        const auto is_set = [&](const char* name) { return std::ranges::count(std::get<0>(entry), name) > 0; };
        WorldSetup setup;
        apply_start_switches(setup, is_set);
        EXPECT_EQ(std::tuple(std::get<0>(entry), setup.opponent, setup.intro), entry);
    }
}

TEST(RunOptions, AWrongArgumentIsNamed) {
    const std::vector<std::string> cases[] = {{"--ticks"},        {"--ticks", "-1"}, {"--per-side", "20001"},
                                              {"--mode", "solo"}, {"--speed", "9"},  {"--commands"}};
    for (const auto& arguments : cases) {
        const auto options = parse_run_options(arguments, {});
        ASSERT_FALSE(options) << arguments[0];
        EXPECT_EQ(options.error().message, arguments[0]);
    }
}

} // namespace
} // namespace vantrel::simulation
