#include "planet/scatter.h"
#include "scene/overlays/rally_routes.h"
#include "support/world.h"

#include <gtest/gtest.h>

namespace vantrel {
namespace {

using test::at;

constexpr u64 ROCK_SEED = 42;

f64 least_gap_m(std::span<const DVec3> route, DVec3 centre, f64 radius) {
    f64 least = INF;
    for (usize i = 1; i < route.size(); ++i)
        for (f64 share = 0; share <= 1; share += 0.001)
            least = min(least, distance_m(normalize(mix(route[i - 1], route[i], share)), centre));
    return least - radius * PLANET_RADIUS_M;
}

TEST(RallyRoutes, AreStraightInTheOpenAndToAPointInsideABuilding) {
    const std::vector<DVec3> straight{at(0, 0), at(20, 0)};
    EXPECT_EQ(plan_rally_route({}, ROCK_SEED, {}, at(0, 0), at(20, 0)), straight);
    EXPECT_EQ(plan_rally_route({{at(20, 0), angle_of_metres(14)}}, ROCK_SEED, {}, at(0, 0), at(20, 0)), straight);
}

TEST(RallyRoutes, BendAroundABuildingHoweverLongTheyAre) {
    const Obstacle building{at(40, 1), angle_of_metres(12)};
    for (const f64 length_m : {80, 2000}) {
        const std::vector<DVec3> route = plan_rally_route({building}, ROCK_SEED, {}, at(0, 0), at(length_m, 0));
        EXPECT_EQ(route.front(), at(0, 0));
        EXPECT_EQ(route.back(), at(length_m, 0));
        EXPECT_GE(least_gap_m(route, building.centre, building.radius), 0.9) << length_m;
        EXPECT_LT(route.size(), 12u);
    }
}

TEST(RallyRoutes, ArePlannedForOwnFactoriesAndOnlyAfterAChange) {
    const SpecTable& specs = *objects::built_in_specs();
    const auto factory = [](Side side, DVec3 place) {
        return ShownBuilding{{.kind = BuildingKind::RoboFactory,
                              .side = side,
                              .pos = place,
                              .heading = tangent_basis(place).first,
                              .rally = at(50, 0)}};
    };
    std::vector<ShownBuilding> buildings{factory(0, at(0, 0)), factory(1, at(0, 200))};
    RallyRoutes rally(ROCK_SEED);
    EXPECT_TRUE(rally.refresh(buildings, specs, 0));
    ASSERT_EQ(rally.routes().size(), 1u);
    EXPECT_EQ(rally.routes()[0].size(), 2u);
    EXPECT_FALSE(rally.refresh(buildings, specs, 0));

    buildings[0].rally = at(60, 0);
    EXPECT_TRUE(rally.refresh(buildings, specs, 0));
    buildings.pop_back();
    EXPECT_TRUE(rally.refresh(buildings, specs, 0));
    EXPECT_TRUE(rally.refresh(buildings, specs, std::nullopt));
    EXPECT_TRUE(rally.routes().empty());
}

} // namespace
} // namespace vantrel
