#include "app/window.h"
#include "base/log.h"
#include "planet/builtin_relief.h"
#include "scene/frame.h"
#include "scene/renderers.h"
#include "support/world.h"

#include <benchmark/benchmark.h>

namespace vantrel {
namespace {

constexpr u32 ROBOTS = 10'000, BEAMS = 1500, PATHS = 40;

// Every robot walks, as many fire as a snapshot can tell of, and forty groups have been sent across the picture.
SimSnapshot busy_snapshot() {
    Simulation sim = test::empty_world();
    sim.terrain = *terrain::builtin_relief({});
    test::add_robots(sim, ROBOTS, test::at(0, 0));
    test::add_building(sim, BuildingKind::MainBase, test::at(0, 200));
    test::run_ticks(sim, 1);
    SimSnapshot snapshot = *simulation::snapshot(sim);
    snapshot.unit_state.assign(ROBOTS, UnitState::Walking);
    snapshot.unit_activity.assign(ROBOTS, Activity::PathBlocked);
    snapshot.gait_speed.assign(ROBOTS, 1);
    for (u32 unit = 0; unit < BEAMS; ++unit) snapshot.laser_pairs.push_back({unit, unit + 21});
    for (u32 path = 0; path < PATHS; ++path) {
        snapshot.marker_points.push_back(test::at(-900, 3.0 * path));
        snapshot.marker_points.push_back(test::at(900, -3.0 * path));
        snapshot.markers.push_back({2 * path, 2, snapshot.marker_points.back()});
    }
    return snapshot;
}

// The updates of all effects and overlays in one frame, from the given altitude.
void overlays_of_10000_robots(benchmark::State& state) {
    log::set_default_level(log::Level::Warn);
    const auto window = Window::open(WindowMode::Hidden);
    if (!window) return state.SkipWithError(to_string(window.error()).c_str());
    const auto r = std::make_unique<Renderers>(SceneSwitches{});
    SimSnapshot snapshot = busy_snapshot();
    OrbitCamera camera{.focus = test::at(0, 0), .altitude_m = f64(state.range(0))};
    camera.ground_m = snapshot.terrain->height_at(camera.focus);
    const View view = camera.view(1.6f);
    RobotMotion motion;
    show_robots(motion, snapshot);
    place_robots(motion.poses, snapshot, view);
    ShownBuildings buildings;
    refresh_buildings(buildings, snapshot, *objects::built_in_specs(), 0);
    const FrameInput input{.snapshot = snapshot,
                           .specs = *objects::built_in_specs(),
                           .camera = camera,
                           .dt = 1 / 60.0f,
                           .overlay_side = 0,
                           .buildings = buildings.list};
    const Frame frame{input, *snapshot.terrain, view, {1280, 800}, {}, motion.poses, {}};

    f32 step_m = 0.08f;
    u32 frames = 0;
    for (auto _ : state) {
        if (++frames % 100 == 0) step_m = -step_m;
        for (Vec3& position : motion.poses.from_eye) position.x += step_m;
        r->lasers.update(frame, 1);
        r->bubbles.update(frame, 1);
        r->bars.update(frame);
        r->dust.update(frame);
        r->site_map.update(frame);
        r->tracks.update(frame);
        r->markers.update(frame);
    }
    state.counters["in_view"] = f64(motion.poses.in_view.size());
    state.counters["strides"] = f64(r->tracks.count());
}
BENCHMARK(overlays_of_10000_robots)->Arg(50)->Arg(300)->Arg(1400)->Iterations(2000)->Unit(benchmark::kMillisecond);

void rally_route(benchmark::State& state) {
    const Obstacle in_the_way{test::at(40, 1), angle_of_metres(12)};
    for (auto _ : state)
        benchmark::DoNotOptimize(
            plan_rally_route({in_the_way}, 42, {}, test::at(0, 0), test::at(f64(state.range(0)), 0)));
}
BENCHMARK(rally_route)->Arg(100)->Arg(2000)->Arg(20'000)->Iterations(3)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace vantrel
