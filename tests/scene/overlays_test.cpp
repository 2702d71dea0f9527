#include "app/window.h"
#include "scene/renderers.h"
#include "scene/scene.h"
#include "support/world.h"

#include <gtest/gtest.h>

namespace vantrel {
namespace {

using test::at;

// A small picture of flat ground from 50 m.
class Overlays : public testing::Test {
protected:
    static constexpr u32 SIDE = 96;

    // The renderers take a while to build, so all tests share them.
    struct Shared {
        Result<std::unique_ptr<Window>> window = Window::open(WindowMode::Hidden);
        std::optional<gpu::GpuContext> context;
        std::optional<Scene> scene;
    };
    static inline std::unique_ptr<Shared> shared;

    static void SetUpTestSuite() {
        shared = std::make_unique<Shared>();
        if (!shared->window) return;
        shared->context.emplace(SIDE, SIDE);
        shared->scene.emplace();
    }
    static void TearDownTestSuite() { shared.reset(); }

    void SetUp() override {
        ASSERT_TRUE(shared->scene);
        shared->scene->begin_world(42);
        camera.focus = at(0, 0);
        camera.set_altitude(50);
    }

    const Renderers& show(const SimSnapshot& snapshot, f32 dt = TICK_DT) {
        show_robots(motion, snapshot);
        refresh_buildings(buildings, snapshot, *sim.specs, dt);
        const FrameInput input{.snapshot = snapshot,
                               .specs = *sim.specs,
                               .camera = camera,
                               .start_longitude = longitude_of(at(0, 0)),
                               .dt = dt,
                               .overlay_side = side,
                               .buildings = buildings.list,
                               .bars = labels,
                               .bubbles = labels};
        shared->scene->update(input, motion.poses, *shared->context);
        return shared->scene->renderers();
    }
    const Renderers& show(f32 dt = TICK_DT) { return show(*simulation::snapshot(sim), dt); }

    // In the middle column of the picture.
    static int bluest() {
        shared->scene->draw(*shared->context);
        const std::vector<u8> texels = gpu::read_back(shared->context->frame.colour);
        int most = -255;
        for (usize i = 4 * SIDE / 2; i < texels.size(); i += 4 * SIDE) most = max(most, texels[i + 2] - texels[i]);
        return most;
    }

    Simulation sim = test::empty_world();
    OrbitCamera camera;
    RobotMotion motion;
    ShownBuildings buildings;
    bool labels = true;
    std::optional<Side> side = 0;
};

TEST_F(Overlays, ABeamIsSeenInItsSidesColourAndOutlastsItsTargetOnlyBriefly) {
    const RobotIndex shooter = test::add_robot(sim, at(-5, 0)), target = test::add_robot(sim, at(5, 0), 1);
    SimSnapshot snapshot = *simulation::snapshot(sim);
    show(snapshot);
    EXPECT_LT(bluest(), 0);
    snapshot.laser_pairs = {{shooter, target}};
    show(snapshot);
    EXPECT_GT(bluest(), 0);

    snapshot.laser_pairs.clear();
    snapshot.unit_state[target] = UnitState::Dead;
    snapshot.unit_health[target] = 0;
    EXPECT_EQ(show(snapshot).lasers.beam_count(), 1u);
    EXPECT_EQ(show(snapshot, 1).lasers.beam_count(), 0u);
    EXPECT_EQ(show(snapshot).lasers.blast_count(), 1u);

    snapshot.unit_state[shooter] = UnitState::Dead; // aboard a hopper
    EXPECT_EQ(show(snapshot).lasers.blast_count(), 1u);
}

TEST_F(Overlays, AMarchLeavesAPathDustAndPrintsThatAllPass) {
    simulation::apply_command(sim, cmd::Select{{test::add_robot(sim, at(-8, 0))}});
    simulation::apply_command(sim, cmd::Move{at(8, 0)});
    for (int i = 0; i < 45; ++i) {
        test::run_ticks(sim, 1);
        show();
    }
    const Renderers& drawn = show();
    EXPECT_GT(drawn.dust.count(), 0u);
    EXPECT_GT(drawn.tracks.count(), 2u);
    EXPECT_FALSE(drawn.markers.strokes().empty());
    side = std::nullopt;
    EXPECT_TRUE(show().markers.strokes().empty());

    test::run_ticks(sim, 300);
    show(100);
    EXPECT_EQ(drawn.dust.count() + drawn.tracks.count(), 0u);
}

TEST_F(Overlays, AFlightAroundThePlanetCostsOnlyWhatIsInView) {
    SimSnapshot snapshot = *simulation::snapshot(sim);
    const DVec3 east = tangent_basis(at(0, 0)).first;
    snapshot.hoppers = {{.state = HopperState::Flying, .pos = at(0, 0), .heading = east, .body_forward = east}};
    for (const DVec3 goal : {east, -at(0, 0)}) {
        snapshot.hoppers[0].launch_to = goal;
        const usize strokes = show(snapshot).markers.strokes().size();
        EXPECT_TRUE(strokes > 0 && strokes < 40) << strokes;
    }
    snapshot.hoppers[0].launch_to = at(0, 0);
    EXPECT_TRUE(show(snapshot).markers.strokes().empty());
}

TEST_F(Overlays, HiddenBarsAndCaptionsAreNotCollected) {
    test::add_robot(sim, at(0, -5));
    test::add_building(sim, BuildingKind::Extractor, at(0, 0));
    SimSnapshot snapshot = *simulation::snapshot(sim);
    snapshot.buildings[0].fill = 0.5f;
    snapshot.unit_activity[0] = Activity::Digging;
    for (const bool shown : {true, false}) {
        labels = shown;
        const Renderers& drawn = show(snapshot);
        EXPECT_EQ(drawn.bars.count(), usize(shown));
        EXPECT_EQ(drawn.bubbles.shown().size(), usize(shown));
    }
}

} // namespace
} // namespace vantrel
