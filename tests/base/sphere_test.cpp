#include "base/aoi.h"
#include "base/log.h"
#include "base/sphere.h"

#include <gtest/gtest.h>
#include <set>

namespace vantrel {
namespace {

TEST(Sphere, AStepIsFoundAgainAsBearingAndDistance) {
    const DVec3 from = from_lon_lat(2.1, -0.4);
    const auto [east, north] = tangent_basis(from);
    EXPECT_GT(longitude_of(great_circle_step(from, east, 0.01)), 2.1);
    EXPECT_NEAR(latitude_of(great_circle_step(from, north, 0.01)), -0.39, 1e-14);
    for (const f64 metres : {0.5, 390.0, 420.0, 5e6}) {
        const DVec3 to = great_circle_step(from, normalize(north - east), angle_of_metres(metres));
        const Bearing bearing = bearing_and_distance(from, to, east);
        EXPECT_NEAR(bearing.degrees, 315, 1e-3);
        EXPECT_NEAR(bearing.distance_m, metres, 1e-8);
    }
}

TEST(Sphere, DegenerateInputFallsBack) {
    const DVec3 p{0, 0, 1}, east{1, 0, 0};
    EXPECT_EQ(tangent_toward(p, -p), east);
    EXPECT_EQ(turn_toward(p, {}, p, 1), east);
    EXPECT_EQ(central_angle(p, -p * 1.000001), PI);
    EXPECT_EQ(bearing_and_distance(p, p, east).degrees, 90);
    EXPECT_EQ(bearing_and_distance(p, p, p).degrees, 0);
}

TEST(Sphere, TurnsTheShortWayAndNoFurtherThanAllowed) {
    const DVec3 p{0, 0, 1}, east{1, 0, 0}, south{0, -1, 0};
    EXPECT_LT(chord(turn_toward(p, east, south, PI / 4), normalize(east + south)), 1e-15);
    EXPECT_LT(chord(turn_toward(p, east, south, 3), south), 1e-15);
}

TEST(Aoi, KeysNameFaceLevelAndCell) {
    EXPECT_EQ(aoi::cell_id({1, 0, 0}, 3), 216172782382219268u);
    EXPECT_EQ(aoi::cell_id({0, 1, 0}, 0), u64{1} << 54);
    EXPECT_EQ(aoi::cell_id({1, 1, 0}, 0), 0u);
    const DVec3 p = from_lon_lat(-2.5, 0.9);
    EXPECT_EQ(aoi::cell_id(p, 30), aoi::cell_id(p, 24));
    EXPECT_LT(distance_m(aoi::cell_centre(aoi::cell_id(p, 24)), p), 0.4);
}

TEST(Aoi, NeighboursCrossTheEdgesOfFaces) {
    EXPECT_EQ(aoi::neighbors(aoi::cell_id({1, 0, 0}, 0)).size(), 4u);
    EXPECT_EQ(aoi::neighbors(aoi::cell_id({1, 1, 1}, 5)).size(), 7u);
    const auto cells = aoi::cells_in_radius({1, 0, 0}, 1e9, 3);
    EXPECT_EQ(std::set(cells.begin(), cells.end()).size(), 6u * 64);
}

TEST(Aoi, ARadiusGivesAtLeastOneCellAndAtMostTheCap) {
    const log::Capture log;
    EXPECT_EQ(aoi::cells_in_radius({0, 0, 1}, 0, 12), std::vector{aoi::cell_id({0, 0, 1}, 12)});
    EXPECT_EQ(aoi::cells_in_radius({0, 0, 1}, 1e5, 20).size(), 4096u);
    EXPECT_EQ(log.lines.size(), 1u);
}

} // namespace
} // namespace vantrel
