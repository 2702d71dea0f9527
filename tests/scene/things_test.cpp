#include "app/window.h"
#include "scene/placed_bodies.h"
#include "scene/renderers.h"
#include "scene/scene.h"
#include "support/world.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <set>

namespace vantrel {
namespace {

using test::at;

constexpr u32 WIDTH = 256, HEIGHT = 800; // robots are sized for the number of rows
constexpr f64 MORNING_S = -0.17 * sky::SOL_S;

struct Picture {
    Vec3 colour_at(DVec3 place) const {
        const DVec2 ndc = project(view, place * PLANET_RADIUS_M).ndc;
        return texel(usize((1 - ndc.y) / 2 * HEIGHT) * WIDTH + usize((1 + ndc.x) / 2 * WIDTH));
    }
    Vec3 texel(usize i) const { return {f32(texels.at(4 * i)), f32(texels.at(4 * i + 1)), f32(texels.at(4 * i + 2))}; }

    usize count(bool (*matches)(Vec3)) const {
        usize found = 0;
        for (usize i = 0; i < WIDTH * HEIGHT; ++i) found += matches(texel(i));
        return found;
    }

    View view;
    std::vector<u8> texels;
};

bool is_blue(Vec3 colour) { return colour.z > colour.x + 50; }
bool is_red(Vec3 colour) { return colour.x > 2.2f * colour.y && colour.x > 150; }
bool is_green(Vec3 colour) { return colour.y > colour.x + 30 && colour.y > colour.z + 30; }

struct Stage {
    void update(const Simulation& sim, f64 altitude_m) {
        camera.set_altitude(altitude_m);
        const SnapshotPtr snapshot = simulation::snapshot(sim);
        show_robots(motion, *snapshot);
        refresh_buildings(buildings, *snapshot, *sim.specs, 0);
        place_bodies(bodies, *snapshot, *sim.specs, camera, buildings.list);
        const FrameInput input{.snapshot = *snapshot,
                               .specs = *sim.specs,
                               .camera = camera,
                               .options = {.shadow_mode = shadow_mode},
                               .mars_time_s = MORNING_S,
                               .start_longitude = longitude_of(camera.focus),
                               .ghost = ghost,
                               .buildings = buildings.list,
                               .bodies = bodies,
                               .mode = stand ? ViewMode::Stand : ViewMode::Orbit,
                               .bars = false,
                               .bubbles = false};
        do scene.update(input, motion.poses, context);
        while (!scene.is_settled());
    }

    Picture picture(const Simulation& sim, f64 altitude_m) {
        update(sim, altitude_m);
        scene.draw(context);
        return {camera.view(f32(WIDTH) / HEIGHT), gpu::read_back(context.frame.colour)};
    }

    gpu::GpuContext context{WIDTH, HEIGHT, 1, 1};
    Scene scene;
    OrbitCamera camera{.focus = at(0, 0)};
    RobotMotion motion;
    ShownBuildings buildings;
    std::vector<PlacedBody> bodies;
    u8 shadow_mode = 2;
    std::optional<Ghost> ghost;
    bool stand = false;
};

class Things : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(window) << to_string(window.error());
        stage.emplace();
        stage->scene.begin_world(0);
    }

    decltype(Window::open(WindowMode::Hidden)) window = Window::open(WindowMode::Hidden);
    std::optional<Stage> stage;
    Simulation sim = test::empty_world();
};

// Play builds a shader when it is first needed, and a faulty one ends the program.
TEST_F(Things, EveryShaderCompiles) {
    for (const u8 bump_detail : {0, 1, 2}) {
        stage->scene.prepare({.bump_detail = bump_detail});
        while (gpu::build_next_program()) continue;
    }
    EXPECT_TRUE(gpu::check_device());
}

TEST_F(Things, ARobotShowsItsSideFromAnyHeight) {
    const RobotIndex robot = test::add_robot(sim, at(0, 0));
    for (const f64 altitude_m : {15, 300, 600, 1400, 20'000})
        for (const Side side : BOTH_SIDES) {
            sim.unit_side[robot] = side;
            const Picture picture = stage->picture(sim, altitude_m);
            const usize own = picture.count(side == 0 ? is_blue : is_red);
            EXPECT_GE(own, 6u) << altitude_m;
            EXPECT_LT(20 * picture.count(side == 0 ? is_red : is_blue), own) << altitude_m; // it has a tail light
        }
    sim.unit_state[robot] = UnitState::Dead;
    EXPECT_EQ(stage->picture(sim, 15).count(is_red), 0u);
}

TEST_F(Things, TheMorningShadowOfABuildingFallsWestOnceItStands) {
    const BuildingIndex factory = test::add_building(sim, BuildingKind::RoboFactory, at(9, 0));
    const auto sunlight_at = [&](DVec3 place, f64 altitude_m) {
        stage->shadow_mode = 0;
        const f32 unshadowed = stage->picture(sim, altitude_m).colour_at(place).x;
        stage->shadow_mode = 2;
        return stage->picture(sim, altitude_m).colour_at(place).x / unshadowed;
    };
    for (const f64 altitude_m : {50, 600, 1400}) EXPECT_LT(sunlight_at(at(-2, 1), altitude_m), 0.8f) << altitude_m;
    EXPECT_GT(sunlight_at(at(20, 0), 600), 0.97f);

    sim.buildings[factory].state = BuildingState::UnderConstruction;
    sim.buildings[factory].progress = 0.05f;
    EXPECT_GT(sunlight_at(at(-2, 1), 50), 0.97f);
}

TEST_F(Things, ANewSiteShowsItsPlanAndNoBrightFloorFromAnyHeight) {
    sim.buildings[test::add_building(sim, BuildingKind::Fabricator, at(0, 0))].state = BuildingState::UnderConstruction;
    for (const f64 altitude_m : {100, 300, 600}) {
        const Vec3 middle = stage->picture(sim, altitude_m).colour_at(at(1, 1));
        EXPECT_GT(middle.z, middle.x) << altitude_m;
    }
}

TEST_F(Things, TheGhostIsGreenOnlyWhereItMayStand) {
    for (const bool valid : {true, false}) {
        stage->ghost = Ghost{BuildingKind::Reactor, at(0, 0), tangent_basis(at(0, 0)).first, valid};
        const Picture picture = stage->picture(sim, 200);
        EXPECT_GT(picture.count(valid ? is_green : is_red), 500u);
        EXPECT_EQ(picture.count(valid ? is_red : is_green), 0u);
    }
}

TEST_F(Things, TheStandShowsThemWithoutThePlanetAtAnyRenderScale) {
    test::add_robot(sim, at(0, 0));
    stage->stand = true;
    for (const f32 scale : {1.0f, 0.5f}) {
        gpu::set_render_scale(stage->context, scale);
        const Picture picture = stage->picture(sim, 15);
        EXPECT_LT(length(picture.texel(0) - Vec3{66, 75, 87}), 2) << scale;
        EXPECT_GT(picture.count(is_blue), 6u) << scale;
    }
}

TEST_F(Things, AFrameDrawnAgainAtFullSizeIsAsSharpAsAnyOther) {
    test::add_building(sim, BuildingKind::MainBase, at(0, 0));
    const Picture sharp = stage->picture(sim, 45);
    gpu::set_render_scale(stage->context, 0.4f);
    stage->update(sim, 45);
    gpu::set_render_scale(stage->context, 1);
    stage->scene.draw(stage->context);
    EXPECT_EQ(gpu::read_back(stage->context.frame.colour), sharp.texels);
}

TEST_F(Things, RobotsOfOneSizeAreOfOneModel) {
    constexpr u32 MOST = 600;
    for (u32 i = 0; i < MOST; ++i) test::add_robot(sim, at(i % 25 - 12.0, i / 25 - 12.0));
    const struct { u32 robots, detailed; } cases[] = {{MOST, 0}, {390, 0}, {300, 300}, {390, 390}, {410, 0}};
    for (const auto& [robots, detailed] : cases) {
        for (u32 i = 0; i < MOST; ++i) sim.unit_state[i] = i < robots ? UnitState::Idle : UnitState::Dead;
        stage->update(sim, 90);
        EXPECT_EQ(stage->motion.poses.in_view.size(), robots);
        EXPECT_EQ(stage->scene.renderers().units.detailed().size(), detailed) << robots;
    }

    std::ranges::fill(sim.unit_state, UnitState::Idle);
    stage->camera.pose = {at(-20, 0) * (PLANET_RADIUS_M + 3), at(0, 0) * PLANET_RADIUS_M, at(0, 0), 1.2f};
    stage->update(sim, 90);
    const Vec3 sight = to_f32(stage->camera.view(f32(WIDTH) / HEIGHT).forward);
    const auto depth = [&](const units::Instance& robot) { return dot(xyz(robot.position_scale), sight); };
    const units::UnitRenderer& units = stage->scene.renderers().units;
    EXPECT_GT(units.detailed().size(), 100u);
    EXPECT_LT(depth(std::ranges::max(units.detailed(), {}, depth)), depth(std::ranges::min(units.simple(), {}, depth)));
}

TEST_F(Things, ReliefSeenFromAboveDoesNotPartRobots) {
    for (const f32 height_m : {-12, 0, 12}) sim.ground_height[test::add_robot(sim, at(0, 2 * height_m))] = height_m;
    std::set<usize> detailed;
    for (f64 altitude_m = 100; altitude_m <= 180; altitude_m += 8) {
        stage->update(sim, altitude_m);
        detailed.insert(stage->scene.renderers().units.detailed().size());
    }
    EXPECT_EQ(detailed, (std::set<usize>{0, 3}));
}

TEST_F(Things, RobotsThatTheShadowMapHasNoRoomForGetBlobs) {
    test::add_robots(sim, 12'000, at(0, 0));
    gpu::resize(stage->context, 1280, HEIGHT);
    stage->update(sim, 700);
    const Shadows& shadows = stage->scene.renderers().shadows;
    EXPECT_GT(shadows.counts.map_refused, 0u);
    EXPECT_EQ(shadows.counts.units_shadowed, stage->motion.poses.in_view.size());
    EXPECT_EQ(shadows.blobs.refused(), 0u);
}

TEST(ShadowCascade, KeepsAPlaceOnTheSameSpotOfItsTexelWhileTheCameraPans) {
    const DVec3 place = at(3, 4) * PLANET_RADIUS_M;
    for (const DVec3 sun : {at(0, 0), at(2e6, 0)}) {
        Cascade cascade;
        std::optional<Vec4> first;
        for (int frame = 0; frame < 50; ++frame) {
            const DVec3 focus = at(0.37 * frame, -0.21 * frame), eye = focus * (PLANET_RADIUS_M + 100);
            cascade = snapped({focus * PLANET_RADIUS_M, sun, 128, 2000}, cascade);
            const Vec4 mapped = light_matrix(cascade, eye) * with_w(to_f32(place - eye), 1);
            first = first.value_or(mapped);
            for (const f32 moved : {mapped.x - first->x, mapped.y - first->y})
                ASSERT_NEAR(std::remainder(moved * SHADOW_MAP_SIDE / 2, 1.0f), 0, 0.01f) << frame;
        }
    }
}

} // namespace
} // namespace vantrel
