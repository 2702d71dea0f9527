#include "base/log.h"
#include "movement/arena_world.h"
#include "simulation/movement/neighbours.h"
#include "simulation/movement/phases.h"
#include "simulation/movement/rock_cache.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

using namespace arena;

struct Grids : World {
    // Evenly spread and never repeating.
    static DVec2 scattered(i32 k, f64 half_m) {
        return {(wrap(k * 0.7548776662, 1.0) * 2 - 1) * half_m, (wrap(k * 0.5698402910, 1.0) * 2 - 1) * half_m};
    }

    std::vector<u32> collect(DVec3 point) {
        std::vector<u32> found;
        grid_collect(sim, point, found);
        return found;
    }
};

TEST_F(Grids, CollectGivesTheNineCellsInRowOrder) {
    for (i32 k = 0; k < 600; ++k) add_robot(scattered(k, 50).x, scattered(k, 50).y, k % 2);
    refresh_grids(sim);
    const SquareGrid& square = sim.scratch.get<Neighbourhood>().cluster_grids.at(0).square();
    EXPECT_EQ(square.cells_per_side, 67);

    const auto cell_of = [&](u32 unit) { return square.cell_of(sim.unit_pos[unit]).value(); };
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        std::vector<u32> expected;
        for (u32 other = 0; other < unit_count(sim); ++other) {
            if (std::abs(cell_of(other).row - cell_of(unit).row) <= 1 &&
                std::abs(cell_of(other).column - cell_of(unit).column) <= 1)
                expected.push_back(other);
        }
        std::ranges::stable_sort(expected, {}, [&](u32 other) { return square.index_of(cell_of(other)); });
        ASSERT_EQ(collect(sim.unit_pos[unit]), expected);
    }
}

TEST_F(Grids, ContactsMissNobodyAtTheSeamOrOnTheFarSideOfThePlanet) {
    add_robot(0, 0);
    const f64 seam_m = 256 * ContactGrid::REACH_M;
    for (const DVec2 centre : {DVec2{0, 0}, DVec2{seam_m, -seam_m}, DVec2{9e6, 2e6}}) {
        const TangentPlane there = TangentPlane::at(at(centre.x, centre.y));
        for (i32 k = 0; k < 300; ++k) sim.unit_pos[add_robot(0, 0)] = there.position(scattered(k, 15));
    }
    const Neighbourhood& nearby = refresh_contacts(sim);
    for (const u32 unit : nearby.actors) {
        std::vector<i32> seen(unit_count(sim));
        nearby.contacts.around(sim.unit_pos[unit], [&](Buckets::Stretch stretch) {
            for (u32 k = stretch.begin; k < stretch.end; ++k) ++seen[nearby.contacts.robots()[k]];
        });
        for (const u32 other : nearby.actors) {
            if (!is_within(sim.unit_pos[unit], sim.unit_pos[other], ContactGrid::REACH_M)) continue;
            ASSERT_EQ(seen[other], 1) << unit << " and " << other;
        }
    }
}

TEST_F(Grids, TheNinthClusterIsScannedWhileFewLiveAndOtherwiseWarnsOnce) {
    for (i32 k = 0; k < 8; ++k) add_robot(k * 6010.0, 0);
    const RobotIndex outsider = add_robot(8 * 6010.0, 0, 1);
    add_block(9, 6, 0);
    refresh_grids(sim);
    EXPECT_EQ(collect(sim.unit_pos[outsider]).size(), 63U);
    EXPECT_EQ(grid_nearest_enemy(sim, outsider, {2, 48}).value().unit, 7U);

    add_robot(1, 1);
    refresh_grids(sim);
    const log::Capture log;
    EXPECT_TRUE(collect(sim.unit_pos[outsider]).empty());
    EXPECT_TRUE(collect(sim.unit_pos[outsider]).empty());
    EXPECT_FALSE(grid_nearest_enemy(sim, outsider, {2, 48}));
    EXPECT_EQ(log.lines.size(), 2U);
}

TEST_F(Grids, RobotsBeyondTheGridOfALopsidedClusterStillSeeTheEnemy) {
    add_robot(0, 0);
    for (i32 k = 0; k < 100; ++k) add_robot(5'000, 3 * k);
    const RobotIndex straggler = add_robot(-5'000, 0);
    const RobotIndex enemy = add_robot(-5'005, 0, 1);
    refresh_grids(sim);
    EXPECT_EQ(enemy, grid_nearest_enemy(sim, straggler, {2, 48}).value().unit);
}

TEST_F(Grids, OnlyEnemiesCountTowardTheCapOfASearch) {
    const RobotIndex seeker = add_block(5, 5, -6)[12];
    const RobotIndex first_met = add_robot(0, -11, 1);
    const RobotIndex nearest = add_robot(0, 8, 1);
    refresh_grids(sim);
    EXPECT_EQ(first_met, grid_nearest_enemy(sim, seeker, {2, 1}).value().unit);
    EXPECT_EQ(nearest, grid_nearest_enemy(sim, seeker, {2, 2}).value().unit);
}

TEST_F(Grids, CachedRocksAreThoseOfTheScatterThatNoBuildingHasCleared) {
    RockCache cache;
    for (const auto& [seed, clearings] :
         {std::pair<u64, std::vector<Clearing>>{42, {}}, {7, {}}, {7, {{at(0, 0), angle_of_metres(300)}}}}) {
        cache.prepare(seed, clearings);
        for (i32 k = 0; k < 400; ++k) {
            const DVec3 position = at(scattered(k, 400).x, scattered(k, 400).y);
            std::vector<RockDisc> rocks;
            scatter::obstacle_rocks(seed, position, angle_of_metres(OBSTACLE_SIGHT_M), rocks);
            scatter::small_rocks(seed, position, angle_of_metres(SMALL_ROCK_SIGHT_M), rocks);
            std::erase_if(rocks, [&](const RockDisc& rock) { return scatter::is_cleared(clearings, rock.centre); });
            std::vector<Obstacle> cached;
            cache.tile_at(position).append_in_sight(position, cached);
            ASSERT_TRUE(std::ranges::equal(cached, rocks, {}, &Obstacle::centre, &RockDisc::centre)) << k;
        }
    }
}

} // namespace
} // namespace vantrel::simulation
