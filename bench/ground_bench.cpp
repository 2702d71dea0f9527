#include "app/app.h"
#include "app/display.h"
#include "app/frame/frame.h"
#include "app/world/life_cycle.h"
#include "app/world/world.h"
#include "base/log.h"
#include "scene/renderers.h"
#include "support/world.h"

#include <benchmark/benchmark.h>
#include <ctime>

// The ground's pass alone, less the same pass with a constant colour. Under software OpenGL that is the work of the
// ground's shader, and the shares between its levels are about those of a graphics card.
namespace vantrel {
namespace {

constexpr int ROUNDS = 7;

struct Ground {
    explicit Ground(const Switches& switches) : app(switches) {
        log::set_default_level(log::Level::Warn);
        app.stepped = true;
        started = open_display(app, WindowMode::Hidden);
        if (started) started = start_world(app, {.opponent = Opponent::None, .intro = false});
    }

    // The least of a few rounds, in the processor time of all the driver's threads.
    template <class Draw>
    f64 pass_ms(const Draw& draw) {
        const Renderers& renderers = app.display->scene.renderers();
        f64 least = INF;
        for (int round = 0; round < ROUNDS; ++round) {
            const std::clock_t begun = std::clock();
            gpu::Pass pass = gpu::begin_world_pass(app.display->gpu, {});
            renderers.lamps.bind(pass);
            renderers.shadow_maps.bind(pass);
            draw(renderers.globe, pass);
            gpu::begin_ui_pass(app.display->gpu);
            benchmark::DoNotOptimize(gpu::read_back(app.display->gpu.frame.colour));
            least = min(least, 1000.0 * f64(std::clock() - begun) / CLOCKS_PER_SEC);
        }
        return least;
    }

    f64 shader_ms(u8 level) {
        app.options.bump_detail = level;
        do run_frame(app, 0);
        while (!app.display->scene.is_settled());
        const gpu::Pipeline constant =
            gpu::make_pipeline({.shader = "scene/globe/globe.glsl",
                                .defines = "#define LEVEL 0\n#define CLOSE 0\n#define CONSTANT_COLOUR",
                                .vertex = {3, 3, 1}});
        return pass_ms([](const GlobeRenderer& globe, gpu::Pass& pass) { globe.draw(pass); }) -
               pass_ms([&](const GlobeRenderer& globe, gpu::Pass& pass) {
                   globe.bind_ground(pass);
                   gpu::draw(pass, constant, {.vertices = &globe.cap().vertices, .indices = &globe.cap().indices});
               });
    }

    App app;
    Status started = Ok{};
};

void ground_shader_at_50_m(benchmark::State& state) {
    Ground ground({.time_of_day = 0.4});
    if (!ground.started) return state.SkipWithError(to_string(ground.started.error()).c_str());
    for (auto _ : state) {
        const f64 full = state.counters["full_ms"] = ground.shader_ms(0);
        state.counters["light_share"] = ground.shader_ms(1) / full;
        state.counters["minimal_share"] = ground.shader_ms(2) / full;
    }
}
BENCHMARK(ground_shader_at_50_m)->Iterations(1)->Unit(benchmark::kSecond);

// From 900 m all lamps are in the picture, and few reach any one pixel.
void ground_shader_under_lamps(benchmark::State& state) {
    Ground ground({.altitude_m = 900, .time_of_day = 0.95});
    if (!ground.started) return state.SkipWithError(to_string(ground.started.error()).c_str());
    World& world = *ground.app.world;
    for (int i = 0; i < state.range(0); ++i)
        test::add_building(*world.host.held(), BuildingKind::Compressor,
                           point_beside(world.start_point, 60 * (i % 8) - 210, 60 * (i / 8) - 150));
    for (auto _ : state) state.counters["full_ms"] = ground.shader_ms(0);
    state.counters["lamps"] = f64(ground.app.display->scene.renderers().lamps.lamps.size());
}
BENCHMARK(ground_shader_under_lamps)->Arg(0)->Arg(48)->Iterations(1)->Unit(benchmark::kSecond);

} // namespace
} // namespace vantrel
