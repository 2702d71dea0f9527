#include "places.h"
#include "planet/scatter.h"

#include <gtest/gtest.h>

namespace vantrel::test {
namespace {

std::vector<Rock> rocks_near(DVec3 centre, f64 metres) {
    std::vector<Rock> rocks;
    scatter::all_rocks(SEED, centre, angle_of_metres(metres), rocks);
    return rocks;
}

std::vector<RockDisc> discs_near_start(decltype(scatter::small_rocks) query, f64 metres) {
    std::vector<RockDisc> discs;
    query(SEED, START, angle_of_metres(metres), discs);
    return discs;
}

TEST(Scatter, HasItsKnownRocksAtTheStart) {
    EXPECT_EQ(rocks_near(START, 200).size(), 14u);
    EXPECT_EQ(discs_near_start(scatter::obstacle_rocks, 200).size(), 2u);
}

TEST(Scatter, ARockIsTheSameWhoeverAsks) {
    for (const DVec3 centre : {START, at_degrees(180, -40), at_degrees(10, 89.97)}) {
        const std::vector<Rock> wide = rocks_near(centre, 900);
        ASSERT_GT(wide.size(), 250u);
        for (const Rock& rock : wide) {
            const auto alone = scatter::nearest_rock(SEED, rock.dir, angle_of_metres(1), rock.dir);
            ASSERT_TRUE(alone);
            EXPECT_EQ(alone->dir, rock.dir);
            EXPECT_EQ(alone->half_size_m, rock.half_size_m);
        }
    }
}

TEST(Scatter, EachListHoldsExactlyTheRocksOfItsSizes) {
    struct Case {
        decltype(scatter::small_rocks)* query;
        f32 above_m, up_to_m;
        f64 share;
    };
    for (const Case c : {Case{scatter::small_rocks, 0.45f, 2, 0.92},
                         {scatter::obstacle_rocks, 2, 99, 0.92},
                         {scatter::placement_rocks, 3, 99, 0.55}}) {
        std::vector<f64> expected, found;
        for (const Rock& rock : rocks_near(START, 6000))
            if (const f32 size = f32(rock.half_size_m); size > c.above_m && size <= c.up_to_m)
                expected.push_back(size * c.share / PLANET_RADIUS_M);
        for (const RockDisc& disc : discs_near_start(c.query, 6000)) found.push_back(disc.radius);
        EXPECT_EQ(found, expected);
    }
}

TEST(Scatter, OnlyObstaclesBlockAPointAndOnlyWithinTheirOutline) {
    for (const Rock& rock : rocks_near(START, 200)) {
        const auto blocks = [&](f64 share) {
            const f64 angle = angle_of_metres(share * rock.half_size_m);
            return scatter::rock_blocks_point(SEED, great_circle_step(rock.dir, tangent_basis(rock.dir).first, angle));
        };
        EXPECT_EQ(blocks(0.94), rock.half_size_m > 2);
        EXPECT_FALSE(blocks(0.96));
    }
}

TEST(Scatter, NonsenseFindsNothing) {
    EXPECT_TRUE(rocks_near({NAN, 0, 0}, 200).empty());
    EXPECT_TRUE(rocks_near(START, NAN).empty());
}

} // namespace
} // namespace vantrel::test
