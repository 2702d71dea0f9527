#include "app/window.h"
#include "planet/builtin_relief.h"
#include "scene/camera/orbit_camera.h"
#include "scene/globe/cap.h"
#include "scene/globe/tile_noise.h"
#include "scene/ground/rock_scan.h"

#include <gtest/gtest.h>

namespace vantrel {
namespace {

const Terrain& mars() {
    static const auto terrain = *terrain::builtin_relief({});
    return *terrain;
}

CapView view_over(DVec3 focus, f64 altitude_m) {
    OrbitCamera camera{.focus = focus, .ground_m = mars().height_at(focus)};
    camera.set_altitude(altitude_m);
    return globe::cap_view(camera, 1.6);
}

TEST(CapMesh, TheDrawnGroundIsThePlayedGroundWithinAPixel) {
    const DVec3 places[] = {
        OrbitCamera{}.focus, from_lon_lat(PI, 0.2), from_lon_lat(radians(-73.0), radians(-7.0)), {0, 1, 0}, {0, -1, 0}};
    for (const DVec3 focus : places)
        for (const f64 altitude_m : {15.0, 300.0, 1400.0}) {
            const CapView view = view_over(focus, altitude_m);
            const CapMesh cap = globe::build_cap_mesh(mars(), view);
            // The camera may move a little before the cap follows.
            const f64 reach_m = 1.3 * view.spread * altitude_m + 25;
            f64 worst_m = 0;
            for (int i = 0; i <= 300; ++i) {
                const DVec3 place = point_on_ring(focus, reach_m * i / 300, GOLDEN_ANGLE * i);
                worst_m =
                    max(worst_m, std::abs(globe::surface_height(cap, place).value_or(INF) - mars().height_at(place)));
            }
            EXPECT_LT(worst_m, 0.01 + altitude_m / 2000) << altitude_m << " m over " << latitude_of(focus);
        }
}

TEST(CapMesh, EndsBehindTheHorizonAndBeforeTheFarPlane) {
    for (const f64 altitude_m : {15.0, 20'000.0, 2e6, OrbitCamera::MAX_ALTITUDE_M}) {
        OrbitCamera camera;
        camera.set_altitude(altitude_m);
        const CapMesh cap = globe::build_cap_mesh(Terrain{}, globe::cap_view(camera, 1.6));
        const f64 horizon = std::acos(PLANET_RADIUS_M / length(camera.eye()));
        EXPECT_TRUE(globe::surface_height(cap, great_circle_step(cap.focus, tangent_basis(cap.focus).first, horizon)));
        EXPECT_FALSE(globe::surface_height(cap, -cap.focus));
        EXPECT_LT(length(cap.origin + to_f64(cap.vertices.back().position) - camera.eye()), camera.view(1.6f).far_m);
    }
}

TEST(Cap, AnotherTerrainShowsAtOnceAndVoidsTheCapInTheMaking) {
    const auto window = Window::open(WindowMode::Hidden);
    ASSERT_TRUE(window) << to_string(window.error());
    const auto low = std::make_shared<const Terrain>(),
               high = std::make_shared<const Terrain>(Terrain{.flat_height_m = 30});
    const CapView here{{0, 0, 1}, 100}, aside{point_on_ring(here.focus, 500, 0), 100};
    globe::Cap cap;
    cap.update(low, here);
    cap.update(low, aside);
    ASSERT_FALSE(cap.is_settled());
    do {
        cap.update(high, aside);
        EXPECT_NEAR(globe::surface_height(*cap.mesh, aside.focus).value_or(INF), 30, 0.01);
    } while (!cap.is_settled());
}

TEST(TileNoise, RepeatsWithoutASeam) {
    for (const f32 along : {0.0f, 0.3f, 0.77f}) {
        EXPECT_NEAR(globe::rough_noise({0, along}, 7, 3, 0.5f, 1), globe::rough_noise({0.99999f, along}, 7, 3, 0.5f, 1),
                    0.01);
        EXPECT_NEAR(globe::plate_at({along, 0}, 9, 1).to_edge, globe::plate_at({along, 0.99999f}, 9, 1).to_edge, 0.01);
    }
}

TEST(Rocks, DrawnStandOnTheGroundAndKeepToTheirLimits) {
    const Terrain ground{.flat_height_m = 30};
    const DVec3 start = OrbitCamera{}.focus;
    RockScan scan{
        .origin = start * PLANET_RADIUS_M, .capacity = 400, .shadow_reference = start, .shadow_distance_m = 5000};
    scatter::collect_rocks(42, start, angle_of_metres(2000), ground, scan);
    EXPECT_EQ(scan.instances.size(), 400u);
    EXPECT_EQ(scan.casters.size(), 256u);
    for (const RockInstance& rock : scan.instances)
        EXPECT_NEAR(length(scan.origin + to_f64(rock.position)), PLANET_RADIUS_M + 30, 0.01);
}

} // namespace
} // namespace vantrel
