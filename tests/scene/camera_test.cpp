#include "planet/builtin_relief.h"
#include "scene/camera/camera_drag.h"
#include "scene/sky/sky_params.h"

#include <gtest/gtest.h>

namespace vantrel {
namespace {

constexpr f32 ASPECT = 1.6f;
constexpr f64 ALTITUDES_M[] = {15, 120, 1400, 20'000, 600'000};

const Terrain& mars() {
    static const auto relief = terrain::builtin_relief({});
    return **relief;
}

OrbitCamera camera_at(DVec3 focus, f64 altitude_m) {
    OrbitCamera camera{.focus = focus};
    camera.set_altitude(altitude_m);
    for (int i = 0; i < 20; ++i) camera.update_ground(mars());
    return camera;
}

const DVec3 PLACES[] = {OrbitCamera{}.focus, from_lon_lat(radians(-70.0), radians(-9.0)), from_lon_lat(PI, 1.3)};

TEST(Camera, PickedGroundProjectsBackToThePointer) {
    for (const DVec3 place : PLACES) {
        for (const f64 altitude_m : ALTITUDES_M) {
            const OrbitCamera camera = camera_at(place, altitude_m);
            for (const DVec2 pointer : {DVec2{0, 0}, {0.9, 0.8}, {-0.7, 0.3}, {0.2, -0.95}}) {
                const auto ground = camera.pick_ground(ASPECT, pointer, mars());
                ASSERT_TRUE(ground);
                EXPECT_LT(length(camera.project_ground(ASPECT, *ground, mars()).value() - pointer), 1e-4) << altitude_m;

                const View view = camera.view(ASPECT);
                const Vec4 clip = view_proj(view) * with_w(from_eye(view, *ground, mars().height_at(*ground)), 1);
                EXPECT_LT(length(DVec2{clip.x / clip.w, clip.y / clip.w} - pointer), 2e-4);
                EXPECT_TRUE(clip.z > 0 && clip.z < clip.w);
            }
        }
    }
}

TEST(Camera, GrabbedGroundFollowsThePointer) {
    for (const DVec3 place : PLACES) {
        for (const f64 altitude_m : ALTITUDES_M) {
            OrbitCamera camera = camera_at(place, altitude_m);
            CameraDrag drag;
            drag.begin(camera, ASPECT, {-0.5, 0.4}, mars(), 0);
            for (const DVec2 pointer : {DVec2{-0.2, 0.3}, {0.3, -0.1}, {0.6, -0.6}}) {
                drag.drag(camera, ASPECT, pointer, mars(), 0);
                EXPECT_LT(length(camera.project_ground(ASPECT, drag.grab.value(), mars()).value() - pointer), 1e-4)
                    << altitude_m;
            }
        }
    }
}

TEST(Camera, OnlyAFreshReleaseFlingsAndTheFlingDiesDown) {
    for (const auto& [release_s, flings] : {std::pair{0.06, true}, {0.3, false}}) {
        OrbitCamera camera = camera_at(PLACES[0], 6000);
        CameraDrag drag;
        drag.begin(camera, ASPECT, {0, 0}, mars(), 0);
        drag.drag(camera, ASPECT, {0.3, 0}, mars(), 0.05);
        drag.end(camera, release_s);
        const f64 released_at = longitude_of(camera.focus);
        for (int frame = 0; frame < 600; ++frame) camera.update(1.0f / 60);
        EXPECT_EQ(longitude_of(camera.focus) < released_at - 1e-4, flings);
        EXPECT_EQ(camera.fling_speed, 0);
    }
}

TEST(Camera, AThrownMapGlidesAsFarWithAnyMouse) {
    struct Case {
        int events_per_s, frames_per_s;
    };
    constexpr f64 DRAG_S = 0.29; // ends within a frame
    for (const Case c :
         {Case{125, 3}, {1000, 20}, {125, 60}, {1000, 60}, {8000, 60}, {125, 2000}, {1000, 2000}, {8000, 2000}}) {
        OrbitCamera camera = camera_at(PLACES[0], 6000);
        CameraDrag drag;
        drag.begin(camera, ASPECT, {-0.3, 0}, mars(), 0);
        const DVec3 pressed_at = camera.focus;
        f64 frame_s = 0;
        for (int event = 1; event <= DRAG_S * c.events_per_s; ++event) {
            const f64 event_s = f64(event) / c.events_per_s;
            frame_s = std::ceil(event_s * c.frames_per_s) / c.frames_per_s;
            drag.drag(camera, ASPECT, {-0.3 + 2 * event_s, 0}, mars(), frame_s);
        }
        drag.end(camera, frame_s);
        const f64 speed = central_angle(pressed_at, camera.focus) / DRAG_S;
        EXPECT_NEAR(camera.fling_speed / speed, 1, 0.06) << c.events_per_s << " Hz, " << c.frames_per_s << " fps";
    }
}

TEST(Camera, SpaceBesideThePlanetCannotBeGrabbed) {
    OrbitCamera camera = camera_at(PLACES[0], 20'000'000);
    EXPECT_FALSE(camera.pick_ground(ASPECT, {0.9, 0.9}, mars()));
    EXPECT_FALSE(camera.project_ground(ASPECT, -camera.focus, mars()));
    CameraDrag drag;
    drag.begin(camera, ASPECT, {0, 0}, mars(), 0);
    drag.drag(camera, ASPECT, {0.9, 0.9}, mars(), 0);
    EXPECT_EQ(camera.focus, PLACES[0]);
}

TEST(Sky, TheSunSetsInTheWestAndPhobosInTheEast) {
    const OrbitCamera camera;
    const f64 longitude = longitude_of(camera.focus);
    const Vec3 east = to_f32(tangent_basis(camera.focus).first);
    EXPECT_NEAR(dot(sky::sun_direction(0, longitude), east), 0, 1e-6);
    const sky::SkyParams later = sky::sky_params(camera, 3600, longitude);
    EXPECT_LT(dot(later.sun.direction, east), -0.2);
    EXPECT_GT(dot(later.phobos.direction, east), 0.5);
}

} // namespace
} // namespace vantrel
